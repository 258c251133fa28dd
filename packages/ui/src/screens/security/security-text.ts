import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';

export const securityText =
  (translator: Translator): Translator['t'] =>
  (key, values) =>
    translator.t(`screens.security.${key}`, values);
