import type { LedgerEventKind } from '@orvelle/wealth/vocab/record.ts';
import {
  Archive,
  ArrowDownToLine,
  ArrowLeftRight,
  ArrowUpFromLine,
  Banknote,
  BanknoteArrowUp,
  ChartPie,
  CircleCheck,
  CircleDollarSign,
  CircleOff,
  Coins,
  FolderTree,
  Gift,
  HandCoins,
  Handshake,
  Landmark,
  type LucideIcon,
  Percent,
  Receipt,
  RotateCcw,
  ShoppingBag,
  SlidersHorizontal,
  Split,
  Tag,
  TrendingUp,
} from 'lucide-react';
import { cx } from '../../../lib/cx.ts';

const ACTIVITY_ICONS: Readonly<Record<LedgerEventKind, LucideIcon>> = {
  BUY: ShoppingBag,
  SELL: Handshake,
  DEPOSIT: ArrowDownToLine,
  WITHDRAWAL: ArrowUpFromLine,
  INCOME: Coins,
  FEE: Receipt,
  TAX: Landmark,
  TRANSFER: ArrowLeftRight,
  SPLIT: Split,
  VALUATION: CircleDollarSign,
  ADJUST: SlidersHorizontal,
  GIFT_IN: Gift,
  GIFT_OUT: Gift,
  WRITE_OFF: CircleOff,
  BORROW: HandCoins,
  REPAY: BanknoteArrowUp,
  INTEREST: Percent,
  ARCHIVE: Archive,
  RESTRUCTURE: FolderTree,
  RESTORE: RotateCcw,
  REDENOMINATE: Banknote,
  SHARE: ChartPie,
  RATE: TrendingUp,
  CONFIRM: CircleCheck,
  RECLASSIFY: Tag,
};

/** Decoration only: write the kind's word beside it. */
export function ActivityIcon({ kind, className }: { kind: LedgerEventKind; className?: string }) {
  // The service may know a kind that is newer than this client.
  const Glyph = ACTIVITY_ICONS[kind] ?? CircleDollarSign;
  return <Glyph aria-hidden className={cx('size-4 shrink-0 text-muted-foreground', className)} />;
}
