import { useIsMounted } from '@orvelle/app-core/hooks/use-is-mounted.ts';
import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import type { AnalyticsSeam } from '@orvelle/app-core/seams/seam-types.ts';
import {
  createOrganization,
  type OrganizationCreator,
  organizationNameError,
} from '@orvelle/app-core/workspace/create-organization.ts';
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

interface NameFormProps {
  client: OrganizationCreator;
  translator: Translator;
  onClose(): void;
  onCreated?(organizationId: string): void;
  track?: AnalyticsSeam['track'];
  /** Stands below the button. */
  children?: ReactNode;
}

interface CreateOrganizationModalProps extends NameFormProps {
  open: boolean;
  /** Without it the dialog stays until a workspace exists. */
  dismissible?: boolean;
}

export function CreateOrganizationModal({
  open,
  dismissible = false,
  ...form
}: CreateOrganizationModalProps) {
  const { t } = form.translator;
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && dismissible && form.onClose()}>
      <DialogContent showCloseButton={dismissible}>
        <DialogHeader>
          <DialogTitle>{t('organization.create_title')}</DialogTitle>
          <DialogDescription>{t('organization.create_description')}</DialogDescription>
        </DialogHeader>
        <NameForm {...form} />
      </DialogContent>
    </Dialog>
  );
}

function NameForm({ translator, children, ...options }: NameFormProps) {
  const { t } = translator;
  const id = useId();
  const [name, setName] = useState('');
  const { create, error, isSubmitting } = useCreateOrganization({ translator, ...options });

  function submit(event: SubmitEvent) {
    event.preventDefault();
    void create(name.trim());
  }

  return (
    <form noValidate className="grid gap-6" onSubmit={submit}>
      <Field>
        <FieldLabel htmlFor={id}>{t('organization.name_label')}</FieldLabel>
        {/* Read-only while it is sent: a disabled field would lose the focus, and a refusal sends one back to it. */}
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
        <Button
          type="submit"
          loading={isSubmitting}
          focusableWhenDisabled={isSubmitting}
          disabled={name.trim() === ''}
        >
          {t(isSubmitting ? 'common.creating' : 'organization.create_button')}
        </Button>
        {children}
      </div>
    </form>
  );
}

function useCreateOrganization({ client, translator: { t }, onClose, onCreated, track }: NameFormProps) {
  const [error, setError] = useState<string | null>(null);
  const [isSubmitting, setIsSubmitting] = useState(false);
  const isShown = useIsMounted();

  async function create(name: string) {
    const brokenRule = organizationNameError(name);
    setError(brokenRule && t(brokenRule));
    if (brokenRule) return;

    setIsSubmitting(true);
    const { data, error: refusal } = await createOrganization(client, name);
    setIsSubmitting(false);
    if (!data) {
      const message = refusal?.message || t('organization.errors.create_failed');
      if (isShown.current) setError(message);
      else toast.error(message, { id: 'organization-create-failed' });
      return;
    }
    track?.('organization_created', { source: 'settings' });
    toast.success(t('organization.created_success'));
    // Dismissed meanwhile, it would close whichever dialog has been opened since.
    if (isShown.current) onClose();
    onCreated?.(data.id);
  }

  return { create, error, isSubmitting };
}
