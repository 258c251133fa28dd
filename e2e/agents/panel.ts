import type { Page } from 'playwright-core';

export const panel = (page: Page) => page.getByRole('complementary');
export const panelButton = (page: Page, name: string | RegExp) =>
  panel(page).getByRole('button', { name, exact: true });

export async function openPanel(page: Page, tab: 'Chat' | 'Terminal') {
  await page.getByRole('button', { name: 'Open panel' }).click();
  await panelButton(page, tab).click();
}

/** Makes a CLI the default model on this device, and shows the chat beside the dashboard. */
export async function chatWith(page: Page, cli: string) {
  await openPanel(page, 'Chat');
  await page.evaluate((id) => localStorage.setItem('chat_model_default', `${id}@local`), cli);
  await page.reload();
}

export const screenOf = (page: Page) => page.locator('.xterm-rows');

/** A terminal takes the keyboard once it has caught up with its session. */
export const untilTerminalListens = (page: Page) =>
  page.locator('.xterm-helper-textarea:focus').waitFor({ state: 'attached' });

export async function launchTerminal(page: Page) {
  await panelButton(page, 'Claude Code').click();
  await screenOf(page).getByText('Fake CLI is ready').waitFor();
  await untilTerminalListens(page);
}

export async function typeLine(page: Page, line: string) {
  await page.keyboard.type(line);
  await page.keyboard.press('Enter');
}

/** Hands a text to the focused element, as a paste does. */
export const pasteText = (page: Page, text: string) =>
  page.locator(':focus').evaluate((element, text) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', text);
    element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  }, text);

/** Drops a text into the terminal's hidden field, which a right click brings under the mouse. */
export async function dropText(page: Page, text: string) {
  const { x, y } = (await screenOf(page).boundingBox())!;
  const point = { x: x + 60, y: y + 60 };
  await page.mouse.click(point.x, point.y, { button: 'right' });
  const browser = await page.context().newCDPSession(page);
  const data = { items: [{ mimeType: 'text/plain', data: text }], dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await browser.send('Input.dispatchDragEvent', { type, ...point, data });
  }
}
