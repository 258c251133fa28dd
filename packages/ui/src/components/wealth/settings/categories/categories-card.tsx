import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { CategoryRule, SpendingCategory } from '@orvelle/wealth/wire/spending.ts';
import { Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '../../../ui/button.tsx';
import { FoldToggle } from '../../frame/fold-toggle.tsx';
import { TitledCard } from '../../frame/titled-card.tsx';
import { PlaceholderRows, ReadFailedLine } from '../../reads/card-states.tsx';
import { useWealthWrite } from '../../writes/use-wealth-write.ts';
import { CategoryRow } from './category-row.tsx';
import { createCategory } from './category-writes.ts';
import { MergeDialog } from './merge-dialog.tsx';
import { NameForm } from './name-form.tsx';
import { RulesList } from './rules-list.tsx';
import { useSpendingCategories } from './use-spending-categories.ts';

const GROUPS = [
  ['SPEND', 'wealth.spending.settings.group_spend'],
  ['INCOME', 'wealth.spending.settings.group_income'],
  ['TRANSFER', 'wealth.spending.settings.group_transfer'],
] as const;

export function CategoriesCard() {
  const t = useTranslations();
  const { categories, rules, hidden, failed, isLoading, reload } = useSpendingCategories();
  const addButton = useRef<HTMLButtonElement>(null);
  const [isAdding, setIsAdding] = useState(false);
  if (hidden) return null;

  function closeForm() {
    setIsAdding(false);
    addButton.current?.focus({ preventScroll: true });
  }

  const add = (
    <Button ref={addButton} variant="outline" size="sm" onClick={() => setIsAdding(true)}>
      <Plus aria-hidden />
      {t('wealth.spending.settings.add')}
    </Button>
  );
  return (
    <TitledCard title={t('wealth.spending.settings.title')} action={categories && add}>
      {isAdding && <AddCategory onClose={closeForm} />}
      {categories && <Categories categories={categories} rules={rules} />}
      {!categories && !failed && <PlaceholderRows count={3} />}
      {!categories && failed && (
        <ReadFailedLine
          retryLabel={t('wealth.spending.transactions.retry')}
          onRetry={reload}
          isRetrying={isLoading}
        >
          {t('wealth.spending.settings.load_failed')}
        </ReadFailedLine>
      )}
    </TitledCard>
  );
}

function AddCategory({ onClose }: { onClose(): void }) {
  const t = useTranslations();
  const write = useWealthWrite({ open: true, onOpenChange: onClose });
  return (
    <div className="mb-6 flex">
      <NameForm
        submitLabel={t('wealth.spending.settings.add_save')}
        isBusy={write.isBusy}
        onSubmit={(name) => write.run(createCategory(name))}
        onCancel={onClose}
      />
    </div>
  );
}

function Categories({ categories, rules }: { categories: SpendingCategory[]; rules: CategoryRule[] | null }) {
  const t = useTranslations();
  const [showsHidden, setShowsHidden] = useState(false);
  const [sourceId, setSourceId] = useState<string | null>(null);
  const hiddenCount = categories.filter(({ hidden }) => hidden).length;
  const groups = Map.groupBy(
    categories.filter(({ hidden }) => showsHidden || !hidden),
    ({ countsAs }) => countsAs,
  );
  return (
    <>
      <div className="flex flex-col gap-5">
        {GROUPS.filter(([flow]) => groups.has(flow)).map(([flow, titleKey]) => (
          <div key={flow}>
            <h3 className="border-b pb-2 text-xs text-muted-foreground">{t(titleKey)}</h3>
            <ul aria-label={t(titleKey)} className="mt-1 grid gap-x-12 @min-[40rem]/main:grid-cols-2">
              {groups.get(flow)?.map((category) => (
                <CategoryRow key={category.id} category={category} onMerge={() => setSourceId(category.id)} />
              ))}
            </ul>
          </div>
        ))}
      </div>
      {hiddenCount > 0 && (
        <FoldToggle isQuiet isUnfolded={showsHidden} onChange={setShowsHidden}>
          {showsHidden
            ? t('wealth.spending.settings.hide_hidden')
            : t('wealth.spending.settings.show_hidden', { count: hiddenCount })}
        </FoldToggle>
      )}
      {rules && <RulesList rules={rules} />}
      <MergeDialog
        source={categories.find(({ id }) => id === sourceId) ?? null}
        categories={categories}
        onClose={() => setSourceId(null)}
      />
    </>
  );
}
