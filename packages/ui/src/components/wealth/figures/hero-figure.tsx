import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { splitAtDecimals } from '@orvelle/app-core/wealth/format.ts';
import type { ComponentProps } from 'react';
import { cx } from '../../../lib/cx.ts';
import { fittedSize } from './fitted-size.ts';

type HeroFigureProps = Omit<ComponentProps<'span'>, 'children'> & {
  /** The figure as it is written, or the word that stands in for it. */
  children: string;
};

/** The one big figure of a page: whole units in full ink, the cents a step quieter. */
export function HeroFigure({ children, className, ...props }: HeroFigureProps) {
  const { whole, decimals, rest } = splitAtDecimals(children, useLocale().locale);
  return (
    <span
      {...props}
      className={cx('figures block min-w-0 text-hero-sm font-semibold wrap-anywhere sm:text-hero', className)}
    >
      <span
        className="block tracking-[-0.025em]"
        style={{ fontSize: fittedSize(children, '100cqi - 3rem', '0.5em') }}
      >
        {whole}
        <span className="text-muted-foreground">{decimals}</span>
        {rest}
      </span>
    </span>
  );
}
