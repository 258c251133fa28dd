import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { isLive } from '@orvelle/app-core/wealth/holding/holding-actions.ts';
import { config } from '@orvelle/config/app-config.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { ArrowLeft } from 'lucide-react';
import { useState } from 'react';
import { PageHeader } from '../../ui/page.tsx';
import { MetaSeparator } from '../freshness/meta-separator.tsx';
import { usePageHeadingLevel } from '../host.tsx';
import { Link } from '../navigation.tsx';
import { ReadOnlyNotice, useWorkspaceAccess } from '../workspace-access.tsx';
import { TypeDialog } from './dialogs/type-dialog.tsx';
import { HeaderActions, type HeaderActionsProps } from './header-actions.tsx';
import { useOfferedActions } from './use-offered-actions.ts';

export function HoldingHeader(props: HeaderActionsProps) {
  const { detail } = props;
  const t = useTranslations();
  const { readOnly } = useWorkspaceAccess();
  return (
    <header className="flex flex-col gap-2">
      <Link
        href={`${config.routes.holdings}#${detail.id}`}
        className="icons inline-flex items-center gap-1.5 self-start rounded-sm text-muted-foreground hover:text-foreground"
      >
        <ArrowLeft aria-hidden />
        {t('wealth.holding.back')}
      </Link>
      <PageHeader
        level={usePageHeadingLevel()}
        title={detail.name}
        description={
          <>
            <TypeControl detail={detail} />
            {detail.account && (
              <>
                <MetaSeparator />
                {detail.account.name}
              </>
            )}
          </>
        }
        actions={!readOnly && <HeaderActions {...props} />}
      />
      {readOnly && <ReadOnlyNotice className="mt-1" />}
      {!isLive(detail) && <p className="mt-1 text-muted-foreground">{t('wealth.holding.archived_banner')}</p>}
    </header>
  );
}

function TypeControl({ detail }: { detail: HoldingDetail }) {
  const t = useTranslations();
  const [open, setOpen] = useState(false);
  const { label, side, slug } = detail.type;
  const name = t('wealth.holding.type_change.control_label', { label });
  return (
    <>
      {useOfferedActions(detail).has('changeType') ? (
        <button
          type="button"
          aria-label={name}
          title={name}
          className="cursor-pointer rounded-sm text-left underline decoration-border underline-offset-4 hover:text-foreground hover:decoration-current"
          onClick={() => setOpen(true)}
        >
          {label}
        </button>
      ) : (
        label
      )}
      <TypeDialog holdingId={detail.id} side={side} currentSlug={slug} open={open} onOpenChange={setOpen} />
    </>
  );
}
