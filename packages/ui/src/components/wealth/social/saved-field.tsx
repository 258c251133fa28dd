import { useIsMounted } from '@orvelle/app-core/hooks/use-is-mounted.ts';
import type { ProfileWriteOutcome } from '@orvelle/app-core/wealth/social/social-desk.ts';
import { type ReactNode, useRef, useState } from 'react';
import { useLeaving } from '../../../hooks/use-leaving.ts';
import { Field, FieldError, FieldLabel } from '../../ui/field.tsx';
import { InputGroup, InputGroupAddon, InputGroupInput } from '../../ui/input-group.tsx';
import { useSaveFailedToast } from './use-social-desk.ts';

interface SavedFieldProps {
  id: string;
  label: string;
  /** Ends the label's line. */
  aside?: ReactNode;
  prefix?: string;
  placeholder?: string;
  stored: string;
  normalise?(typed: string): string;
  isValid(value: string): boolean;
  onSave(value: string): Promise<ProfileWriteOutcome>;
  /** What stands under the field after each outcome. A failure that has nothing here is a toast. */
  messages: Partial<Record<ProfileWriteOutcome, string>>;
}

/** A text of the profile that is saved on leaving its field. */
export function SavedField(props: SavedFieldProps) {
  const { id, label, aside, prefix, placeholder, stored, normalise, isValid, onSave, messages } = props;
  const sayFailed = useSaveFailedToast();
  const isMounted = useIsMounted();
  // Null until the reader types: the field then shows what is stored.
  const [typed, setTyped] = useState<string | null>(null);
  const [outcome, setOutcome] = useState<ProfileWriteOutcome | null>(null);
  const edits = useRef(0);
  /** The last write, while it is on its way or may have landed unseen. `stored` proves nothing until then. */
  const unsettled = useRef<{ edit: number | null } | null>(null);

  function type(text: string) {
    edits.current++;
    setTyped(text);
    setOutcome(null);
  }

  async function leave() {
    const edit = edits.current;
    if (typed === null || unsettled.current?.edit === edit) return;
    const value = normalise?.(typed) ?? typed;
    if (value === stored && !unsettled.current) return setTyped(null);
    setTyped(value);
    if (!isValid(value)) return setOutcome('invalid');

    setOutcome(null);
    const write = { edit };
    unsettled.current = write;
    const result = await onSave(value);
    const mayDiffer = result === 'failed' || result === 'in-doubt';
    if (unsettled.current === write) unsettled.current = mayDiffer ? { edit: null } : null;
    const isShown = isMounted.current && edits.current === edit;
    if (isShown) setOutcome(result);
    if (isShown && result === 'saved') setTyped(null);
    if (result !== 'saved' && !(isShown && messages[result]))
      sayFailed(result === 'in-doubt' ? result : 'failed');
  }

  const leaving = useLeaving(leave);
  const message = outcome && messages[outcome];
  const isWrong = Boolean(message) && outcome !== 'saved' && outcome !== 'failed';
  return (
    <Field>
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
        <FieldLabel htmlFor={id}>{label}</FieldLabel>
        {aside}
      </div>
      <InputGroup>
        <InputGroupInput
          id={id}
          data-saves-on-leaving
          autoComplete="off"
          spellCheck={false}
          placeholder={placeholder}
          className={prefix && 'pl-0.5!'}
          value={typed ?? stored}
          aria-invalid={isWrong || undefined}
          aria-describedby={message ? `${id}-message` : undefined}
          onChange={(event) => type(event.target.value)}
          onKeyDown={(event) => event.key === 'Enter' && !event.nativeEvent.isComposing && leave()}
          {...leaving}
        />
        {prefix && <InputGroupAddon aria-hidden>{prefix}</InputGroupAddon>}
      </InputGroup>
      {outcome === 'saved' ? (
        message && (
          <p id={`${id}-message`} role="status" className="text-primary">
            {message}
          </p>
        )
      ) : (
        <FieldError id={`${id}-message`}>{message}</FieldError>
      )}
    </Field>
  );
}
