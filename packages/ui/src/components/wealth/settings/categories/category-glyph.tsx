import { type CategoryIconKey, categoryIconKey } from '@orvelle/app-core/wealth/spending/category-look.ts';
import {
  ArrowLeftRight,
  Banknote,
  Briefcase,
  Car,
  CircleQuestionMark,
  Coins,
  Fuel,
  Gift,
  GraduationCap,
  HeartPulse,
  House,
  type LucideIcon,
  Percent,
  Plane,
  Receipt,
  Repeat,
  RotateCcw,
  ShoppingBag,
  ShoppingCart,
  Sparkles,
  Tag,
  Ticket,
  TrendingUp,
  Users,
  Utensils,
} from 'lucide-react';
import { cx } from '../../../../lib/cx.ts';

const CATEGORY_GLYPHS: Record<CategoryIconKey, LucideIcon> = {
  'shopping-cart': ShoppingCart,
  utensils: Utensils,
  car: Car,
  fuel: Fuel,
  'shopping-bag': ShoppingBag,
  repeat: Repeat,
  receipt: Receipt,
  home: House,
  'heart-pulse': HeartPulse,
  ticket: Ticket,
  plane: Plane,
  'graduation-cap': GraduationCap,
  sparkles: Sparkles,
  gift: Gift,
  percent: Percent,
  banknote: Banknote,
  'trending-up': TrendingUp,
  briefcase: Briefcase,
  'rotate-ccw': RotateCcw,
  coins: Coins,
  'arrow-left-right': ArrowLeftRight,
  users: Users,
  'circle-help': CircleQuestionMark,
  tag: Tag,
};

const GLYPH_BOX = { sm: 'size-7 rounded-md *:size-3.5', md: 'size-9 rounded-lg *:size-4.5' };

interface CategoryGlyphProps {
  /** The service's key for the icon. */
  icon: string;
  /** A paint from `categoryChartVar`. */
  colour: string;
  size?: keyof typeof GLYPH_BOX;
}

/** Decoration: the category's name always stands beside it. */
export function CategoryGlyph({ icon, colour, size = 'md' }: CategoryGlyphProps) {
  const Glyph = CATEGORY_GLYPHS[categoryIconKey(icon)];
  return (
    <span
      aria-hidden
      className={cx('grid shrink-0 place-items-center', GLYPH_BOX[size])}
      style={{ color: colour, backgroundColor: `color-mix(in oklch, ${colour} 22%, transparent)` }}
    >
      <Glyph className="fill-current/22" />
    </span>
  );
}
