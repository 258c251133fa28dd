import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { OWN_BANK_APP_CONTROL_PANEL } from '@orvelle/wealth/banks/own-app.ts';
import type { OwnBankApp } from '@orvelle/wealth/wire/banks.ts';
import { Check, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { Badge } from '../../ui/badge.tsx';
import { Button } from '../../ui/button.tsx';
import { ConfirmDialog } from '../../ui/confirm-dialog.tsx';
import { useWealthWrite } from '../writes/use-wealth-write.ts';
import { dayText } from './bank-state.tsx';
import { removeOwnApp } from './bank-writes.ts';
import { OwnAppLink } from './own-app-link.tsx';

export function OwnAppStatus({ app }: { app: OwnBankApp }) {
  const t = useTranslations();
  const { locale } = useLocale();
  const [open, onOpenChange] = useState(false);
  const write = useWealthWrite({ open, onOpenChange });
  const title = t('wealth.banks.own_app.configured_title');
  const remove = () =>
    write.run(removeOwnApp()).then(({ status }) => status === 'ignored' || onOpenChange(false));

  return (
    <section
      aria-label={title}
      data-testid="own-app-configured"
      className="flex flex-col gap-2 border-t pt-5"
    >
      <h3 className="text-xs text-muted-foreground">{title}</h3>
      <div className="flex items-center justify-between gap-4">
        <div className="flex min-w-0 flex-col gap-1">
          <div className="flex flex-wrap items-center gap-x-2">
            <span className="truncate font-medium">{app.name}</span>
            <Badge variant="outline" className="text-foreground">
              {app.active ? (
                <Check aria-hidden className="text-primary" />
              ) : (
                <TriangleAlert aria-hidden className="text-warning" />
              )}
              {t(
                app.active
                  ? 'wealth.banks.own_app.status_active'
                  : 'wealth.banks.own_app.status_needs_linking',
              )}
            </Badge>
          </div>
          <p className="font-mono text-xs text-muted-foreground">
            {t('wealth.banks.own_app.app_id_masked', { id: app.appIdMasked })}
            {' · '}
            {t('wealth.banks.own_app.added_on', { date: dayText(app.createdAt.slice(0, 10), locale) })}
          </p>
        </div>
        <Button variant="outline" size="sm" onClick={() => onOpenChange(true)}>
          {t('wealth.banks.own_app.remove')}
        </Button>
      </div>
      {!app.active && (
        <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
          <p className="text-muted-foreground">{t('wealth.banks.own_app.needs_linking_body')}</p>
          <OwnAppLink href={OWN_BANK_APP_CONTROL_PANEL} label={t('wealth.banks.own_app.open_panel')} />
        </div>
      )}
      <ConfirmDialog
        open={open}
        onOpenChange={onOpenChange}
        title={t('wealth.banks.own_app.remove_title')}
        description={t('wealth.banks.own_app.remove_body')}
        confirmLabel={t('wealth.banks.own_app.remove')}
        cancelLabel={t('wealth.banks.cancel')}
        destructive
        busy={write.isBusy}
        onConfirm={remove}
      />
    </section>
  );
}
