import { clientConfig } from '../../lib/config.ts';
import { isMacOs } from '../../lib/platform.ts';

/** The strip that a macOS window is dragged by. In full screen it has no height. */
export function WindowTitleBar() {
  if (!isMacOs()) return null;
  return (
    <div
      aria-hidden
      data-slot="window-title-bar"
      className="fixed inset-x-0 top-0 z-40 flex h-(--window-title-bar-height) items-center justify-center overflow-hidden bg-sidebar text-xs font-medium text-muted-foreground shadow-[inset_0_-1px_0_var(--border)] select-none [-webkit-app-region:drag]"
    >
      {clientConfig.productName}
    </div>
  );
}
