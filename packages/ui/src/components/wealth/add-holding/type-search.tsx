import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { ChosenType } from '@orvelle/wealth/wire/holding-types.ts';
import { Command as CommandPrimitive } from 'cmdk';
import { Plus, Search } from 'lucide-react';
import { type FocusEvent, type KeyboardEvent, useId, useState } from 'react';
import { isFieldLeft } from '../../../hooks/use-leaving.ts';
import { cx } from '../../../lib/cx.ts';
import { Button } from '../../ui/button.tsx';
import { CommandEmpty, CommandItem, CommandList } from '../../ui/command.tsx';
import { InputGroup, InputGroupAddon, InputGroupInput } from '../../ui/input-group.tsx';
import { POPUP_CLASS } from '../../ui/popup.ts';
import { SuperclassIcon } from '../../ui/superclass-icon.tsx';
import { AssistantHint } from './assistant-hint.tsx';

interface TypeSearchProps {
  search: string;
  onSearch(search: string): void;
  matches: ChosenType[];
  onChoose(type: ChosenType): void;
  onCustom(): void;
  takesFocus: boolean;
}

/** Keeps Home and End for the caret. The list would take them for a move to its first and last row. */
function keepCaretKeys(event: KeyboardEvent) {
  if (event.key === 'Home' || event.key === 'End') event.stopPropagation();
}

export function TypeSearch({ search, onSearch, matches, onChoose, onCustom, takesFocus }: TypeSearchProps) {
  const t = useTranslations();
  const [isListOpen, setIsListOpen] = useState(false);
  const [reachedSlug, setReachedSlug] = useState('');
  const reached = matches.find(({ slug }) => slug === reachedSlug) ?? matches[0];
  // Rows get ids from here. The list's own leave the row unnamed to a screen reader, or name the one before:
  // see https://github.com/dip/cmdk/issues/413.
  const idPrefix = useId();
  const rowId = ({ slug }: ChosenType) => `${idPrefix}-${slug}`;
  const offersCustom = matches.length === 0 && search.trim() !== '';
  const openList = () => setIsListOpen(true);

  function onKeyDown(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'ArrowDown') openList();
    if (event.key === 'Enter' && offersCustom) onCustom();
    if (event.key === 'Escape' && isListOpen) {
      event.stopPropagation();
      setIsListOpen(false);
    }
  }

  function onBlur(event: FocusEvent) {
    const { currentTarget, relatedTarget } = event;
    // Closing the list may change the dialog's height, and move its close button from under the pointer.
    if (relatedTarget?.matches('[data-slot=dialog-close]:hover')) return;
    if (isFieldLeft(event) && !currentTarget.contains(relatedTarget)) setIsListOpen(false);
  }

  return (
    <CommandPrimitive
      label={t('wealth.manual.what_label')}
      shouldFilter={false}
      value={reached?.slug ?? ''}
      onValueChange={setReachedSlug}
      className="relative outline-none"
      onKeyDown={onKeyDown}
      onBlur={onBlur}
    >
      <InputGroup>
        <InputGroupAddon>
          <Search aria-hidden />
        </InputGroupAddon>
        <CommandPrimitive.Input
          asChild
          value={search}
          onValueChange={(text) => {
            onSearch(text);
            setReachedSlug('');
            openList();
          }}
        >
          <InputGroupInput
            aria-expanded={isListOpen}
            aria-activedescendant={isListOpen && reached ? rowId(reached) : undefined}
            autoFocus={takesFocus}
            placeholder={t('wealth.manual.what_placeholder')}
            onFocus={openList}
            onClick={openList}
            onKeyDown={keepCaretKeys}
          />
        </CommandPrimitive.Input>
      </InputGroup>
      <div className={cx(isListOpen && [POPUP_CLASS, 'absolute inset-x-0 top-full mt-1.5'])}>
        {isListOpen && (
          // The caret stays in the input while a row is pressed.
          <CommandList
            className="p-1 [--command-list-room:calc(50vh-1rem)]"
            onMouseDown={(event) => event.preventDefault()}
          >
            <CommandEmpty className="px-2.5 py-1.5 text-left">
              {t('wealth.manual.no_type_match')}
            </CommandEmpty>
            {matches.map((type) => (
              <CommandItem key={type.slug} value={type.slug} onSelect={() => onChoose(type)} asChild>
                <div id={rowId(type)}>
                  <SuperclassIcon superclass={type.superclass} />
                  <span className="truncate">{type.label}</span>
                </div>
              </CommandItem>
            ))}
          </CommandList>
        )}
        {offersCustom && (
          <div className={cx('grid justify-items-start gap-2', isListOpen ? 'border-t p-3' : 'pt-2')}>
            <Button variant="secondary" size="sm" onClick={onCustom}>
              <Plus />
              {t('wealth.manual.custom_cta')}
            </Button>
            <AssistantHint />
          </div>
        )}
      </div>
    </CommandPrimitive>
  );
}
