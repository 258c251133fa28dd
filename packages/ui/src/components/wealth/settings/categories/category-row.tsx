import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { categoryChartVar } from '@orvelle/app-core/wealth/spending/category-look.ts';
import type { SpendingCategory } from '@orvelle/wealth/wire/spending.ts';
import { ChevronDown } from 'lucide-react';
import { useRef, useState } from 'react';
import { cx } from '../../../../lib/cx.ts';
import { Badge } from '../../../ui/badge.tsx';
import { Button } from '../../../ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '../../../ui/dropdown-menu.tsx';
import { useWealthWrite } from '../../writes/use-wealth-write.ts';
import { CategoryGlyph } from './category-glyph.tsx';
import { updateCategory } from './category-writes.ts';
import { NameForm } from './name-form.tsx';

export function CategoryRow({ category, onMerge }: { category: SpendingCategory; onMerge(): void }) {
  const { id, name, hidden } = category;
  const t = useTranslations();
  const write = useWealthWrite();
  const [mode, setMode] = useState<'shown' | 'renaming' | 'renamed'>('shown');
  const trigger = useRef<HTMLButtonElement>(null);
  const leave = () => setMode('renamed');
  const manage = t('wealth.spending.settings.manage');

  function rename(typed: string) {
    if (typed === '' || typed === name) return leave();
    return write.run(updateCategory(id, { name: typed })).then(({ status }) => status === 'ok' && leave());
  }

  return (
    <li className="flex min-h-13 min-w-0 items-center gap-3">
      <span className={cx('flex', hidden && 'opacity-50')}>
        <CategoryGlyph size="sm" icon={category.icon} colour={categoryChartVar(category.colour)} />
      </span>
      {mode === 'renaming' ? (
        <NameForm
          current={name}
          submitLabel={t('wealth.spending.settings.rename_save')}
          isBusy={write.isBusy}
          onSubmit={rename}
          onCancel={leave}
        />
      ) : (
        <>
          <div className="min-w-0 flex-1">
            <div className="flex items-center gap-2">
              <span className={cx('truncate font-medium', hidden && 'text-muted-foreground')}>{name}</span>
              {hidden && (
                <Badge variant="muted" className="h-5 px-2">
                  {t('wealth.spending.settings.hidden')}
                </Badge>
              )}
            </div>
            <p className="figures truncate text-muted-foreground">
              {t('wealth.spending.settings.count', { count: category.transactionCount })}
              {category.system && ` · ${t('wealth.spending.settings.system')}`}
            </p>
          </div>
          <DropdownMenu>
            <DropdownMenuTrigger
              ref={trigger}
              aria-label={`${manage} ${name}`}
              // After a renaming, the focus comes back here from the form that stood in this button's place.
              render={
                <Button
                  variant="ghost"
                  size="sm"
                  className="-mr-3"
                  autoFocus={mode === 'renamed'}
                  disabled={write.isBusy}
                  focusableWhenDisabled
                />
              }
            >
              {manage}
              <ChevronDown aria-hidden />
            </DropdownMenuTrigger>
            {/* After "Rename" the button is gone, and the focus stays in the field. */}
            <DropdownMenuContent align="end" finalFocus={() => trigger.current ?? false}>
              <DropdownMenuItem onClick={() => setMode('renaming')}>
                {t('wealth.spending.settings.rename')}
              </DropdownMenuItem>
              <DropdownMenuItem onClick={() => write.run(updateCategory(id, { hidden: !hidden }))}>
                {t(hidden ? 'wealth.spending.settings.show' : 'wealth.spending.settings.hide')}
              </DropdownMenuItem>
              <DropdownMenuItem onClick={onMerge}>{t('wealth.spending.settings.merge')}</DropdownMenuItem>
            </DropdownMenuContent>
          </DropdownMenu>
        </>
      )}
    </li>
  );
}
