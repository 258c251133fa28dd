import type { PersonId } from '@orvelle/service-standin/people.ts';
import type { Service } from '@orvelle/service-standin/service.ts';
import { approveDevice } from '@orvelle/service-standin/test-client.ts';
import type { Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { launchSignedIn } from './launch-signed-in.ts';

export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

export const card = (page: Page, name: string) => page.getByRole('region', { name });
export const menuItem = (page: Page, name: string | RegExp) => page.getByRole('menuitem', { name });
export const chooseTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();

/** Presses a segment of one of the switches above the charts. */
export const chooseSegment = (page: Page, name: string) =>
  page.getByRole('toolbar').getByRole('button', { name, exact: true }).click();

export const routeOf = (page: Page) => page.evaluate(() => location.hash.slice(1));

/**
 * The toasts on screen. They are found by an attribute, since a dialog hides the rest of the
 * page from assistive technology.
 */
export const toasts = (page: Page, text?: string | RegExp) =>
  page.locator('[data-sonner-toast]', { hasText: text });

/** Starts the application for one test, and closes it when the test ends. */
export async function start(...args: Parameters<typeof launchSignedIn>) {
  const application = await launchSignedIn(...args);
  onTestFinished(application.close);
  return application;
}

export async function askForCode(page: Page) {
  await page.getByTestId('login-signin').click();
  return page.getByTestId('login-user-code').innerText();
}

export async function signInAs(page: Page, service: Service, person: PersonId) {
  await approveDevice(service, await askForCode(page), person);
}

export async function signOut(page: Page, name: string) {
  await button(page, name).click();
  await menuItem(page, 'Sign out').click();
  await page.getByTestId('login-signin').waitFor();
}

/**
 * Presses "Try again" once `mend` has made the service sound. The page also reads again by itself every ten
 * seconds. If that comes first, the button is gone, and the key falls on the title that has its focus.
 */
export async function tryAgain(page: Page, mend: () => Promise<unknown>) {
  await button(page, 'Try again').focus();
  await mend();
  await page.keyboard.press('Enter');
}

/** From here on, events happen at the given time of the page, however slow the machine is. */
export const setEventTime = (page: Page, ms: number) =>
  page.evaluate((ms) => {
    Object.defineProperty(Event.prototype, 'timeStamp', { get: () => ms, configurable: true });
    performance.now = () => ms;
  }, ms);
