import { onWindowReturn } from '@orvelle/app-core/hooks/use-focus-generation.ts';
import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { errorWords } from '@orvelle/app-core/lib/error-words.ts';
import { Switch } from '@orvelle/ui/components/ui/switch.tsx';
import { useWrite } from '@orvelle/ui/hooks/use-write.ts';
import { useEffect, useState } from 'react';
import type { LoginItem, LoginItemState } from '../../../bridge/payloads/desktop.ts';
import { bridge } from '../../lib/bridge.ts';
import { clientConfig } from '../../lib/config.ts';
import {
  applyLoginItemToggle,
  type LoginItemCalls,
  type LoginItemCardState,
  loginItemCardView,
  readOrUnavailable,
} from './login-item.ts';
import { SettingsCard } from './settings-card.tsx';

interface LoginItemCardProps extends Partial<LoginItemCalls> {
  item?: LoginItem;
  /** Which of the two items the card's texts are about. */
  copy?: LoginItem;
  productName?: string;
  onStateChange?(state: LoginItemState): void;
}

export function LoginItemCard({
  item = 'runtime',
  read = () => bridge.readLoginItem(item),
  set = (enable) => bridge.setLoginItem(item, enable),
  copy = 'runtime',
  productName = clientConfig.displayName,
  onStateChange,
}: LoginItemCardProps) {
  const t = useTranslations();
  const [state, setState] = useState<LoginItemCardState>('loading');
  const { run, isBusy: busy } = useWrite();
  const [failure, setFailure] = useState<Failure | null>(null);

  function settle(next: LoginItemState) {
    setState(next);
    onStateChange?.(next);
  }

  // Read again at each return to the window, since an approval is given in the system's own settings.
  const reread = useLatestRef(() => readOrUnavailable(read).then(settle));
  useEffect(() => {
    void reread.current();
    return onWindowReturn(() => void reread.current());
  }, [reread]);

  const toggle = (enable: boolean) =>
    run(async () => {
      setFailure(null);
      const outcome = await applyLoginItemToggle(enable, { set, read });
      settle(outcome.state);
      if (outcome.kind === 'failed') setFailure({ enable, reason: errorWords(outcome.error, t) });
    });

  return <LoginItemCardView {...{ state, busy, failure, productName, copy }} onToggle={toggle} />;
}

interface Failure {
  /** Whether it was to be switched on or off. */
  enable: boolean;
  reason: string;
}

interface LoginItemCardViewProps {
  state: LoginItemCardState;
  busy: boolean;
  failure: Failure | null;
  productName: string;
  copy: LoginItem;
  onToggle(enable: boolean): void;
}

function LoginItemCardView({ state, busy, failure, productName, copy, onToggle }: LoginItemCardViewProps) {
  const t = useTranslations('login_item');
  const { statusKey, checked, disabled } = loginItemCardView(state, busy);
  const prefix = copy === 'app' ? 'app_' : '';
  return (
    <SettingsCard
      title={t(`${prefix}title`)}
      control={
        <Switch
          aria-label={t(`${prefix}toggle_label`)}
          checked={checked}
          disabled={disabled}
          onCheckedChange={(enable) => onToggle(enable)}
        />
      }
    >
      <div className="flex flex-col gap-1">
        <p role="status">{t(statusKey)}</p>
        <p className="text-muted-foreground">{t(`${prefix}description`, { name: productName })}</p>
        {failure && (
          <p role="alert" className="text-destructive">
            {t(failure.enable ? 'error_on' : 'error_off', { reason: failure.reason })}
          </p>
        )}
      </div>
    </SettingsCard>
  );
}
