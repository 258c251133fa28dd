import { beginSignIn, connectWithBearer, decideOnPage } from '@orvelle/service-standin/mcp/test-assistant.ts';
import { expect, it } from 'vitest';
import { showsNetWorthOf } from '../dashboard/dashboard-page.ts';
import { button, chooseTab, menuItem, start } from '../harness/controls.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';

it('lets an assistant record, by the sign-in and by a key, and the open dashboard follows', async () => {
  const app = await start('nora', { liveTiming: { gatherMs: 10 } });
  const { page, goTo, client } = app;
  goTo('/settings/mcp');
  const url = await page
    .getByText(/^http:.*\/api\/mcp$/)
    .first()
    .innerText();
  await lookAtBothSizes(page, 'billing/connect');

  goTo('/settings/developers');
  await button(page, 'Create Key').click();
  const form = page.getByRole('dialog', { name: 'Create API Key' });
  await form.getByLabel('Key Name').and(page.locator(':focus')).fill('Bookkeeping agent');
  await form.getByText('Allow MCP access').click();
  await lookAtBothSizes(page, 'billing/create-key');
  await form.getByRole('button', { name: 'Create Key' }).click();
  const reveal = page.getByRole('dialog', { name: 'API Key Created' });
  const key = await reveal.getByText(/^orv_/).innerText();
  // The second half of a slow double click. It falls beside the dialog that has taken the form's place.
  await page.mouse.move(400, 780);
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await lookAtBothSizes(page, 'billing/new-key');
  await reveal.getByRole('button', { name: 'Done' }).click();
  await expect.poll(() => page.content()).not.toContain(key);

  goTo('/dashboard');
  await showsNetWorthOf(page, client);
  const { pageUrl, finish } = await beginSignIn(url);
  const assistants = [
    await finish(await decideOnPage(pageUrl, 'approved')),
    await connectWithBearer(url, key),
  ];
  for (const [index, assistant] of assistants.entries()) {
    const change = {
      workspace: 'Lindqvist household',
      holding: 'Family car',
      action: 'valuation',
      amount: 1_000 + index,
    };
    const result = await assistant.callTool({
      name: 'wealth_record',
      arguments: { ...change, idempotency_key: crypto.randomUUID() },
    });
    expect(result.isError).toBe(false);
    await showsNetWorthOf(page, client);
  }

  await client.post('/api-keys', {
    name: 'A script with a rather long name for its column',
    ai: true,
    mcp: true,
  });
  goTo('/settings/developers');
  await page
    .getByRole('row', { name: /Bookkeeping/ })
    .getByRole('button')
    .click();
  await menuItem(page, 'Revoke').click();
  await lookAt(page, 'billing/revoke-key');
  await button(page, 'Revoke Key').click();
  await page.getByRole('cell', { name: 'Revoked' }).waitFor();
  await lookAtBothSizes(page, 'billing/keys');
  await expect(assistants[1]!.listTools()).rejects.toMatchObject({ code: 401 });
});

it('hands the system its own install link, and no other of that scheme', async () => {
  const { page, goTo, records, service } = await start('nora');
  const opened = () => records.filter(({ what }) => what === 'open').map(({ detail }) => String(detail));
  goTo('/settings/mcp');
  await chooseTab(page, 'Cursor');
  const link = page.getByRole('link', { name: 'Add to Cursor' });
  const address = (await link.getAttribute('href'))!;
  expect(atob(new URL(address).searchParams.get('config')!)).toBe(`{"url":"${service.origin}/api/mcp"}`);

  await page.evaluate((url) => void window.open(`${url}&config=e30`), address);
  await link.click();
  await expect.poll(opened).toEqual([address]);
  await page.getByRole('link', { name: 'Open in ChatGPT' }).click();
  await expect.poll(opened).toEqual([address, expect.stringMatching(/^https:/)]);
  await lookAt(page, 'billing/connect-cursor');
});
