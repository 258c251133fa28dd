/** Whether a key that was pressed there is typing, and so no shortcut. */
export const isEditableTarget = (target: EventTarget | null) =>
  target instanceof HTMLElement &&
  (target.isContentEditable ||
    target.matches('input, textarea, [contenteditable]:not([contenteditable="false"])'));
