import type { MutationResult } from '@orvelle/app-core/api/settle-write.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import {
  type DeviceSession,
  SESSIONS_NOT_FRESH,
  type SessionsAnswer,
  useDeviceSessions,
} from '@orvelle/app-core/security/device-sessions.ts';
import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';
import { type DateInput, formatDate } from '@orvelle/utils/helpers/dates.ts';
import { classifyDevice, type DeviceClass, parseUserAgent } from '@orvelle/utils/helpers/user-agent.ts';
import { LogOut, type LucideIcon, Monitor, Smartphone, Tablet } from 'lucide-react';
import { Badge } from '../../components/ui/badge.tsx';
import { Button } from '../../components/ui/button.tsx';
import { TryAgainButton } from '../../components/ui/try-again-button.tsx';
import { useWrite } from '../../hooks/use-write.ts';
import { ActionRow, RuledList, SectionCard } from '../_shared/section-card.tsx';
import { DeviceListPlaceholder, DeviceRow } from './device-list.tsx';

const DEVICE_ICONS: Record<DeviceClass, LucideIcon> = {
  mobile: Smartphone,
  tablet: Tablet,
  desktop: Monitor,
};

const getDeviceIcon = (userAgent?: string | null): LucideIcon => DEVICE_ICONS[classifyDevice(userAgent)];

interface SessionsCardProps {
  /** Empty while it is unknown. Then no row is marked as this device. */
  currentSessionToken: string;
  readSessions(): Promise<SessionsAnswer>;
  onRevoke(token: string): Promise<MutationResult>;
  /** Asks whether to sign out all other devices, and calls back once they are. */
  onRevokeOthers(onRevoked: () => void): void;
  className?: string;
}

export function SessionsCard(props: SessionsCardProps) {
  const { currentSessionToken, readSessions, onRevoke, onRevokeOthers, className } = props;
  const t = useTranslations('screens.security');
  const { answer, keepOnly, retry } = useDeviceSessions(currentSessionToken, readSessions);
  const sessions = Array.isArray(answer) ? answer : [];
  const isCurrent = ({ token }: DeviceSession) => token === currentSessionToken;

  async function revoke({ token }: DeviceSession) {
    const result = await onRevoke(token);
    if (result.outcome === 'ok') keepOnly((session) => session.token !== token);
    // Nobody can tell whether that device is still signed in, so the list is read again to show it.
    else if (result.outcome === 'in-doubt') retry();
    return result;
  }

  // Where no row is known to be this device, only a new list can tell which one is left.
  const showOnlyThis = () => (sessions.some(isCurrent) ? keepOnly(isCurrent) : retry());

  const revokeOthers = sessions.length > 1 && (
    <Button variant="outline" size="sm" onClick={() => onRevokeOthers(showOnlyThis)}>
      <LogOut aria-hidden className="text-muted-foreground" />
      {t('sessions.revoke_all')}
    </Button>
  );

  return (
    <SectionCard title={t('sessions.title')} action={revokeOthers} className={className}>
      {sessions.length === 0 ? (
        <NoSessions answer={answer} onRetry={retry} />
      ) : (
        <RuledList>
          {sessions.map((session) => (
            <SessionRow
              key={session.token}
              session={session}
              isCurrent={isCurrent(session)}
              onRevoke={() => revoke(session)}
            />
          ))}
        </RuledList>
      )}
    </SectionCard>
  );
}

interface NoSessionsProps {
  answer?: SessionsAnswer;
  onRetry(): void;
}

function NoSessions({ answer, onRetry }: NoSessionsProps) {
  const t = useTranslations('screens.security');
  if (answer === undefined) return <DeviceListPlaceholder />;
  if (answer === null) {
    const retry = (
      <TryAgainButton variant="outline" onClick={onRetry}>
        {t('sessions.retry')}
      </TryAgainButton>
    );
    return (
      <ActionRow action={retry}>
        <p role="alert" className="text-destructive">
          {t('sessions.load_failed')}
        </p>
      </ActionRow>
    );
  }
  const key = answer === SESSIONS_NOT_FRESH ? 'sessions.not_fresh' : 'sessions.none';
  return <p className="text-muted-foreground">{t(key)}</p>;
}

interface SessionRowProps {
  session: DeviceSession;
  isCurrent: boolean;
  onRevoke(): Promise<MutationResult>;
}

function SessionRow({ session, isCurrent, onRevoke }: SessionRowProps) {
  const t = useTranslations('screens.security');
  const { runMutation, isBusy } = useWrite();
  const words = { success: t('sessions.toasts.revoked'), failed: t('sessions.toasts.revoke_failed') };
  const { browser, os } = parseUserAgent(session.userAgent);
  const time = (label: KeyIn<'screens.security'>, date: DateInput) =>
    `${t(label)}: ${formatDate(date, 'datetime', t('sessions.not_available'))}`;

  return (
    <DeviceRow
      icon={getDeviceIcon(session.userAgent)}
      name={
        <>
          {browser}
          <span className="font-normal text-muted-foreground">{os}</span>
          {isCurrent && <Badge variant="secondary">{t('sessions.current')}</Badge>}
        </>
      }
      facts={[
        session.ipAddress && `${t('sessions.ip')}: ${session.ipAddress}`,
        time('sessions.created', session.createdAt),
        time('sessions.expires', session.expiresAt),
      ]}
      action={
        !isCurrent && (
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={t('sessions.revoke_session')}
            title={t('sessions.revoke_session')}
            loading={isBusy}
            onClick={() => runMutation(onRevoke, words)}
          >
            {!isBusy && <LogOut aria-hidden />}
          </Button>
        )
      }
    />
  );
}
