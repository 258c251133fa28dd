import { signIn } from '@orvelle/service-standin/test-client.ts';
import { expect, it } from 'vitest';
import { card, start, toasts } from '../harness/controls.ts';
import { lookAt, lookAtBothSizes, takePicture } from '../harness/look.ts';
import { curve, hero, NOW, overhang, rowOf, showsNetWorthOf, write } from './dashboard-page.ts';

const LONG_NAME = 'The long lease on the old boathouse by the northern lock, '.repeat(3).slice(0, 120);

it('grows from an empty book through debt to figures and names that hardly fit', async () => {
  const { page, service, control, goTo } = await start('emil', { now: NOW, liveTiming: { gatherMs: 50 } });
  const elsewhere = await signIn(service, 'emil');
  const add = (type: string, name: string, value: string) =>
    write(elsewhere, '/wealth/holdings', { type, name, value });
  await page.getByText('Start with what you own').waitFor();
  goTo('/settings/wealth');
  await page.getByText('Accounts appear here once a statement names one.').waitFor();
  expect(await card(page, 'Recent activity').count()).toBe(0);
  goTo('/dashboard');
  await page.getByText('Start with what you own').waitFor();
  await lookAtBothSizes(page, 'dashboard/first-run');

  await expect.poll(async () => (await control.state()).openStreams).toBeGreaterThan(0);
  await add('car', 'Car', '12500');
  await toasts(page, 'Your dashboard is live.').waitFor();
  await showsNetWorthOf(page, elsewhere);
  await curve(page).waitFor({ state: 'attached' });
  expect(await card(page, 'Needs you').count()).toBe(0);
  await lookAt(page, 'dashboard/one-holding');

  await add('residential-mortgage', LONG_NAME, '40000');
  await showsNetWorthOf(page, elsewhere);
  expect(await hero(page).textContent()).toBe('-€27,500.00');
  await page.getByText('The line begins on the first day your net worth is above zero.').waitFor();
  await lookAt(page, 'dashboard/in-debt');

  await add('savings-account', LONG_NAME.replaceAll(' ', '_'), '987654321098765.43');
  await expect.poll(() => hero(page).textContent()).toBe('€987,654,321,071,265.43');
  await rowOf(card(page, 'Needs you'), 'The_long').waitFor();
  for (const [name, width, fontSize] of [
    ['long', 1280, '100%'],
    ['long-small', 800, '100%'],
    ['long-large-text', 1280, '200%'],
  ] as const) {
    await page.addStyleTag({ content: `html { font-size: ${fontSize} }` });
    await page.setViewportSize({ width, height: fontSize === '100%' ? 1700 : 3400 });
    await takePicture(page, `dashboard/${name}`);
    await expect.poll(() => overhang(page)).toBe(0);
  }

  const label = await page.locator('.recharts-yAxis-tick-labels text').first().boundingBox();
  expect(label!.height).toBeGreaterThan(24);
  expect(label!.x + label!.width).toBeLessThan((await curve(page).boundingBox())!.x);
});

it('draws a book of 5,000 holdings with as few rows as any other', async () => {
  const { page, client } = await start('vera', { now: NOW, largeBookSize: 5000 });
  await showsNetWorthOf(page, client);
  await curve(page).waitFor();
  await card(page, 'Recent activity').waitFor();
  await card(page, 'Needs you')
    .getByRole('button', { name: /^See all/ })
    .waitFor();
  expect(await page.getByRole('main').getByRole('listitem').count()).toBeLessThanOrEqual(6 + 3 + 5);
  await lookAt(page, 'dashboard/large-book');
});
