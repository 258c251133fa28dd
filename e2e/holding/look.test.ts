import type { HoldingCreateAnswer } from '@orvelle/wealth/wire/holding-writes.ts';
import { expect, it, onTestFinished } from 'vitest';
import { lookAt, lookAtBothSizes, takePicture } from '../harness/look.ts';
import { type HoldingPage, launchHoldingPage, shows } from './holding-page.ts';

const LONG_NAME = 'Donaudampfschifffahrtsgesellschaft'.repeat(4).slice(0, 120);

/** Elements that stick out of the page's column, or out of their card. */
const overflowing = ({ page }: HoldingPage) =>
  page.locator('[data-slot=page-content]').evaluate((content) =>
    [...content.querySelectorAll('h1, p, dt, dd, a, button, [data-slot=card]')]
      .filter((element) => {
        const frame = (element.parentElement?.closest('[data-slot=card]') ?? content).getBoundingClientRect();
        const { left, right } = element.getBoundingClientRect();
        return left < frame.left || right > frame.right || element.scrollWidth > frame.width;
      })
      .map(({ textContent }) => textContent?.slice(0, 40)),
  );

it('draws an ordinary holding, and keeps the longest names and amounts in their places', async () => {
  const app = await launchHoldingPage('nora');
  onTestFinished(async () => void (await app.close()));
  const curve = app.card('Value over time').locator('.recharts-area');
  await app.open('pension');
  await app.card('Value over time').getByRole('button', { name: '1Y' }).click();
  await shows(app.hero, 'this year');
  await curve.waitFor();
  await lookAtBothSizes(app.page, 'holding/page');

  const { holdingId } = await app.elsewhere<HoldingCreateAnswer>('post', '/holdings', {
    type: 'uk-workplace-pension',
    name: LONG_NAME,
    value: '987654321098765.43',
    currency: 'SEK',
  });
  for (const change of [
    { account: LONG_NAME },
    { costBasis: '123456789012345' },
    { attributes: { provider: LONG_NAME } },
  ]) {
    await app.elsewhere('patch', `/holdings/${holdingId}`, change);
  }
  await app.elsewhere('patch', '/holdings/mortgage', { securedBy: holdingId });
  await app.open(String(holdingId));
  await shows(app.hero, '987,654,321,098,765.43');

  // At a zoom of 200 %, the smallest window is 400 pixels wide.
  for (const [name, width, fontSize] of [
    ['extremes', 1280, '100%'],
    ['extremes-small', 800, '100%'],
    ['extremes-small-zoomed', 400, '100%'],
    ['extremes-large-text', 1280, '200%'],
  ] as const) {
    await app.page.setViewportSize({ width, height: fontSize === '100%' ? 1500 : 4000 });
    await app.page.addStyleTag({ content: `html { font-size: ${fontSize} }` });
    await takePicture(app.page, `holding/${name}`);
    expect(await overflowing(app), name).toEqual([]);
  }
});

it('shows a viewer the holding and nothing that writes, whatever the link asks for', async () => {
  const app = await launchHoldingPage('maja');
  onTestFinished(async () => void (await app.close()));
  await app.open('cabin', '?record=1');
  await shows(app.page.getByRole('note'), 'You can view this workspace.');
  await lookAt(app.page, 'holding/viewer');

  expect(await app.dialog.count()).toBe(0);
  const controls = app.page
    .locator('[data-slot=page-content]')
    .getByRole('button')
    .and(app.page.locator(':not([role=toolbar] *)')); // a chart's ranges write nothing
  expect(await controls.evaluateAll((all) => all.map(({ ariaLabel }) => ariaLabel))).toEqual([
    "About This workspace's share",
  ]);
});
