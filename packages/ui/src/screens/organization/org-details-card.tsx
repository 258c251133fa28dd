import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { ReactNode } from 'react';
import { Button } from '../../components/ui/button.tsx';
import { TextField } from '../../components/ui/text-field.tsx';
import { useStoredField } from '../../hooks/use-stored-field.ts';
import { useWrite } from '../../hooks/use-write.ts';
import { type MutationResult, runMutation } from '../../lib/run-mutation.ts';
import { PageForm, SectionCard } from '../_shared/section-card.tsx';

export interface LogoFieldProps {
  value: string;
  onChange(address: string): void;
  /** As it is being typed. */
  name: string;
  disabled?: boolean;
}

interface OrgDetailsCardProps {
  name: string;
  slug?: string | null;
  logo?: string | null;
  showSlug?: boolean;
  canManage: boolean;
  onSave(details: { name: string; logo: string }): Promise<MutationResult>;
  renderLogoField(field: LogoFieldProps): ReactNode;
}

export function OrgDetailsCard({
  showSlug = true,
  canManage,
  onSave,
  renderLogoField,
  ...stored
}: OrgDetailsCardProps) {
  const t = useTranslations('screens.organization');
  const [name, setName] = useStoredField(stored.name);
  const [logo, setLogo] = useStoredField(stored.logo ?? '');
  const { run, isBusy, error } = useWrite();

  const save = () =>
    run(async ({ showError }) => {
      if (name.trim() === '') return showError(t('errors.name_required'));
      await runMutation(() => onSave({ name: name.trim(), logo: logo.trim() }), {
        success: t('toasts.updated'),
        failed: t('toasts.update_failed'),
      });
    });

  return (
    <SectionCard title={t('details_title')}>
      <PageForm onSave={save}>
        {renderLogoField({ value: logo, onChange: setLogo, name, disabled: !canManage })}
        <TextField
          label={t('name_label')}
          placeholder={t('name_placeholder')}
          value={name}
          disabled={!canManage}
          hint={canManage ? undefined : t('name_hint_no_permission')}
          error={canManage ? error : null}
          onChange={setName}
        />
        {showSlug && (
          <TextField
            label={t('slug_label')}
            hint={t('slug_hint')}
            value={stored.slug ?? ''}
            disabled
            onChange={() => {}}
          />
        )}
        {canManage && (
          <Button type="submit" className="self-start" loading={isBusy} focusableWhenDisabled>
            {t(isBusy ? 'saving' : 'save')}
          </Button>
        )}
      </PageForm>
    </SectionCard>
  );
}
