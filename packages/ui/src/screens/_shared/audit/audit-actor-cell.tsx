import type { AuditActor, AuditLogEntry } from '@orvelle/app-core/admin/admin-rows.ts';
import type { Translate } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Copy } from 'lucide-react';
import { useId } from 'react';
import { toast } from 'sonner';
import { Badge } from '../../../components/ui/badge.tsx';
import { Button } from '../../../components/ui/button.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../../components/ui/tooltip.tsx';
import { copyTextToClipboard } from '../../../lib/clipboard.ts';
import { cx } from '../../../lib/cx.ts';

function actorLabel(actor: AuditActor, t: Translate) {
  if (actor.kind === 'user') return actor.name;
  return t(
    actor.kind === 'deleted' ? 'screens.audit.actor.deleted_user' : 'screens.audit.actor_types.system',
  );
}

type AuditActorCellProps = Pick<AuditLogEntry, 'actor' | 'actorType' | 'impersonator'>;

export function AuditActorCell({ actor, actorType, impersonator }: AuditActorCellProps) {
  const t = useTranslations();
  const labelId = useId();
  const label = actorLabel(actor, t);
  if (actor.kind === 'system') return <Badge variant="outline">{label}</Badge>;
  // Where an impersonation starts or ends, the operator is both the actor and the impersonator.
  const isImpersonated = impersonator && (impersonator.kind === 'system' || impersonator.id !== actor.id);

  return (
    <div className="grid w-max max-w-56 text-xs text-muted-foreground">
      <div className="flex min-w-0 items-center gap-1">
        <span
          id={labelId}
          title={actor.kind === 'user' && actor.email !== actor.name ? actor.email : undefined}
          className={cx('truncate text-sm', actor.kind === 'user' && 'font-medium text-foreground')}
        >
          {label}
        </span>
        <CopyIdButton id={actor.id} labelId={labelId} t={t} />
      </div>
      <span>{t(`screens.audit.actor_types.${actorType === 'admin' ? 'admin' : 'user'}`)}</span>
      {isImpersonated && (
        <span className="truncate">
          {t('screens.audit.actor.impersonated_by', { name: actorLabel(impersonator, t) })}
        </span>
      )}
    </div>
  );
}

function CopyIdButton({ id, labelId, t }: { id: string; labelId: string; t: Translate }) {
  async function copy() {
    if (await copyTextToClipboard(id)) toast.success(t('screens.audit.actor.id_copied'));
    else toast.error(t('screens.audit.actor.copy_failed'));
  }

  return (
    <Tooltip>
      <TooltipTrigger
        aria-label={t('screens.audit.actor.copy_id')}
        aria-describedby={labelId}
        onClick={copy}
        render={<Button variant="ghost" size="icon-sm" className="size-6" />}
      >
        <Copy aria-hidden className="size-3.5" />
      </TooltipTrigger>
      <TooltipContent className="font-mono">{id}</TooltipContent>
    </Tooltip>
  );
}
