import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';
import {
  type FeedbackDraft,
  isFeedbackKind,
  sendFeedback,
} from '@orvelle/app-core/feedback/send-feedback.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { FEEDBACK_FIELD_LIMITS, FEEDBACK_KINDS } from '@orvelle/config/feedback.ts';
import { type ChangeEvent, type ReactNode, type SubmitEvent, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '../../components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../components/ui/dialog.tsx';
import { Field, FieldLabel } from '../../components/ui/field.tsx';
import { Input } from '../../components/ui/input.tsx';
import { NativeSelect } from '../../components/ui/native-select.tsx';
import { Textarea } from '../../components/ui/textarea.tsx';
import { useDraft } from '../../hooks/use-draft.ts';
import { useWrite } from '../../hooks/use-write.ts';

const EMPTY_DRAFT: FeedbackDraft = { kind: 'bug', title: '', details: '', where: '' };

const controlId = (name: keyof FeedbackDraft) => `send-feedback-${name}`;

interface FeedbackFormProps {
  isOpen: boolean;
  onClose(): void;
}

export function SendFeedbackModal({ isOpen, onClose }: FeedbackFormProps) {
  const t = useTranslations();
  const [{ hasTyped }, note] = useDraft(isOpen, () => ({ hasTyped: false }));
  return (
    <Dialog
      open={isOpen}
      onOpenChange={(open) => !open && onClose()}
      // A stray click beside the dialog must not throw typed text away.
      disablePointerDismissal={hasTyped}
    >
      <DialogContent
        initialFocus={() => document.getElementById(controlId('title'))}
        // Not `onInput`: drawn anew after that event, the list would lose what was chosen before its own comes.
        onChange={() => hasTyped || note({ hasTyped: true })}
      >
        <DialogHeader>
          <DialogTitle>{t('screens.feedback.title')}</DialogTitle>
          <DialogDescription>{t('screens.feedback.description')}</DialogDescription>
        </DialogHeader>
        <FeedbackForm isOpen={isOpen} onClose={onClose} />
      </DialogContent>
    </Dialog>
  );
}

/** Mounted only while the dialog shows, so that every opening starts blank. */
function FeedbackForm({ isOpen, onClose }: FeedbackFormProps) {
  const t = useTranslations('screens.feedback');
  const client = useApiClient();
  const { run, isBusy: isSending } = useWrite({ open: isOpen, onOpenChange: onClose });
  const [draft, setDraft] = useState(EMPTY_DRAFT);
  const isComplete = draft.title.trim() !== '' && draft.details.trim() !== '';

  function submit(event: SubmitEvent) {
    event.preventDefault();
    if (!isComplete) return;
    void run(async ({ close }) => {
      const outcome = await sendFeedback(client, draft);
      if (outcome === 'sent') {
        toast.success(t('toasts.sent'));
        return close();
      }
      const tell = outcome === 'in_doubt' ? toast.warning : toast.error;
      tell(t(`toasts.${outcome}`), { id: `feedback-${outcome}` });
    });
  }

  const textControl = (name: 'title' | 'details' | 'where') => ({
    id: controlId(name),
    value: draft[name],
    placeholder: t(`${name}_placeholder`),
    maxLength: FEEDBACK_FIELD_LIMITS[name],
    autoComplete: 'off',
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      setDraft({ ...draft, [name]: target.value }),
  });

  const labelled = (name: keyof FeedbackDraft, control: ReactNode) => (
    <Field>
      <FieldLabel htmlFor={controlId(name)}>{t(`${name}_label`)}</FieldLabel>
      {control}
    </Field>
  );

  return (
    <form className="flex flex-col gap-6" onSubmit={submit}>
      <fieldset disabled={isSending} className="grid min-w-0 gap-5">
        {labelled(
          'kind',
          <NativeSelect
            id={controlId('kind')}
            value={draft.kind}
            onChange={({ target: { value } }) => isFeedbackKind(value) && setDraft({ ...draft, kind: value })}
          >
            {FEEDBACK_KINDS.map((kind) => (
              <option key={kind} value={kind}>
                {t(`kinds.${kind}`)}
              </option>
            ))}
          </NativeSelect>,
        )}
        {labelled('title', <Input {...textControl('title')} />)}
        {labelled(
          'details',
          <Textarea
            {...textControl('details')}
            rows={5}
            className="field-sizing-fixed max-h-[calc(100svh-var(--window-title-bar-height)-31rem)] resize-none"
          />,
        )}
        {labelled('where', <Input {...textControl('where')} />)}
      </fieldset>
      <DialogFooter>
        <Button variant="ghost" disabled={isSending} onClick={onClose}>
          {t('cancel')}
        </Button>
        <Button type="submit" loading={isSending} disabled={!isComplete}>
          {t(isSending ? 'sending' : 'submit')}
        </Button>
      </DialogFooter>
    </form>
  );
}
