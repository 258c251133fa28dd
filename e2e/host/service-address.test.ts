import { afterEach, expect, it } from 'vitest';
import { type Launched, launch } from '../harness/launch.ts';

let application: Launched;
afterEach(() => application.close());

it('tells the page which service the host calls', async () => {
  const apiUrl = 'http://127.0.0.1:9/api';
  application = await launch({ apiUrl });
  await application.page.waitForFunction('window.api');
  expect(await application.page.evaluate('window.api.backend.apiUrl')).toBe(apiUrl);
});
