import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { PaletteCommand } from '@orvelle/app-core/palette/palette-commands.ts';
import { useCommandPalette } from '@orvelle/ui/components/app/command-palette-context.tsx';
import {
  CommandDialog,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from '@orvelle/ui/components/ui/command.tsx';
import { useState } from 'react';
import { usePaletteSections } from './use-palette-sections.ts';

export function PaletteDialog() {
  const t = useTranslations();
  const { open, setOpen } = useCommandPalette();
  const sections = usePaletteSections();

  function choose(command: PaletteCommand) {
    setOpen(false);
    command.run();
  }

  return (
    <CommandDialog
      open={open}
      onOpenChange={setOpen}
      title={t('palette.title')}
      description={t('palette.placeholder')}
    >
      <SearchField isOpen={open} placeholder={t('palette.placeholder')} />
      <CommandList>
        <CommandEmpty>{t('palette.nothing_found')}</CommandEmpty>
        {sections.map(({ group, headingKey, commands }) => (
          <CommandGroup key={group} heading={t(headingKey)}>
            {commands.map((command) => (
              <CommandItem key={command.id} value={command.value} onSelect={() => choose(command)}>
                {command.icon && <command.icon />}
                <span className="truncate">{command.label}</span>
                {command.description && (
                  <span className="ml-auto text-xs text-muted-foreground">{command.description}</span>
                )}
              </CommandItem>
            ))}
          </CommandGroup>
        ))}
      </CommandList>
    </CommandDialog>
  );
}

/** Emptied as the palette opens, not as it closes: the list would jump while it fades. */
function SearchField({ isOpen, placeholder }: { isOpen: boolean; placeholder: string }) {
  const [search, setSearch] = useState('');
  const [wasOpen, setWasOpen] = useState(isOpen);
  if (isOpen !== wasOpen) {
    setWasOpen(isOpen);
    if (isOpen) setSearch('');
  }
  return <CommandInput placeholder={placeholder} value={search} onValueChange={setSearch} />;
}
