import type { ChatScreenController } from '@orvelle/app-core/chat/controller/controller-types.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useNavigationSeam } from '@orvelle/app-core/seams/seams.tsx';
import { routes } from '@orvelle/config/routes.ts';
import { useEffect, useState } from 'react';
import { ModelPicker, type PickerWords, rosterProps } from '../../components/ai/picker/model-picker.tsx';

/** The page and the side panel share one `pickerOpen`. Only the one whose chip was pressed shows the dialog. */
export function useChatPicker(chat: ChatScreenController, words: PickerWords) {
  const t = useTranslations('screens.chat');
  const navigation = useNavigationSeam();
  const [isAskedHere, setAskedHere] = useState(false);
  const { pickerOpen, setPickerOpen } = chat;

  useEffect(() => {
    if (!pickerOpen) setAskedHere(false);
  }, [pickerOpen]);

  function goToModels() {
    setPickerOpen(false);
    navigation.push(routes.settingsModels);
  }

  return {
    goToModels,
    open() {
      if (chat.switchingLane) return;
      setAskedHere(true);
      setPickerOpen(true);
    },
    dialog: (
      <ModelPicker
        {...words}
        {...rosterProps(chat.options, chat.currentSelection, chat.reasoningEffort)}
        open={pickerOpen && isAskedHere}
        onOpenChange={setPickerOpen}
        onSet={chat.handleSetModel}
        onConnectProvider={goToModels}
        favoritesNamespace={chat.favoritesNamespace}
        favoriteAddLabel={t('favorite_add')}
        favoriteRemoveLabel={t('favorite_remove')}
        title={t('picker_title')}
        subtitle={t('picker_subtitle')}
        emptyHint={t('picker_empty')}
        cta={t('picker_cta')}
      />
    ),
  };
}
