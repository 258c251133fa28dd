import { type AppConfig, config } from '@orvelle/config/app-config.ts';
import type { ThemePreference } from '@orvelle/config/config-types.ts';

export type ResolvedTheme = Exclude<ThemePreference, 'system'>;

type ThemeChoices = Pick<AppConfig['theme'], 'default' | 'options'>;
type ThemeOptions = readonly [ThemePreference, ...ThemePreference[]];

export const THEME_STORAGE_KEY = 'theme';

function themeOptions(choices: ThemeChoices = config.theme): ThemeOptions {
  const [first = choices.default, ...rest] = choices.options;
  return [first, ...rest];
}

const fallbackTheme = (options: ThemeOptions, choices: ThemeChoices = config.theme) =>
  options.includes(choices.default) ? choices.default : options[0];

/** Makes a configured preference of a stored or otherwise untrusted value. */
export function parseTheme(value: unknown, choices: ThemeChoices = config.theme): ThemePreference {
  const options = themeOptions(choices);
  return options.find((option) => option === value) ?? fallbackTheme(options, choices);
}

export function resolveTheme(theme: ThemePreference, systemPrefersDark: boolean): ResolvedTheme {
  if (theme !== 'system') return theme;
  return systemPrefersDark ? 'dark' : 'light';
}

export function nextTheme(theme: unknown, choices: ThemeChoices = config.theme): ThemePreference {
  const options = themeOptions(choices);
  const known: readonly unknown[] = options;
  return options[known.indexOf(theme) + 1] ?? options[0];
}
