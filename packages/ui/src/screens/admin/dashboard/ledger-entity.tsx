import type { AdminEntityType } from '@orvelle/app-core/admin/admin-rows.ts';
import type { LedgerEntity } from '@orvelle/app-core/admin/finance-overview.ts';
import { useLinkSeam } from '@orvelle/app-core/seams/seams.tsx';
import { routes } from '@orvelle/config/routes.ts';
import { Badge } from '../../../components/ui/badge.tsx';
import { useFinanceT } from './finance-t.ts';

export const entityKey = ({ entityType, entityId }: LedgerEntity) => `${entityType}:${entityId}`;

export const adminEntityHref = (entityType: AdminEntityType) =>
  entityType === 'user' ? routes.admin : routes.adminOrganizations;

export const billingLogsHref = (entityId: string) =>
  `${routes.adminBillingLogs}?${new URLSearchParams({ entityId })}`;

function EntityTypeBadge({ entityType }: { entityType: AdminEntityType }) {
  const t = useFinanceT();
  return (
    <Badge variant="outline" className="h-5 px-2 font-normal">
      {t(entityType === 'user' ? 'entity_user' : 'entity_organization')}
    </Badge>
  );
}

export function EntityName({ entity: { entityType, name }, href }: { entity: LedgerEntity; href?: string }) {
  const { Link } = useLinkSeam();
  return (
    <div className="flex min-w-0 items-center gap-2 font-medium">
      {href ? (
        <Link href={href} className="focus-ring truncate rounded-sm underline-offset-4 hover:underline">
          {name}
        </Link>
      ) : (
        <span className="truncate">{name}</span>
      )}
      <EntityTypeBadge entityType={entityType} />
    </div>
  );
}
