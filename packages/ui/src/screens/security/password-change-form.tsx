import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { AuthAnswer, AuthSecurity } from '@orvelle/app-core/seams/auth-seam.ts';
import {
  type PasswordChangeValues,
  type PasswordRule,
  passwordChangeError,
  RULE_KEYS,
} from '@orvelle/app-core/security/password-change.ts';
import { type SubmitEvent, useId, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '../../components/ui/button.tsx';
import { Checkbox } from '../../components/ui/checkbox.tsx';
import { Field, FieldError, FieldLabel } from '../../components/ui/field.tsx';
import { Input } from '../../components/ui/input.tsx';
import { Label } from '../../components/ui/label.tsx';
import { useWrite } from '../../hooks/use-write.ts';
import { warnOfLostAnswer } from './lost-answer.ts';

const FIELDS = [
  { name: 'currentPassword', label: 'password.current_label', autoComplete: 'current-password' },
  { name: 'newPassword', label: 'password.new_label', autoComplete: 'new-password' },
  { name: 'confirmPassword', label: 'password.confirm_label', autoComplete: 'new-password' },
] as const;

type FieldName = (typeof FIELDS)[number]['name'];

const FIELD_OF_RULE: Record<PasswordRule, FieldName> = {
  current_required: 'currentPassword',
  new_required: 'newPassword',
  too_short: 'newPassword',
  mismatch: 'confirmPassword',
  same_password: 'newPassword',
};

const NOTHING_TYPED: PasswordChangeValues = {
  currentPassword: '',
  newPassword: '',
  confirmPassword: '',
  revokeOtherSessions: false,
};

interface PasswordChangeFormProps {
  security: AuthSecurity;
  refreshSession(): Promise<void>;
}

export function PasswordChangeForm(props: PasswordChangeFormProps) {
  const t = useTranslations('screens.security');
  const id = useId();
  const { values, setValues, error, isSaving, save } = usePasswordChange(props);

  function submit(event: SubmitEvent) {
    event.preventDefault();
    void save();
  }

  return (
    <form noValidate className="flex max-w-sm flex-col gap-5" onSubmit={submit}>
      {FIELDS.map(({ name, label, autoComplete }) => (
        <Field key={name}>
          <FieldLabel htmlFor={id + name}>{t(label)}</FieldLabel>
          <Input
            id={id + name}
            type="password"
            autoComplete={autoComplete}
            value={values[name]}
            readOnly={isSaving}
            aria-invalid={error?.field === name}
            aria-describedby={error?.field === name ? `${id}error` : undefined}
            onChange={(event) => setValues({ ...values, [name]: event.target.value })}
          />
          {error?.field === name && <FieldError id={`${id}error`}>{error.message}</FieldError>}
        </Field>
      ))}
      <Label className="w-fit font-normal">
        <Checkbox
          checked={values.revokeOtherSessions}
          readOnly={isSaving}
          onCheckedChange={(revokeOtherSessions) => setValues({ ...values, revokeOtherSessions })}
        />
        {t('password.revoke_other_sessions')}
      </Label>
      {error && !error.field && <FieldError>{error.message}</FieldError>}
      <Button type="submit" className="self-start" loading={isSaving}>
        {t(isSaving ? 'password.changing' : 'password.change_button')}
      </Button>
    </form>
  );
}

function usePasswordChange({ security, refreshSession }: PasswordChangeFormProps) {
  const t = useTranslations('screens.security');
  const [values, setValues] = useState(NOTHING_TYPED);
  const [error, setError] = useState<{ message: string; field?: FieldName } | null>(null);
  const { run, isBusy } = useWrite();

  async function save() {
    const rule = passwordChangeError(values);
    setError(rule && { message: t(RULE_KEYS[rule]), field: FIELD_OF_RULE[rule] });
    if (rule) return;

    const { currentPassword, newPassword, revokeOtherSessions } = values;
    const { error: refusal }: AuthAnswer = await security
      .changePassword({ currentPassword, newPassword, revokeOtherSessions })
      .catch(() => {
        warnOfLostAnswer(t);
        void refreshSession();
        return { error: { message: t('password.change_in_doubt') } };
      });
    if (refusal) {
      const field = refusal.code === 'INVALID_PASSWORD' ? 'currentPassword' : undefined;
      return setError({ message: refusal.message || t('password.change_failed'), field });
    }

    setValues(NOTHING_TYPED);
    await refreshSession();
    toast.success(t('password.changed'));
  }

  return { values, setValues, error, isSaving: isBusy, save: () => run(save) };
}
