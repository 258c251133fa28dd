import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { HoldingListRow } from '@orvelle/app-core/wealth/holdings/list-row.ts';
import {
  Archive,
  ArchiveRestore,
  CalendarClock,
  CircleCheck,
  Ellipsis,
  MessageCircle,
  Pencil,
  Undo2,
} from 'lucide-react';
import { useState } from 'react';
import { Button } from '../../ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../ui/dropdown-menu.tsx';
import { holdingHref, useRouter } from '../navigation.tsx';
import { useChatDraftOpener } from '../use-chat-draft.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';
import { ArchiveDialog } from '../writes/archive-dialog.tsx';
import { archiveHolding, restoreHolding, undoReceipt } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';
import type { WealthWrite } from '../writes/wealth-write.ts';

interface RowActionsProps {
  row: HoldingListRow;
  /** "Still correct"; without it the menu has no such item. */
  onConfirm?(): void;
}

export function RowActions({ row, onConfirm }: RowActionsProps) {
  const t = useTranslations();
  // Null until the confirmation is first asked for: a list has hundreds of rows, and few are ever archived.
  const [isAsking, setAsking] = useState<boolean | null>(null);
  // While no confirmation is open, the same write serves the menu, whose items belong to the page.
  const write = useWealthWrite({ open: isAsking || undefined, onOpenChange: setAsking });
  const isArchived = row.status === 'ARCHIVED';
  if (isArchived && row.sold && row.saleReceiptId == null) return null;

  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          render={<Button variant="ghost" size="icon-sm" />}
          aria-label={t('wealth.holdings.menu.label', { name: row.name })}
        >
          <Ellipsis />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="min-w-56">
          {isArchived ? (
            <WayBack row={row} busy={write.isBusy} onChoose={(change) => void write.run(change)} />
          ) : (
            <ActiveItems row={row} onConfirm={onConfirm} onArchive={() => setAsking(true)} />
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      {isAsking !== null && (
        <ArchiveDialog
          open={isAsking}
          onOpenChange={setAsking}
          name={row.name}
          holdsOthers={row.ownValueSuperseded && row.value.native != null}
          busy={write.isBusy}
          onConfirm={() => void write.run(archiveHolding(row))}
        />
      )}
    </>
  );
}

interface WayBackProps extends Pick<RowActionsProps, 'row'> {
  busy: boolean;
  onChoose(change: WealthWrite): void;
}

/** A sale is undone rather than restored, which takes its proceeds back too. */
function WayBack({ row, busy, onChoose }: WayBackProps) {
  const t = useTranslations();
  const receiptId = row.sold ? row.saleReceiptId : null;
  const change = receiptId == null ? restoreHolding(row) : { ...undoReceipt(receiptId), about: row.name };
  return (
    <DropdownMenuItem disabled={busy} onClick={() => onChoose(change)}>
      {row.sold ? <Undo2 /> : <ArchiveRestore />}
      {t(row.sold ? 'wealth.holdings.menu.undo_sale' : 'wealth.holdings.menu.restore')}
    </DropdownMenuItem>
  );
}

function ActiveItems({ row, onConfirm, onArchive }: RowActionsProps & { onArchive(): void }) {
  const t = useTranslations();
  const router = useRouter();
  const { canUseAi } = useWorkspaceAccess();
  const { openWithDraft } = useChatDraftOpener();
  const page = holdingHref(row.id);
  return (
    <>
      <DropdownMenuItem onClick={() => router.push(`${page}?record=1`)}>
        <Pencil />
        {t('wealth.holdings.menu.record')}
      </DropdownMenuItem>
      {onConfirm && (
        <DropdownMenuItem onClick={() => onConfirm()}>
          <CircleCheck />
          {t('wealth.freshness.confirm')}
        </DropdownMenuItem>
      )}
      {canUseAi && (
        <DropdownMenuItem onClick={() => openWithDraft(t('wealth.holdings.ask_draft', { name: row.name }))}>
          <MessageCircle />
          {t('wealth.holdings.menu.ask')}
        </DropdownMenuItem>
      )}
      <DropdownMenuItem onClick={() => router.push(`${page}#cadence`)}>
        <CalendarClock />
        {t('wealth.holdings.menu.cadence')}
      </DropdownMenuItem>
      <DropdownMenuSeparator />
      <DropdownMenuItem variant="destructive" onClick={onArchive}>
        <Archive />
        {t('wealth.holdings.menu.archive')}
      </DropdownMenuItem>
    </>
  );
}
