import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Label } from '../../ui/label.tsx';
import { Switch } from '../../ui/switch.tsx';
import { InfoControl } from '../figures/info-control.tsx';
import { useWorkspaceAccess } from '../workspace-access.tsx';
import { patchHolding } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';

interface ReinvestsFieldProps {
  holdingId: string;
  reinvests: boolean;
}

/** Shows what the service last served: a flip appears once the holding has been read again. */
export function ReinvestsField({ holdingId, reinvests }: ReinvestsFieldProps) {
  const t = useTranslations();
  const write = useWealthWrite();
  const isLocked = useWorkspaceAccess().readOnly || write.isBusy;
  const label = t('wealth.holding.reinvests_label');

  const flip = (next: boolean) =>
    write.run(patchHolding(holdingId, { reinvests: next }, { freshKey: true, refusal: 'code' }));

  return (
    <div className="flex items-center gap-1">
      <Label className="leading-normal font-normal">
        {/* Locked rather than disabled: a disabled switch would drop the keyboard's focus. */}
        <Switch
          size="sm"
          checked={reinvests}
          readOnly={isLocked}
          className="data-readonly:opacity-50"
          onCheckedChange={flip}
        />
        {label}
      </Label>
      <InfoControl label={label}>{t('wealth.holding.reinvests_help')}</InfoControl>
    </div>
  );
}
