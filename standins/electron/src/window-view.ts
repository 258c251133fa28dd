/** What a test is told of each window when it asks for `windows`. */
export interface WindowView {
  bounds: { x: number; y: number; width: number; height: number };
  isVisible: boolean;
  isFocused: boolean;
  isMinimized: boolean;
  isMaximized: boolean;
  isFullScreen: boolean;
  /** Until its page is there again. */
  isCrashed: boolean;
}
