import type { AdminOrganizationRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { getInitials } from '@orvelle/utils/helpers/initials.ts';
import { Trash2 } from 'lucide-react';
import type { OpenState } from '../../../components/ui/form-dialog.tsx';
import { LocalDate } from '../../_shared/table/local-date.tsx';
import { DetailsSheet, Fact, Facts, SheetButton, SheetSection } from '../details-sheet.tsx';
import { EntityAvatar } from '../entity-avatar.tsx';

interface OrgDetailsSheetProps extends OpenState {
  organization: AdminOrganizationRow | null;
  onDeleteAction(organization: AdminOrganizationRow): void;
}

export function OrgDetailsSheet({ organization, onDeleteAction, ...sheet }: OrgDetailsSheetProps) {
  const t = useTranslations('screens.admin.organizations');
  return (
    <DetailsSheet {...sheet} title={t('details.title')} description={t('details.description')}>
      {organization && (
        <>
          <div className="flex items-center gap-3">
            <EntityAvatar
              image={organization.logo}
              name={organization.name}
              initials={getInitials(organization.name)}
              isLarge
            />
            <div className="min-w-0 wrap-anywhere">
              <h3 className="text-base font-semibold">{organization.name}</h3>
              <p className="text-muted-foreground">{organization.slug}</p>
            </div>
          </div>
          <SheetSection title={t('details.org_info')}>
            <Facts>
              <Fact label={t('details.org_id')}>
                <span className="font-mono text-xs">{organization.id}</span>
              </Fact>
              <Fact label={t('columns.members')}>{organization.memberCount}</Fact>
              <Fact label={t('columns.created_at')}>
                <LocalDate value={organization.createdAt} time />
              </Fact>
            </Facts>
          </SheetSection>
          <SheetSection title={t('actions.title')}>
            <SheetButton icon={Trash2} variant="destructive" onClick={() => onDeleteAction(organization)}>
              {t('actions.delete')}
            </SheetButton>
          </SheetSection>
        </>
      )}
    </DetailsSheet>
  );
}
