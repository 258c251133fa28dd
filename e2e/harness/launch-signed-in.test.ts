import { expect, it } from 'vitest';
import { NOW } from '../dashboard/dashboard-page.ts';
import { start } from './controls.ts';

it('gives the page the clock of its service, from its first script on and wherever a test moves it', async () => {
  const { page, control, service } = await start('nora', { now: NOW });
  const hour = () => page.evaluate(() => new Date().toISOString().slice(0, 13));
  expect(await hour()).toBe('2026-12-26T10');

  await control.order('clock', { now: '2028-02-29T23:10:00Z' });
  expect(await hour()).toBe('2028-02-29T23');
  await page.addInitScript(() => Object.assign(window, { firstHour: new Date().toISOString().slice(0, 13) }));
  await page.reload();
  expect(await page.evaluate('firstHour')).toBe('2028-02-29T23');

  // The same clock also runs on alike: a minute in the page is a minute at the service.
  const askedAt = service.clock.now().getTime();
  const inPage = await page.evaluate(() => Date.now());
  expect(inPage).toBeGreaterThan(askedAt - 5_000);
  expect(inPage).toBeLessThan(service.clock.now().getTime() + 5_000);
});
