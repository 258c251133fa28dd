import type { KeyIn, MessageGroup } from '@orvelle/i18n/lib/message-key.ts';
import { type ComponentType, createContext, useCallback, useMemo } from 'react';
import { useProvided } from '../hooks/use-provided.ts';
import { groupText, type Translate, type Translator, tDynamic } from './t-dynamic.ts';

export const TranslatorContext = createContext<Translator | null>(null);

/** Makes a shared screen of a component: it takes a `translator` and provides it to itself and all its parts. */
export function withTranslator<Props extends object>(Screen: ComponentType<Props>) {
  return function TranslatedScreen(props: Props & { translator: Translator }) {
    return (
      <TranslatorContext value={props.translator}>
        <Screen {...props} />
      </TranslatorContext>
    );
  };
}

/** For what takes the translator whole, such as a table or a factory of its columns. */
export const useTranslator = () =>
  useProvided(TranslatorContext, 'Texts need a translator: make the screen with withTranslator');

/** Takes full keys, or those below `group`. It keeps its identity while the translator does. */
export function useTranslations(): Translate;
export function useTranslations<Group extends MessageGroup>(group: Group): Translate<KeyIn<Group>>;
export function useTranslations(group?: MessageGroup): Translate<never> {
  const { t } = useTranslator();
  return useMemo(() => (group ? groupText({ t }, group) : t), [t, group]);
}

/** For a key that is known only at run time: one from the configuration, a form's rule or the service. */
export function useTDynamic(): Translate<string> {
  const { t } = useTranslator();
  return useCallback((key, values) => tDynamic({ t }, key, values), [t]);
}
