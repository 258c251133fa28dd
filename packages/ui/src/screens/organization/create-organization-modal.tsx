import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { AnalyticsSeam } from '@orvelle/app-core/seams/seam-types.ts';
import {
  createOrganization,
  type OrganizationCreator,
  organizationNameError,
} from '@orvelle/app-core/workspace/create-organization.ts';
import { randomSlug } from '@orvelle/utils/helpers/slugs.ts';
import { type ReactNode, type SubmitEvent, useId, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '../../components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '../../components/ui/dialog.tsx';
import { Field, FieldError, FieldLabel } from '../../components/ui/field.tsx';
import { Input } from '../../components/ui/input.tsx';
import { useDraft } from '../../hooks/use-draft.ts';
import { useOpening } from '../../hooks/use-opening.ts';
import { useWrite } from '../../hooks/use-write.ts';

interface NameFormProps {
  open: boolean;
  client: OrganizationCreator;
  onClose(): void;
  onCreated?(organizationId: string): void;
  track?: AnalyticsSeam['track'];
  /** Stands below the button. */
  children?: ReactNode;
}

interface CreateOrganizationModalProps extends NameFormProps {
  /** Without this, the dialog stays open until a workspace exists. */
  dismissible?: boolean;
}

export function CreateOrganizationModal({ dismissible = false, ...form }: CreateOrganizationModalProps) {
  const t = useTranslations();
  const [{ hasTyped }, note] = useDraft(form.open, () => ({ hasTyped: false }));
  return (
    <Dialog
      open={form.open}
      onOpenChange={(isOpen) => !isOpen && dismissible && form.onClose()}
      // A stray click beside the dialog must not throw typed text away.
      disablePointerDismissal={hasTyped}
    >
      <DialogContent showCloseButton={dismissible} onInput={() => hasTyped || note({ hasTyped: true })}>
        <DialogHeader>
          <DialogTitle>{t('organization.create_title')}</DialogTitle>
          <DialogDescription>{t('organization.create_description')}</DialogDescription>
        </DialogHeader>
        <NameForm {...form} />
      </DialogContent>
    </Dialog>
  );
}

function NameForm({ children, ...options }: NameFormProps) {
  const t = useTranslations();
  const id = useId();
  const [name, setName] = useState('');
  const { create, error, isSubmitting } = useCreateOrganization(options);

  function submit(event: SubmitEvent) {
    event.preventDefault();
    void create(name.trim());
  }

  return (
    <form noValidate className="grid gap-6" onSubmit={submit}>
      <Field>
        <FieldLabel htmlFor={id}>{t('organization.name_label')}</FieldLabel>
        {/*
          The field is read-only while the form is sent. A disabled one would lose the focus,
          which a refusal needs there.
        */}
        <Input
          id={id}
          autoComplete="off"
          placeholder={t('organization.name_placeholder')}
          value={name}
          readOnly={isSubmitting}
          aria-invalid={error !== null}
          aria-describedby={`${id}-error`}
          onChange={(event) => setName(event.target.value)}
        />
        <FieldError id={`${id}-error`}>{error}</FieldError>
      </Field>
      <div className="grid gap-2">
        <Button type="submit" loading={isSubmitting} disabled={name.trim() === ''}>
          {t(isSubmitting ? 'common.creating' : 'organization.create_button')}
        </Button>
        {children}
      </div>
    </form>
  );
}

function useCreateOrganization({ open, client, onClose, onCreated, track }: NameFormProps) {
  const t = useTranslations();
  const { run, error, isBusy } = useWrite({ open, onOpenChange: onClose });
  const slug = useOpening(open, randomSlug);

  const create = (name: string) =>
    run(async ({ close, showError }) => {
      const brokenRule = organizationNameError(name);
      if (brokenRule) return showError(t(brokenRule));
      const { data, error: refusal } = await createOrganization(client, name, slug);
      if (!data && !refusal) return showError(t('generic.write_in_doubt'));
      if (!data) return showError(refusal?.message || t('organization.errors.create_failed'));
      track?.('organization_created', { source: 'settings' });
      toast.success(t('organization.created_success'));
      close();
      onCreated?.(data.id);
    });

  return { create, error, isSubmitting: isBusy };
}
