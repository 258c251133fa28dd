import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTDynamic, useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatPercent, toneOf } from '@orvelle/app-core/wealth/format.ts';
import { initials } from '@orvelle/utils/helpers/initials.ts';
import { roundForDisplay } from '@orvelle/wealth/decimal.ts';
import type { FriendsBoardWindow, RankedFriend } from '@orvelle/wealth/wire/social.ts';
import { useState } from 'react';
import { cx } from '../../../lib/cx.ts';
import { Avatar, AvatarFallback, AvatarImage } from '../../ui/avatar.tsx';
import { Card, CardAction, CardContent, CardDescription, CardHeader, CardTitle } from '../../ui/card.tsx';
import { SegmentedChoice } from '../../ui/segmented-choice.tsx';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '../../ui/table.tsx';
import { TONE_CLASS } from '../figures/change-chip.tsx';

/** How the reader and their friends have done, in percentages only and in the service's order. */
export function FriendsBoard({ windows }: { windows: FriendsBoardWindow[] }) {
  const t = useTranslations();
  const tDynamic = useTDynamic();
  const [chosen, setChosen] = useState<string>();
  const shown = windows.find(({ window }) => window === chosen) ?? windows[0];
  const title = t('wealth.social.friends_board.title');

  return (
    <Card role="region" aria-label={title} className={cx('gap-4', shown?.rows.length && 'pb-2')}>
      <CardHeader>
        <CardTitle role="heading" aria-level={2}>
          {title}
        </CardTitle>
        <CardDescription>{t('wealth.social.friends_board.hint')}</CardDescription>
        {shown && windows.length > 1 && (
          <CardAction>
            <SegmentedChoice
              size="sm"
              label={title}
              value={shown.window}
              options={windows.map(({ window }) => ({
                value: window,
                label: tDynamic(`wealth.social.friends_board.window.${window.toLowerCase()}`),
              }))}
              onChange={setChosen}
            />
          </CardAction>
        )}
      </CardHeader>
      {shown?.rows.length ? (
        <Table className="table-fixed [&_tr>:first-child]:pl-6 [&_tr>:last-child]:pr-6">
          <TableHeader>
            <TableRow>
              <TableHead className="w-18">{t('wealth.social.friends_board.rank_column')}</TableHead>
              <TableHead>{t('wealth.social.friends_board.member_column')}</TableHead>
              <TableHead className="w-32 text-right">
                {t('wealth.social.friends_board.change_column')}
              </TableHead>
            </TableRow>
          </TableHeader>
          <TableBody>
            {shown.rows.map((row, index) =>
              row.withheld ? (
                <TableRow key={`withheld ${index}`} data-withheld>
                  <TableCell colSpan={3} className="pl-32! text-muted-foreground">
                    {t('wealth.social.friends_board.withheld')}
                  </TableCell>
                </TableRow>
              ) : (
                <FriendRow key={row.handle} {...row} />
              ),
            )}
          </TableBody>
        </Table>
      ) : (
        <CardContent className="text-muted-foreground">{t('wealth.social.friends_board.empty')}</CardContent>
      )}
    </Card>
  );
}

function FriendRow({ rank, name, handle, image, changePct, isViewer }: RankedFriend) {
  const t = useTranslations();
  const { locale } = useLocale();
  const tone = changePct ? toneOf(roundForDisplay(changePct, 1)) : 'neutral';
  return (
    <TableRow data-viewer={isViewer || undefined} className="data-viewer:bg-accent/60">
      <TableCell className={cx('figures text-base font-medium', !isViewer && 'text-muted-foreground')}>
        {rank}
      </TableCell>
      <TableCell role="rowheader" className="py-2.5">
        <div className="flex items-center gap-3">
          <Avatar>
            {image && <AvatarImage src={image} alt={name} />}
            <AvatarFallback className={cx(isViewer && 'bg-primary text-primary-foreground')}>
              {[...initials(name)][0]}
            </AvatarFallback>
          </Avatar>
          <div className="min-w-0">
            <p className="truncate font-medium">{name}</p>
            <p className="truncate text-muted-foreground">{handle}</p>
          </div>
        </div>
      </TableCell>
      <TableCell className={cx('figures text-right', changePct && 'text-base font-medium', TONE_CLASS[tone])}>
        {changePct ? formatPercent(changePct, { locale }) : t('wealth.date.unknown')}
      </TableCell>
    </TableRow>
  );
}
