import { useNotificationsPanel } from '@orvelle/app-core/notifications/use-notifications-panel.ts';
import type { NotificationRecord } from '@orvelle/app-core/seams/notifications-seam.ts';
import { Bell, Inbox, TriangleAlert } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { Button } from '../ui/button.tsx';
import { EmptyState } from '../ui/empty-state.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '../ui/popover.tsx';
import { ScrollArea } from '../ui/scroll-area.tsx';
import { NotificationItem, type NotificationItemLabels } from './notification-item.tsx';
import { NotificationsLoadingBlock } from './notifications-loading-block.tsx';

const MAX_BADGE_COUNT = 9;

interface SharedNotificationsControlProps {
  labels: NotificationItemLabels & { open: string; title: string; empty: string; loadFailed: string };
  formatUnreadCount(count: number): string;
  charLimit: number;
  onNotificationClickAction(notification: NotificationRecord): void;
  renderViewAllLink?(props: { className: string; onClick(): void }): ReactNode;
  triggerClassName?: string;
  iconClassName?: string;
}

/** The bell and its dropdown. The application gives the words, and says where a row leads. */
export function SharedNotificationsControl({
  labels,
  formatUnreadCount,
  charLimit,
  onNotificationClickAction,
  renderViewAllLink,
  triggerClassName,
  iconClassName,
}: SharedNotificationsControlProps) {
  const [isOpen, setIsOpen] = useState(false);
  const { notifications, unseenCount, isCounted, isLoading, hasFailed, isEnabled, dismissNotification } =
    useNotificationsPanel(isOpen);
  const popup = useRef<HTMLDivElement>(null);
  if (!isEnabled) return null;

  const close = () => setIsOpen(false);
  const rows = notifications.map((notification) => (
    <NotificationItem
      key={notification.id}
      {...{ notification, charLimit, labels }}
      onClickAction={() => {
        onNotificationClickAction(notification);
        close();
      }}
      onDismissAction={() => dismissNotification(notification.id)}
    />
  ));

  function renderList() {
    if (isLoading) return <NotificationsLoadingBlock compact />;
    if (rows.length > 0) return <ul className="divide-y">{rows}</ul>;
    const look = { variant: 'bare', size: 'compact', className: 'flex-1' } as const;
    if (!hasFailed) return <EmptyState {...look} icon={Inbox} title={labels.empty} />;
    return (
      <EmptyState {...look} role="alert" tone="destructive" icon={TriangleAlert} title={labels.loadFailed} />
    );
  }

  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <div className="relative flex">
        <PopoverTrigger
          aria-label={labels.open}
          render={<Button variant="ghost" size="icon-sm" className={triggerClassName} />}
        >
          <Bell className={iconClassName} />
        </PopoverTrigger>
        {unseenCount > 0 && <UnseenBadge count={unseenCount} />}
        {/* Screen readers read only changes out: this starts empty, so that a first count of 0 is one. */}
        <span aria-live="polite" className="sr-only">
          {isCounted && formatUnreadCount(unseenCount)}
        </span>
      </div>
      <PopoverContent
        ref={popup}
        aria-label={labels.title}
        side="top"
        align="start"
        sideOffset={8}
        initialFocus={popup}
        // Only after Escape does the focus go back to the bell: the keyboard would otherwise lose its place.
        finalFocus={(closedBy) => closedBy === 'keyboard'}
        className="w-90 gap-0 overflow-hidden p-0"
      >
        <h2 className="border-b px-4 py-3 font-semibold">{labels.title}</h2>
        {/* In a low window the list gives way, so that the dropdown still fits above the bell. */}
        <ScrollArea className="h-[min(24rem,100svh-var(--window-title-bar-height)-16rem)]">
          {renderList()}
        </ScrollArea>
        {renderViewAllLink?.({
          className:
            'block border-t py-2.5 text-center font-medium text-primary hover:bg-muted/60 focus-visible:-outline-offset-3',
          onClick: close,
        })}
      </PopoverContent>
    </Popover>
  );
}

function UnseenBadge({ count }: { count: number }) {
  return (
    <span
      aria-hidden
      className="figures pointer-events-none absolute top-0 right-0 grid h-4 min-w-4 place-items-center rounded-full bg-primary px-1 text-xs leading-none font-semibold text-primary-foreground"
    >
      {count > MAX_BADGE_COUNT ? `${MAX_BADGE_COUNT}+` : count}
    </span>
  );
}
