import { bringIntoView } from '../../lib/motion.ts';
import { FieldError } from './field.tsx';

/** Why a dialog's write did not land, above its buttons. In a low window it would appear out of sight. */
export function SaveError({ message }: { message: string | null }) {
  return (
    <FieldError ref={bringIntoView} className="scroll-mb-20 wrap-break-word">
      {message}
    </FieldError>
  );
}
