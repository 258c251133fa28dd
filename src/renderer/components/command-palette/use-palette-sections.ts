import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { paletteSections } from '@orvelle/app-core/palette/palette-commands.ts';
import { usePaletteModel } from '@orvelle/app-core/palette/use-palette-model.ts';
import { useHostSeam, useNavigationSeam } from '@orvelle/app-core/seams/seams.tsx';
import { useTheme } from '@orvelle/app-core/theme/theme-context.ts';
import {
  paletteSettingsNavItems,
  settingsNavGate,
  visibleSettingsNavGroups,
} from '@orvelle/config/settings-nav.ts';
import { isDesktopSettingsFeatureEnabled } from '@orvelle/config/settings-tabs.ts';
import { isSidebarFeatureEnabled } from '@orvelle/config/sidebar-flags.ts';
import { useDynamicCommands } from '@orvelle/ui/components/app/command-palette-context.tsx';
import { Building2, CircleUser, CreditCard, Folder, KeyRound, SunMoon } from 'lucide-react';
import { useMemo } from 'react';
import { sidebarConfig } from '../sidebar/sidebar-config.ts';

const PALETTE_SETTINGS_ICONS = {
  profile: CircleUser,
  billing: CreditCard,
  security: KeyRound,
  organization: Building2,
  project: Folder,
};

/** What the palette offers this viewer, without the sections that are empty. */
export function usePaletteSections() {
  const t = useTranslations();
  const host = useHostSeam();
  const userRole = host.useRole() ?? undefined;
  const orgRole = host.useOrgRole() ?? 'member';
  const { canNavigate } = useNavigationSeam();

  const settingsDestinations = useMemo(() => {
    const gate = settingsNavGate({ canNavigate, isFeatureEnabled: isDesktopSettingsFeatureEnabled, orgRole });
    return paletteSettingsNavItems(visibleSettingsNavGroups('desktop', gate), PALETTE_SETTINGS_ICONS);
  }, [canNavigate, orgRole]);

  const staticCommands = usePaletteModel({
    sidebar: sidebarConfig,
    extraNav: settingsDestinations,
    gates: { requires: isSidebarFeatureEnabled, userRole, roleGating: true },
    resolveTitle: t,
    themeToggle: { label: t('palette.toggle_theme'), icon: SunMoon, run: useTheme().cycleTheme },
  });
  const dynamicCommands = useDynamicCommands();

  return useMemo(
    () =>
      paletteSections([...staticCommands, ...dynamicCommands]).filter(({ commands }) => commands.length > 0),
    [staticCommands, dynamicCommands],
  );
}
