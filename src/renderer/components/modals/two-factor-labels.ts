import type { Translate } from '@orvelle/app-core/i18n/t-dynamic.ts';
import type { TwoFactorMode } from '@orvelle/app-core/security/two-factor.ts';
import type { TwoFactorLabels } from '@orvelle/ui/screens/security/two-factor/two-factor-labels.ts';

export function twoFactorLabels(t: Translate, mode: TwoFactorMode): TwoFactorLabels {
  const busy = t('common.loading');
  const common = {
    passwordDescription: t('account.security.step_password'),
    passwordLabel: t('common.password'),
    passwordRequired: t('account.security.error_password_required'),
    passwordSubmit: { idle: t('common.continue'), busy },
    cancel: t('common.cancel'),
    back: t('common.back'),
    next: t('common.continue'),
    done: t('common.done'),
    codesDescription: t('account.security.step_backup'),
  };

  switch (mode) {
    case 'enable':
      return {
        ...common,
        title: t('account.security.enable_title'),
        passwordFailed: t('account.security.error_enable_failed'),
        success: t('generic.two_factor_enabled_toast'),
        enrollment: {
          qrDescription: t('account.security.step_qr'),
          qrManual: t('account.security.qr_manual'),
          verifyDescription: t('generic.two_factor_code_prompt'),
          codeLabel: t('account.security.verification_code_label'),
          codePlaceholder: t('account.security.code_placeholder'),
          codeLength: t('account.security.error_code_length'),
          verifySubmit: { idle: t('account.security.verify_enable'), busy },
          verifyFailed: t('account.security.error_invalid_code'),
        },
      };
    case 'disable':
      return {
        ...common,
        title: t('account.security.disable_title'),
        passwordDescription: t('account.security.disable_description'),
        passwordSubmit: { idle: t('account.security.disable'), busy },
        passwordFailed: t('account.security.error_disable_failed'),
        success: t('generic.two_factor_disabled_toast'),
      };
    case 'backup-codes':
      return {
        ...common,
        title: t('account.security.backup_codes_generate_title'),
        passwordFailed: t('account.security.error_backup_codes_failed'),
        codesInvalidated: t('account.security.backup_codes_old_invalidated'),
      };
  }
}
