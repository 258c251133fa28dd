import { afterAll, expect, it } from 'vitest';
import { HOUSEHOLD_ID, people } from './people.ts';
import { startService } from './service.ts';
import { signIn } from './test-client.ts';

const service = await startService();
afterAll(service.close);

it('refuses a screen that shows another workspace than the session’s', async () => {
  const nora = await signIn(service);
  const shown = { 'x-workspace-id': HOUSEHOLD_ID };
  expect((await nora.get('/nothing', shown)).status).toBe(404);
  await nora.switchTo(people.nora.personalWorkspaceId);
  expect(await nora.get('/nothing', shown)).toMatchObject({
    status: 409,
    body: { code: 'WORKSPACE_CHANGED' },
  });
});
