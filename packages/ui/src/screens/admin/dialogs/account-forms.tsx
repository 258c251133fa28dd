import type { AdminUserRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { BAN_DURATIONS, DEFAULT_BAN_DURATION } from '@orvelle/app-core/admin/ban-durations.ts';
import { toAdminUserRow } from '@orvelle/app-core/admin/queries/users.ts';
import { useAdminWrite } from '@orvelle/app-core/admin/use-admin-write.ts';
import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import type { settleWrite } from '@orvelle/app-core/api/settle-write.ts';
import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';
import { isUserRole, type UserRole, userRoles } from '@orvelle/app-core/auth/roles.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useAuthAdmin } from '@orvelle/app-core/seams/seams.tsx';
import { parseQuantity } from '@orvelle/app-core/wealth/record/typed-quantity.ts';
import { formatBillingCredits } from '@orvelle/utils/helpers/credits.ts';
import { capitalized } from '@orvelle/utils/helpers/text.ts';
import type { ReactNode } from 'react';
import { toast } from 'sonner';
import { FormDialog } from '../../../components/ui/form-dialog.tsx';
import { SelectField } from '../../../components/ui/select-field.tsx';
import { FigureField, TextField } from '../../../components/ui/text-field.tsx';
import { useDraft } from '../../../hooks/use-draft.ts';
import { type MutationCopy, useOpeningWrite } from '../../../hooks/use-write.ts';
import { ignoreEarlyKeys } from '../../../lib/stray-press.ts';
import { type AccountDialogProps, useAccountCheck } from './admin-dialog.ts';

interface AccountFormProps extends AccountDialogProps {
  labels: MutationCopy & Record<'title' | 'description' | 'submit' | 'busy', string>;
  destructive?: boolean;
  /** Asked when the form is submitted. Nothing is sent unless the answer is true. */
  maySend?(userId: string): Promise<boolean>;
  send(userId: string): ReturnType<Parameters<typeof settleWrite>[0]>;
  /** Whether the account is as this form would make it. */
  isDone(user: AdminUserRow): boolean;
  /** Runs after a success, also when the dialog was dismissed meanwhile. */
  onDone?(): void;
  children: ReactNode;
}

function AccountForm({
  isOpen,
  onClose,
  userId,
  labels,
  maySend,
  send,
  isDone,
  onDone,
  ...form
}: AccountFormProps) {
  const t = useTranslations();
  const surface = { open: isOpen, onOpenChange: () => isOpen && onClose() };
  const { run, runMutation, isBusy } = useOpeningWrite(surface);
  const write = useAdminWrite();
  const check = useAccountCheck();

  async function save() {
    if (userId === null) return;
    if (maySend && !(await run(() => maySend(userId)))) return;
    const change = () =>
      write(
        () => send(userId),
        () => check(userId, isDone),
      );
    if ((await runMutation(change, labels)) === 'ok') onDone?.();
  }

  return (
    <FormDialog
      {...surface}
      title={labels.title}
      description={labels.description}
      cancelLabel={t('common.cancel')}
      isCancelDisabled={isBusy}
      submitLabel={isBusy ? labels.busy : labels.submit}
      destructive={form.destructive}
      canSubmit={userId !== null}
      isBusy={isBusy}
      onSubmit={save}
    >
      {form.children}
    </FormDialog>
  );
}

function Current({ label, children }: { label: string; children: string }) {
  return (
    <dl className="grid gap-2">
      <dt className="font-medium">{label}</dt>
      <dd className="figures text-muted-foreground wrap-anywhere">{children}</dd>
    </dl>
  );
}

/** What the service records for a ban without a reason. */
const NO_BAN_REASON = 'No reason';
/** How far the service's clock may be from this one. */
const CLOCK_SLACK_MS = 600_000;

/** Another operator's ban is not this one: it may give another reason, or end on another day. */
function isBan({ banned, banReason, banExpires }: AdminUserRow, reason: string, seconds: number | undefined) {
  const end = seconds === undefined ? null : Date.now() + seconds * 1000;
  const hasEnd = end === null ? !banExpires : Math.abs(Date.parse(banExpires ?? '') - end) < CLOCK_SLACK_MS;
  return banned === true && hasEnd && (banReason || NO_BAN_REASON) === (reason || NO_BAN_REASON);
}

export function AdminBanUserModal({ onBanned, ...dialog }: AccountDialogProps & { onBanned?(): void }) {
  const t = useTranslations('screens.admin');
  const textOf = useTranslations();
  const admin = useAuthAdmin();
  const [{ reason, duration }, edit] = useDraft(dialog.isOpen, () => ({
    reason: '',
    duration: DEFAULT_BAN_DURATION,
  }));
  const banExpiresIn = BAN_DURATIONS.find(({ value }) => value === duration)?.seconds;

  return (
    <AccountForm
      {...dialog}
      destructive
      send={(userId) => admin.banUser({ userId, banReason: reason || undefined, banExpiresIn })}
      isDone={(user) => isBan(user, reason, banExpiresIn)}
      onDone={onBanned}
      labels={{
        title: t('ban_user.title'),
        description: t('ban_user.description'),
        submit: t('ban_user.ban_button'),
        busy: t('ban_user.banning'),
        success: t('toasts.ban_success'),
        failed: t('toasts.ban_failed'),
      }}
    >
      <TextField
        label={t('ban_user.reason_label')}
        placeholder={t('ban_user.reason_placeholder')}
        value={reason}
        onChange={(reason) => edit({ reason })}
      />
      <SelectField
        label={t('ban_user.duration_label')}
        options={BAN_DURATIONS.map(({ value, labelKey }) => ({ value, label: textOf(labelKey) }))}
        value={duration}
        onChange={(duration) => edit({ duration })}
      />
    </AccountForm>
  );
}

interface ChangeUserRoleProps extends AccountDialogProps {
  currentRole: string | null;
  onChanged?(): void;
}

export function AdminChangeUserRoleModal({ currentRole, onChanged, ...dialog }: ChangeUserRoleProps) {
  const t = useTranslations('screens.admin');
  const admin = useAuthAdmin();
  const [{ current, role }, edit] = useDraft<{ current: string; role: UserRole }>(dialog.isOpen, () => ({
    current: currentRole || 'user',
    role: isUserRole(currentRole) ? currentRole : 'user',
  }));

  return (
    <AccountForm
      {...dialog}
      send={(userId) => admin.setRole({ userId, role })}
      isDone={(user) => user.role === role}
      onDone={onChanged}
      labels={{
        title: t('change_role.title'),
        description: t('change_role.description'),
        submit: t('change_role.change_button'),
        busy: t('change_role.changing'),
        success: t('toasts.role_changed'),
        failed: t('toasts.role_change_failed'),
      }}
    >
      <Current label={t('change_role.current_role')}>{capitalized(current)}</Current>
      <SelectField
        label={t('change_role.new_role')}
        options={userRoles.map((value) => ({ value, label: capitalized(value) }))}
        value={role}
        onChange={(role) => edit({ role })}
      />
    </AccountForm>
  );
}

interface EditCreditsProps extends AccountDialogProps {
  currentCredits: number;
  onChanged?(): void;
}

interface CreditsDraft {
  current: number;
  typed: string;
  error: string | null;
}

/** "1,305" is a thousand to one operator and little more than one to another, so it sets no balance. */
const MAY_GROUP_THOUSANDS = /[1-9]\d*,\d{3}(?!\d)/;

/** Replaces a balance, and never adds to it. The service decides which figures it takes. */
export function AdminEditCreditsModal({ currentCredits, onChanged, ...dialog }: EditCreditsProps) {
  const t = useTranslations('screens.admin');
  const { users } = useApiClient().admin;
  const [{ current, typed, error }, edit] = useDraft<CreditsDraft>(dialog.isOpen, () => ({
    current: currentCredits,
    typed: String(currentCredits),
    error: null,
  }));
  // The figure is read here, because the browser's number field drops a typed comma, and makes 125 of "12,5".
  const credits = MAY_GROUP_THOUSANDS.test(typed)
    ? undefined
    : parseQuantity(typed.trim() || '0')?.toNumber();

  /** Money that was paid while the form stood open would be wiped out unseen, so the balance is read once more. */
  async function maySend(id: string) {
    if (!Number.isFinite(credits)) {
      edit({ error: t('edit_credits.unreadable') });
      return false;
    }
    const account = await readAnswer(users[':id'].$get({ param: { id } })).catch(() => null);
    const balance = account?.user ? toAdminUserRow(account.user).credits : undefined;
    if (balance === undefined) toast.error(t('toasts.credits_change_failed'));
    else if (balance !== current) {
      edit({
        current: balance,
        error: t('edit_credits.has_changed', { balance: formatBillingCredits(balance) }),
      });
      // Whoever presses Enter twice has not read this yet.
      if (document.activeElement) ignoreEarlyKeys(document.activeElement);
    }
    return balance === current;
  }

  return (
    <AccountForm
      {...dialog}
      maySend={maySend}
      send={(id) => users[':id'].billing.$put({ param: { id }, json: { credits: credits! } })}
      isDone={(user) => user.credits === credits}
      onDone={onChanged}
      labels={{
        title: t('edit_credits.title'),
        description: t('edit_credits.description'),
        submit: t('edit_credits.save_button'),
        busy: t('edit_credits.saving'),
        success: t('toasts.credits_changed'),
        failed: t('toasts.credits_change_failed'),
      }}
    >
      <Current label={t('edit_credits.current_credits')}>{formatBillingCredits(current)}</Current>
      <FigureField
        label={t('edit_credits.new_credits')}
        value={typed}
        error={error}
        onChange={(typed) => edit({ typed, error: null })}
      />
    </AccountForm>
  );
}
