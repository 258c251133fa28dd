import { afterEach, beforeEach, expect, it } from 'vitest';
import { HOUSEHOLD_ID, type PersonId, people } from '../people.ts';
import { type Service, startService } from '../service.ts';
import { controlOf, signIn } from '../test-client.ts';
import { accepted } from '../wealth/test-books.ts';
import { keyed, mintSession, refusal, type TestSession } from './test-tools.ts';

let service: Service;
beforeEach(async () => {
  service = await startService({ control: true });
});
afterEach(() => service.close());

async function as(person: PersonId) {
  const client = await signIn(service, person);
  return { client, ...(await mintSession(client, { approvalCard: true })) };
}

const approved = async (session: TestSession, name: string, args: object) =>
  (await accepted(session.approve(await session.held(name, args), true))).result.result;

it('invites, accepts without leaving the open workspace, changes the role and removes', async () => {
  const [nora, emil] = await Promise.all([as('nora'), as('emil')]);
  const { invitationId } = await approved(nora, 'wealth_workspace_invite', {
    email: people.emil.email.toUpperCase(),
    role: 'admin',
  });
  expect(await controlOf(service).state()).toMatchObject({
    outbox: [{ to: people.emil.email, kind: 'invitation' }],
  });
  expect(await accepted(nora.client.get('/auth/organization/list-invitations'))).toMatchObject([
    { id: invitationId, status: 'pending' },
  ]);
  expect(await emil.call('list_received_invitations')).toMatchObject({
    invitations: [{ invitationId, organizationName: 'Lindqvist household', role: 'admin' }],
  });

  await approved(emil, 'accept_organization_invitation', { invitationId });
  expect(await accepted(emil.client.get('/wealth/settings'))).toMatchObject({
    org: { organizationId: people.emil.personalWorkspaceId },
  });
  expect(await nora.call('list_organization_members')).toMatchObject({ total: 4, invitations: [] });

  const inHousehold = { workspace: HOUSEHOLD_ID };
  const waiting = await emil.holdForWidget(
    'wealth_record',
    keyed({ ...inHousehold, holding_id: 'car', action: 'valuation', amount: 1 }),
  );
  await nora.call('wealth_workspace_role', { member: people.emil.email, role: 'member' });
  expect((await emil.decide(waiting, true)).status).toBe(409);
  expect(await emil.call('wealth_get', { ...inHousehold, holding_id: 'car' })).toMatchObject({
    value: { native: '21500' },
  });

  await nora.call('wealth_workspace_remove_member', { member: 'emil' });
  expect(await emil.call('wealth_portfolio', inHousehold)).toMatchObject(refusal('not_found'));
});

it('closes an invitation of the settings screen for those whose it is, and for nobody else', async () => {
  const [nora, jonas, maja, emil] = await Promise.all([as('nora'), as('jonas'), as('maja'), as('emil')]);
  const invite = async () => ({
    invitationId: (
      await accepted(
        nora.client.post<{ id: string }>('/auth/organization/invite-member', {
          email: people.emil.email,
          role: 'member',
        }),
      )
    ).id,
  });
  const first = await invite();
  expect(await nora.call('wealth_workspace_invite', { email: people.emil.email })).toEqual(
    refusal('conflict', 'already invited'),
  );
  expect(await maja.call('list_organization_members')).not.toHaveProperty('invitations');
  expect(await maja.call('cancel_organization_invitation', first)).toEqual(refusal('forbidden'));
  expect(await maja.call('accept_organization_invitation', first)).toEqual(refusal('not_found'));
  expect(await emil.call('cancel_organization_invitation', first)).toEqual(refusal('not_found'));

  const accepting = await emil.held('accept_organization_invitation', first);
  await approved(jonas, 'cancel_organization_invitation', first);
  expect((await emil.approve(accepting, true)).status).toBe(409);

  await approved(emil, 'decline_organization_invitation', await invite());
  expect(await nora.call('list_organization_members')).toMatchObject({ total: 3, invitations: [] });
});

it('leaves a workspace’s people to its owner, who stays', async () => {
  const [nora, jonas] = await Promise.all([as('nora'), as('jonas')]);
  expect([
    await jonas.call('wealth_workspace_invite', { email: 'new@mail.example' }),
    await jonas.call('wealth_workspace_role', { member: 'maja', role: 'admin' }),
    await jonas.call('wealth_workspace_remove_member', { member: 'maja' }),
    await nora.call('wealth_workspace_role', { member: 'nora', role: 'member' }),
    await nora.call('wealth_workspace_remove_member', { member: 'nora' }),
  ]).toEqual(Array(5).fill(refusal('forbidden', 'owner')));
  expect(await nora.call('wealth_workspace_role', { member: 'jonas', role: 'owner' })).toMatch(
    /^Invalid input: /,
  );

  await nora.call('wealth_workspace_remove_member', { member: 'jonas' });
  expect(await jonas.call('wealth_upsert', keyed({ type: 'car', value: 1 }))).toMatchObject(
    refusal('not_found', 'not a member'),
  );
  expect(await jonas.call('wealth_workspaces')).toMatchObject({ workspaces: [{ isPersonal: true }] });
});
