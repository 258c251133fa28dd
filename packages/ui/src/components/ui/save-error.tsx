import { FieldError } from './field.tsx';

/** In a low window the line would appear out of sight. */
const bringIntoView = (line: HTMLElement | null) => void line?.scrollIntoView({ block: 'nearest' });

/** Why a dialog's write did not land, above its buttons. */
export function SaveError({ message }: { message: string | null }) {
  return (
    <FieldError ref={bringIntoView} className="scroll-mb-20 wrap-break-word">
      {message}
    </FieldError>
  );
}
