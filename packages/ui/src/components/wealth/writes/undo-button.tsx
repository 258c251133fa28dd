import type { ComponentProps } from 'react';
import { Button } from '../../ui/button.tsx';

type UndoButtonProps = Omit<ComponentProps<typeof Button>, 'onClick'> & { onUndo(): unknown };

/**
 * Ends a row that an undo takes away. The next row's button then moves under the pointer, so the second
 * half of a double click must do nothing: it would take back another change, for good.
 */
export function UndoButton({ onUndo, ...props }: UndoButtonProps) {
  return (
    <Button
      variant="ghost"
      focusableWhenDisabled
      {...props}
      onClick={({ detail }) => detail < 2 && onUndo()}
    />
  );
}
