import { Menu } from 'electron';

const MENUS = ['fileMenu', 'editMenu', 'viewMenu', 'windowMenu'] as const;

/** Roles only, so that the system supplies the labels and the items that its users expect. */
export function installAppMenu() {
  const roles = process.platform === 'darwin' ? (['appMenu', ...MENUS] as const) : MENUS;
  Menu.setApplicationMenu(Menu.buildFromTemplate(roles.map((role) => ({ role }))));
}
