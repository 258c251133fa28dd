import type { Page } from 'playwright-core';

/** Tells the page of a small movement whenever something else comes under the pointer, as a person's hand makes. */
export async function keepPointerMoving(page: Page) {
  await page.addInitScript(moveOnChange);
  await page.evaluate(moveOnChange);
}

function moveOnChange() {
  const move = (clientX: number, clientY: number) =>
    window.dispatchEvent(new PointerEvent('pointermove', { clientX, clientY }));
  window.addEventListener(
    'pointerover',
    ({ clientX, clientY }) =>
      setTimeout(() => {
        move(clientX + 20, clientY);
        move(clientX, clientY);
      }),
    true,
  );
}
