import {
  SUPERCLASS_PRESENTATION,
  type SuperclassIconKey,
} from '@orvelle/wealth/vocab/superclass-presentation.ts';
import type { Superclass } from '@orvelle/wealth/vocab/superclasses.ts';
import {
  BadgePercent,
  Bitcoin,
  Briefcase,
  Building,
  CalendarClock,
  Car,
  CircleMinus,
  Coins,
  CreditCard,
  FileText,
  Gem,
  Globe,
  GraduationCap,
  HandCoins,
  Handshake,
  House,
  Landmark,
  Layers,
  Lock,
  type LucideIcon,
  PiggyBank,
  Receipt,
  ScrollText,
  Shield,
  Sigma,
  Sofa,
  TrendingUp,
  Wallet,
} from 'lucide-react';
import { cx } from '../../lib/cx.ts';

const SUPERCLASS_ICONS: Record<SuperclassIconKey, LucideIcon> = {
  wallet: Wallet,
  'scroll-text': ScrollText,
  'chart-up': TrendingUp,
  layers: Layers,
  sigma: Sigma,
  bitcoin: Bitcoin,
  globe: Globe,
  coins: Coins,
  gem: Gem,
  car: Car,
  sofa: Sofa,
  house: House,
  handshake: Handshake,
  briefcase: Briefcase,
  'piggy-bank': PiggyBank,
  shield: Shield,
  'hand-coins': HandCoins,
  'percent-badge': BadgePercent,
  landmark: Landmark,
  lock: Lock,
  'credit-card': CreditCard,
  'file-text': FileText,
  'graduation-cap': GraduationCap,
  building: Building,
  receipt: Receipt,
  'calendar-clock': CalendarClock,
  'minus-circle': CircleMinus,
};

export function SuperclassIcon({ superclass, className }: { superclass: Superclass; className?: string }) {
  // A newer service may know a superclass that this build does not.
  const Glyph = SUPERCLASS_ICONS[SUPERCLASS_PRESENTATION[superclass]?.icon] ?? Wallet;
  return (
    <Glyph
      aria-hidden
      className={cx('size-4 shrink-0 text-[color:var(--row-icon,var(--muted-foreground))]', className)}
    />
  );
}
