import type { KeyboardEvent } from 'react';

/** Enter sends and Shift+Enter breaks the line. While an input method composes, the key is that method's. */
export const onSendKey = (send: () => void) => (event: KeyboardEvent) => {
  if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
  event.preventDefault();
  if (!event.repeat) send();
};
