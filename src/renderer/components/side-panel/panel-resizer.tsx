import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { clampPanelWidth, MAX_PANEL_WIDTH, MIN_PANEL_WIDTH, writePanelWidth } from './side-panel-state.ts';

const KEY_STEPS: Partial<Record<string, number>> = { ArrowLeft: 16, ArrowRight: -16 };

interface PanelResizerProps {
  label: string;
  width: number;
  onWidthChange(width: number): void;
}

/** The panel's left edge. The width follows the pointer, and is stored when it lets go. */
export function PanelResizer({ label, width, onWidthChange }: PanelResizerProps) {
  const drag = useRef<{ startX: number; startWidth: number; latest: number }>(null);

  function begin(event: PointerEvent) {
    event.preventDefault();
    drag.current = { startX: event.clientX, startWidth: width, latest: width };
    event.currentTarget.setPointerCapture(event.pointerId);
  }

  function follow({ clientX }: PointerEvent) {
    if (!drag.current) return;
    drag.current.latest = clampPanelWidth(drag.current.startWidth + drag.current.startX - clientX);
    onWidthChange(drag.current.latest);
  }

  function end(event: PointerEvent) {
    if (!drag.current) return;
    writePanelWidth(drag.current.latest);
    drag.current = null;
    event.currentTarget.releasePointerCapture(event.pointerId);
  }

  function step(event: KeyboardEvent) {
    const by = KEY_STEPS[event.key];
    if (!by) return;
    onWidthChange(clampPanelWidth(width + by));
    writePanelWidth(width + by);
  }

  return (
    <hr
      tabIndex={0}
      aria-label={label}
      aria-orientation="vertical"
      aria-valuenow={width}
      aria-valuemin={MIN_PANEL_WIDTH}
      aria-valuemax={MAX_PANEL_WIDTH}
      onPointerDown={begin}
      onPointerMove={follow}
      onPointerUp={end}
      onPointerCancel={end}
      onKeyDown={step}
      className="absolute top-0 -left-1 z-10 h-full w-[7px] cursor-col-resize touch-none border-x-2 border-t-0 border-transparent bg-clip-padding outline-none transition-colors duration-100 hover:bg-ring/50 focus-visible:bg-ring active:bg-ring"
    />
  );
}
