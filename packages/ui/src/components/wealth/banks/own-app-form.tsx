import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { looksLikePrivateKey } from '@orvelle/wealth/banks/own-app.ts';
import { FileKey } from 'lucide-react';
import { type ChangeEvent, type SyntheticEvent, useId, useRef, useState } from 'react';
import { Button } from '../../ui/button.tsx';
import { Field, FieldError, FieldLabel } from '../../ui/field.tsx';
import { TextField } from '../../ui/text-field.tsx';
import { Textarea } from '../../ui/textarea.tsx';
import type { WealthWriter } from '../writes/use-wealth-write.ts';
import { saveOwnApp } from './bank-writes.ts';

const KEY_FILE_MAX_BYTES = 20_000;
const NO_KEY = { text: '', fileName: null as string | null };

const bringIntoView = (line: HTMLElement | null) => void line?.scrollIntoView({ block: 'center' });

export interface OwnAppFormProps {
  redirectUrl: string;
  onSaved: () => void;
}

/**
 * The private key lives in this state alone, until it is saved or the form goes. The button that submits
 * stands in the dialog's row of buttons, and finds the form by its id.
 */
export function OwnAppForm({
  formId,
  write,
  redirectUrl,
  onSaved,
}: OwnAppFormProps & { formId: string; write: WealthWriter }) {
  const t = useTranslations();
  const id = useId();
  const chooser = useRef<HTMLInputElement>(null);
  const [appId, setAppId] = useState('');
  const [key, setKey] = useState(NO_KEY);
  const [isPasting, setIsPasting] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  const error = problem ?? write.error;

  async function readFile({ target }: ChangeEvent<HTMLInputElement>) {
    const file = target.files?.[0];
    // Without this, choosing the same file again would go unnoticed.
    target.value = '';
    if (!file) return;
    if (file.size > KEY_FILE_MAX_BYTES) {
      setKey({ ...key, fileName: null });
      return setProblem(t('wealth.banks.own_app.file_too_large'));
    }
    try {
      setKey({ text: await file.text(), fileName: file.name });
      setProblem(null);
      write.clearError();
    } catch {
      setProblem(t('wealth.banks.own_app.file_failed'));
    }
  }

  function save(event: SyntheticEvent) {
    event.preventDefault();
    const form = { applicationId: appId.trim(), privateKey: key.text };
    const isComplete = form.applicationId !== '' && looksLikePrivateKey(form.privateKey);
    setProblem(isComplete ? null : t('wealth.banks.own_app.missing_fields'));
    if (!isComplete) return;
    void write.run(saveOwnApp(form, redirectUrl), async ({ reread }) => {
      setKey(NO_KEY);
      await reread;
      onSaved();
    });
  }

  return (
    <form id={formId} data-testid="own-app-form" onSubmit={save} className="flex flex-col gap-5">
      <TextField
        label={t('wealth.banks.own_app.app_id')}
        spellCheck={false}
        value={appId}
        onChange={setAppId}
      />
      <Field aria-labelledby={`${id}-key`}>
        <span id={`${id}-key`} className="font-medium">
          {t('wealth.banks.own_app.private_key')}
        </span>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
          <Button variant="outline" size="sm" onClick={() => chooser.current?.click()}>
            <FileKey aria-hidden />
            {t('wealth.banks.own_app.choose_file')}
          </Button>
          <span role="status" className="min-w-0 truncate text-muted-foreground">
            {key.fileName && t('wealth.banks.own_app.file_loaded', { name: key.fileName })}
          </span>
        </div>
        <input
          ref={chooser}
          hidden
          type="file"
          accept=".pem,application/x-pem-file,text/plain"
          data-testid="own-app-file"
          onChange={readFile}
        />
        {isPasting ? (
          <>
            <FieldLabel htmlFor={id} className="mt-2">
              {t('wealth.banks.own_app.paste_key')}
            </FieldLabel>
            <Textarea
              id={id}
              autoFocus
              spellCheck={false}
              placeholder="-----BEGIN PRIVATE KEY-----"
              className="h-24 font-mono text-xs field-sizing-fixed"
              value={key.text}
              onChange={(event) => setKey({ text: event.target.value, fileName: null })}
            />
          </>
        ) : (
          <Button variant="link" size="sm" className="h-6 self-start" onClick={() => setIsPasting(true)}>
            {t('wealth.banks.own_app.paste_key')}
          </Button>
        )}
      </Field>
      <FieldError ref={bringIntoView} data-testid="own-app-error" className="wrap-anywhere">
        {error}
      </FieldError>
    </form>
  );
}
