import { startService } from '@orvelle/service-standin/service.ts';
import { afterEach, expect, it } from 'vitest';
import { type Launched, launch } from './launch.ts';

let application: Launched;
afterEach(() => application.close());

it('shows what the service keeps, and says so when it can’t be reached', async () => {
  const service = await startService();
  const { port } = new URL(service.origin);
  application = await launch({ apiUrl: `${service.origin}/api` });
  const { page } = application;
  await page.getByText('€934,530.87').waitFor();

  await service.close();
  await page.reload();
  await page.getByRole('alert').waitFor();
  expect(await page.getByText('€934,530.87').count()).toBe(0);

  const again = await startService({ port: Number(port) });
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.getByText('€934,530.87').waitFor();
  await again.close();
});
