import { useCreateApiKey } from '@orvelle/app-core/api-keys/api-key-queries.ts';
import type { ApiKeyCreateOutcome } from '@orvelle/app-core/api-keys/api-keys.ts';
import type { Translate } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { ModalProps } from '@orvelle/app-core/modals/modal-context.ts';
import { useAnalyticsSeam, useModals } from '@orvelle/app-core/seams/seams.tsx';
import { config } from '@orvelle/config/app-config.ts';
import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';
import { useId } from 'react';
import { toast } from 'sonner';
import { Checkbox, type CheckboxProps } from '../../components/ui/checkbox.tsx';
import { FieldDescription } from '../../components/ui/field.tsx';
import { FormDialog } from '../../components/ui/form-dialog.tsx';
import { Label } from '../../components/ui/label.tsx';
import { TextField } from '../../components/ui/text-field.tsx';
import { useDraft } from '../../hooks/use-draft.ts';
import { useWrite } from '../../hooks/use-write.ts';

const OFFERED_ACCESS = (['ai', 'mcp'] as const).filter(
  (kind) => (kind === 'ai' ? config.ai : config.mcpServer).enabled,
);

const LIMIT_NAMES = { limit: 'api_keys', daily_limit: 'rate_limit' };

function failureText(
  t: Translate<KeyIn<'screens.apiKeys'>>,
  answer: Exclude<ApiKeyCreateOutcome, { outcome: 'created' }>,
) {
  switch (answer.outcome) {
    case 'limit':
      return t('toasts.key_limit', { max: answer.max });
    case 'daily_limit':
      return t('toasts.daily_limit', { max: answer.max });
    case 'refused':
      return answer.message;
    case 'failed':
      return t('toasts.create_failed');
    case 'in-doubt':
      return t('toasts.create_in_doubt');
  }
}

export function CreateApiKeyModal({ isOpen, onClose }: ModalProps<'create-api-key'>) {
  const t = useTranslations('screens.apiKeys');
  const { track } = useAnalyticsSeam();
  const modals = useModals();
  const create = useCreateApiKey();
  const { run, isBusy, error } = useWrite({ open: isOpen, onOpenChange: onClose });
  const [{ name, ...access }, edit] = useDraft(isOpen, () => ({ name: '', ai: false, mcp: false }));

  const submit = () =>
    run(async ({ isShown, showError }) => {
      if (name.trim() === '') return showError(t('create_modal.name_required'));
      const answer = await create(name.trim(), access);
      if ('max' in answer)
        track('limit_reached', { limit: LIMIT_NAMES[answer.outcome], surface: 'create_api_key' });
      if (answer.outcome !== 'created') return showError(failureText(t, answer));

      track('api_key_created');
      toast.success(t('toasts.created'));
      // The secret comes only once, so it is shown also when this dialog was dismissed meanwhile.
      const show = isShown() ? modals.open : modals.openNext;
      show('view-api-key', { key: answer.key, keyPrefix: answer.keyPrefix, name: answer.name });
    });

  return (
    <FormDialog
      open={isOpen}
      onOpenChange={onClose}
      title={t('create_modal.title')}
      description={t('create_modal.description')}
      cancelLabel={t('cancel')}
      submitLabel={t(isBusy ? 'create_modal.creating' : 'create_modal.create_button')}
      canSubmit={name.trim() !== ''}
      isCancelDisabled={isBusy}
      isBusy={isBusy}
      onSubmit={submit}
    >
      {/* The field is read-only while the form is sent, because a disabled one would lose the focus. */}
      <TextField
        label={t('create_modal.name_label')}
        placeholder={t('create_modal.name_placeholder')}
        value={name}
        onChange={(name) => edit({ name })}
        readOnly={isBusy}
        error={error}
      />
      {OFFERED_ACCESS.map((kind) => (
        <AccessChoice
          key={kind}
          label={t(`create_modal.${kind}_label`)}
          hint={t(`create_modal.${kind}_hint`)}
          checked={access[kind]}
          disabled={isBusy}
          onCheckedChange={(isAllowed) => edit({ [kind]: isAllowed })}
        />
      ))}
    </FormDialog>
  );
}

function AccessChoice({ label, hint, ...checkbox }: CheckboxProps & { label: string; hint: string }) {
  const hintId = useId();
  return (
    <div className="grid gap-1">
      <Label className="w-fit gap-3">
        <Checkbox {...checkbox} aria-describedby={hintId} />
        {label}
      </Label>
      <FieldDescription id={hintId} className="pl-7">
        {hint}
      </FieldDescription>
    </div>
  );
}
