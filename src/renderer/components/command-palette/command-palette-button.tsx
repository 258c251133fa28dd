import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useCommandPalette } from '@orvelle/ui/components/app/command-palette-context.tsx';
import { Kbd } from '@orvelle/ui/components/ui/kbd.tsx';
import { SidebarMenuButton } from '@orvelle/ui/components/ui/sidebar-menu.tsx';
import { Search } from 'lucide-react';
import { isMacOs } from '../../lib/platform.ts';

const MODIFIER_HINT = isMacOs() ? '⌘K' : 'Ctrl K';

export function CommandPaletteButton() {
  const t = useTranslations('palette');
  const { setOpen } = useCommandPalette();
  return (
    <SidebarMenuButton tooltip={t('search')} onClick={() => setOpen(true)}>
      <Search />
      {/* The visible word is part of the name, so that voice control finds the button by it. */}
      <span>
        {t('search')}
        <span className="sr-only">: {t('open')}</span>
      </span>
      <Kbd aria-hidden className="ml-auto max-md:hidden rail:hidden">
        {MODIFIER_HINT}
      </Kbd>
    </SidebarMenuButton>
  );
}
