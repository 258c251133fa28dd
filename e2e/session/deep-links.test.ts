import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { routeOf, signInAs, signOut, start } from '../harness/controls.ts';
import { launch } from '../harness/launch.ts';
import { setStage } from '../harness/launch-signed-in.ts';

const expectRoute = (page: Page, route: string) => expect.poll(() => routeOf(page)).toBe(route);
const expectCurrent = (page: Page, name: string) =>
  page.locator('a[aria-current="page"]', { hasText: name }).first().waitFor();

it('opens the screen of a link that started it, or that came before the sign-in', async () => {
  const stage = await setStage();
  onTestFinished(stage.close);
  const { service, dataFolder } = stage;
  const { page, act, close } = await launch({ service, dataFolder, args: ['orvelle://investments'] });
  onTestFinished(async () => void (await close()));
  await expectCurrent(page, 'Investments');

  await signOut(page, 'Nora Lindqvist');
  act('open-url', 'orvelle://holdings');
  await expectRoute(page, '/holdings');
  await signInAs(page, stage.service, 'nora');
  await expectCurrent(page, 'Holdings');
});

it('shows not-found for an unknown link, and comes to no harm by a hostile one', async () => {
  const { page, act } = await start('nora');
  await expectCurrent(page, 'Dashboard');
  const errors: Error[] = [];
  page.on('pageerror', (error) => errors.push(error));
  const document = page.url().split('#')[0];

  act('open-url', 'orvelle://nowhere/at/all');
  await page.getByRole('link', { name: 'Go to the dashboard' }).waitFor();

  const visits = () => page.evaluate(() => history.length);
  const before = await visits();
  act('open-url', `orvelle://holdings?filter=${'x'.repeat(5000)}`);
  act('open-url', 'orvelle:\\\\elsewhere.example');
  act('open-url', 'orvelle://investments');
  await expectCurrent(page, 'Investments');
  expect(await visits()).toBe(before + 1);

  for (const link of [
    'orvelle:////elsewhere.example/holdings',
    'orvelle:javascript:alert(1)',
    'orvelle://holdings/%E0%A4%A',
    'orvelle://holdings/..%2F..%2Fauth%2Fsign-out',
    'orvelle://holdings?filter=%3Cimg%20src%3Dx%20onerror%3Dalert(1)%3E&__proto__=1&new=%',
  ]) {
    act('open-url', link);
    await expect.poll(() => routeOf(page)).not.toBe('/investments');
    act('open-url', 'orvelle://investments');
    await expectRoute(page, '/investments');
    await expectCurrent(page, 'Investments');
  }
  expect(page.url()).toBe(`${document}#/investments`);
  expect(errors).toEqual([]);
});
