import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useTheme } from '@orvelle/app-core/theme/theme-context.ts';
import { ThemeSwitcher, type ThemeSwitcherProps } from '@orvelle/ui/components/app/theme-switcher.tsx';
import type { ButtonProps } from '@orvelle/ui/components/ui/button.tsx';

export function AppThemeSwitcher(props: ButtonProps & Pick<ThemeSwitcherProps, 'showLabel'>) {
  const t = useTranslations('app');
  const { theme, cycleTheme } = useTheme();
  return (
    <ThemeSwitcher
      {...props}
      theme={theme}
      cycleTheme={cycleTheme}
      themeLabels={{ light: t('theme_light'), dark: t('theme_dark'), system: t('theme_system') }}
      toggleLabel={t('toggle_theme')}
    />
  );
}
