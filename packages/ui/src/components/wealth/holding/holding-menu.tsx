import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { config } from '@orvelle/config/app-config.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { Archive, CalendarClock, Ellipsis, HandCoins, MessageCircle } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '../../ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../ui/dropdown-menu.tsx';
import { useRouter } from '../navigation.tsx';
import { useChatDraftOpener } from '../use-chat-draft.ts';
import { ArchiveDialog } from '../writes/archive-dialog.tsx';
import { archiveHolding } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';
import { useOfferedActions } from './use-offered-actions.ts';

interface HoldingMenuProps {
  detail: HoldingDetail;
  onCadence(): void;
  onSell(): void;
}

export function HoldingMenu({ detail, onCadence, onSell }: HoldingMenuProps) {
  const { name } = detail;
  const t = useTranslations();
  const router = useRouter();
  const chat = useChatDraftOpener();
  const offered = useOfferedActions(detail);
  const [isConfirming, setIsConfirming] = useState(false);
  const write = useWealthWrite({ open: isConfirming, onOpenChange: setIsConfirming });
  // A closing menu takes the focus back to its button, unless it is told that the focus goes elsewhere.
  const leadsTo = useRef<'chat' | 'reminder' | null>(null);

  function ask() {
    leadsTo.current = 'chat';
    chat.openWithDraft(t('wealth.holdings.ask_draft', { name }));
  }

  function archive() {
    void write.run(archiveHolding(detail), ({ wasDismissed }) => {
      if (!wasDismissed) router.push(config.routes.holdings);
    });
  }

  return (
    <>
      <DropdownMenu
        onOpenChange={(open) => {
          if (open) leadsTo.current = null;
        }}
        onOpenChangeComplete={(open) => {
          if (!open && leadsTo.current === 'reminder') onCadence();
        }}
      >
        <DropdownMenuTrigger
          aria-label={t('wealth.holdings.menu.label', { name })}
          render={<Button variant="ghost" size="icon" />}
        >
          <Ellipsis aria-hidden />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="min-w-56" finalFocus={() => leadsTo.current === null}>
          {offered.has('ask') && (
            <DropdownMenuItem onClick={ask}>
              <MessageCircle aria-hidden />
              {t('wealth.holdings.menu.ask')}
            </DropdownMenuItem>
          )}
          {offered.has('setReminder') && (
            <DropdownMenuItem
              onClick={() => {
                leadsTo.current = 'reminder';
              }}
            >
              <CalendarClock aria-hidden />
              {t('wealth.holdings.menu.cadence')}
            </DropdownMenuItem>
          )}
          {offered.has('sell') && (
            <DropdownMenuItem onClick={() => onSell()}>
              <HandCoins aria-hidden />
              {t('wealth.holding.sold_it')}
            </DropdownMenuItem>
          )}
          {offered.has('archive') && (
            <>
              <DropdownMenuSeparator />
              <DropdownMenuItem variant="destructive" onClick={() => setIsConfirming(true)}>
                <Archive aria-hidden />
                {t('wealth.holdings.menu.archive')}
              </DropdownMenuItem>
            </>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      <ArchiveDialog
        open={isConfirming}
        onOpenChange={setIsConfirming}
        name={name}
        holdsOthers={detail.children.length > 0}
        busy={write.isBusy}
        onConfirm={archive}
      />
    </>
  );
}
