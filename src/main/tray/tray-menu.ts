import { routes } from '@orvelle/config/routes.ts';
import { wealth } from '@orvelle/i18n/translations/en/shared.json' with { type: 'json' };
import type { MenuItemConstructorOptions } from 'electron';
import { mainConfig } from '../main-config.ts';

const TRAY_STARTER_QUERY = 'starter';

export type TrayLabels = Record<'open' | 'add' | 'quitOnClose' | 'quit', string>;

export interface TrayActions {
  open(): void;
  add(): void;
  setQuitOnClose(next: boolean): void;
  quit(): void;
}

/** The chat, with the starter for adding what one owns as unsent text. */
export const trayChatRoute = () => `${routes.chat}?${TRAY_STARTER_QUERY}=own`;

/** Always English: the chosen language is stored in the page, where the host doesn't read. */
export function trayLabels(): TrayLabels {
  const { open, add, quit_on_close: quitOnClose, quit } = wealth.tray;
  return { open: open.replace('{product}', mainConfig.productName), add, quitOnClose, quit };
}

export function trayMenuTemplate(
  labels: TrayLabels,
  actions: TrayActions,
  quitOnClose: boolean,
): MenuItemConstructorOptions[] {
  return [
    { id: 'open', label: labels.open, click: actions.open },
    { id: 'add', label: labels.add, click: actions.add },
    {
      id: 'quitOnClose',
      label: labels.quitOnClose,
      type: 'checkbox',
      checked: quitOnClose,
      click: (item?: { checked: boolean }) => actions.setQuitOnClose(item?.checked ?? !quitOnClose),
    },
    { id: 'quit', label: labels.quit, click: actions.quit },
  ];
}
