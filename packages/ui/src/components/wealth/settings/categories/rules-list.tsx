import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { categoryChartVar } from '@orvelle/app-core/wealth/spending/category-look.ts';
import type { CategoryRule } from '@orvelle/wealth/wire/spending.ts';
import { Trash2 } from 'lucide-react';
import { Button } from '../../../ui/button.tsx';
import { useWealthWrite } from '../../writes/use-wealth-write.ts';
import { CategoryGlyph } from './category-glyph.tsx';
import { deleteRule } from './category-writes.ts';

export function RulesList({ rules }: { rules: readonly CategoryRule[] }) {
  const t = useTranslations();
  const write = useWealthWrite({ concurrent: true });
  const title = t('wealth.spending.settings.rules_title');
  const remove = t('wealth.spending.settings.rule_delete');
  return (
    <section aria-label={title} className="mt-5 flex flex-col gap-3 border-t pt-5">
      <h3 className="font-semibold">{title}</h3>
      {rules.length === 0 ? (
        <p className="text-muted-foreground">{t('wealth.spending.settings.rules_empty')}</p>
      ) : (
        <ul className="flex flex-col gap-3">
          {rules.map(({ id, label, category }) => (
            <li key={id} className="flex items-center gap-3">
              <CategoryGlyph size="sm" icon={category.icon} colour={categoryChartVar(category.colour)} />
              <p className="min-w-0 flex-1 truncate font-medium">
                {label}
                <span className="font-normal text-muted-foreground">{` → ${category.name}`}</span>
              </p>
              <Button
                variant="ghost"
                size="sm"
                className="-mr-3"
                aria-label={`${remove} ${label}`}
                onClick={() => write.run(deleteRule(id))}
              >
                <Trash2 aria-hidden />
                {remove}
              </Button>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
