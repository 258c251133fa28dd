import { expect, it } from 'vitest';
import { createLocalDriveClient } from './local-drive-client.ts';

/** A status with its body, or null for a connection that fails. */
type Answer = [number, string] | null;

function clientOver(answers: Answer[]) {
  const bearers: unknown[] = [];
  const client = createLocalDriveClient(
    async () => ({ token: `token${bearers.length}` }),
    async ({ headers }) => {
      const answer = answers[bearers.push(headers?.Authorization) - 1];
      if (!answer) throw new Error('connection refused');
      return new Response(answer[1], { status: answer[0] });
    },
  );
  return { client, bearers };
}

it.each<{ answers: Answer[]; outcome: string }>([
  { answers: [[200, '']], outcome: 'taken' },
  {
    answers: [
      [404, ''],
      [200, ''],
    ],
    outcome: 'taken',
  },
  { answers: [null, [404, '']], outcome: 'The local runner drive server is unavailable' },
  { answers: [[404, '{"error":"no such route"}']], outcome: 'no such route' },
  { answers: [[500, 'oops']], outcome: 'local drive request failed with status 500' },
])('after $answers a list ends as $outcome', async ({ answers, outcome }) => {
  const { client, bearers } = clientOver(answers);
  expect(
    await client.putWorkspaces([]).then(
      () => 'taken',
      ({ message }) => message,
    ),
  ).toBe(outcome);
  expect(bearers).toEqual(answers.map((_, attempt) => `Bearer token${attempt}`));
});

it('calls the configuration unreadable only when the runtime says so, and refuses a malformed answer', async () => {
  const health = {
    ok: true,
    version: '1',
    productId: 'agent',
    productName: 'Orvelle',
    configUnreadable: 'yes',
  };
  const { client } = clientOver([
    [200, JSON.stringify(health)],
    [200, '{"ok":true}'],
  ]);
  expect(await client.health()).toMatchObject({ lifecycle: 'app-scoped', configUnreadable: false });
  await expect(client.health()).rejects.toThrow('malformed');
});
