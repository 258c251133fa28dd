import type { Page } from 'playwright-core';
import { expect } from 'vitest';

/** What somebody who is no operator finds in the sidebar. */
export const ENTRIES = ['Dashboard', 'Investments', 'Spending', 'Holdings', 'Social', 'Settings'];

export const sidebarOf = (page: Page) => page.getByRole('navigation', { name: 'Main navigation' });

export const litEntries = (page: Page) => sidebarOf(page).locator('a[aria-current=page]').allTextContents();

export const routeOf = (page: Page) => page.evaluate(() => location.hash.slice(1));

/** Asks again until the expectation holds, for as long as a busy machine may need. */
export const soon = <Value>(read: () => Value) => expect.poll(read, { timeout: 20_000 });
