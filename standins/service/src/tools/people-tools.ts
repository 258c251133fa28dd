import { capitalized } from '@orvelle/utils/helpers/text.ts';
import { z } from 'zod';
import type { Role } from '../request-context.ts';
import type { Member } from '../workspaces/members.ts';
import { changingTool, readingTool } from './tool.ts';

const ROLE_LABELS: Record<Role, string> = { owner: 'Owner', admin: 'Editor', member: 'Viewer' };

const id = z.string().trim().max(320);
const organizationId = id.optional().describe("The workspace's id.");
const role = z.enum(['member', 'admin']).describe('member is a viewer, admin an editor.');
const member = id.describe('An e-mail address or memberId.');

const targetOf = ({ memberId, name, email }: Member) => ({ id: memberId, label: `${name} (${email})` });

const answering = (commit: () => void, answer: object) => () => {
  commit();
  return { ok: true, ...answer };
};

export const listWorkspaces = readingTool({
  name: 'wealth_workspaces',
  description:
    "The user's workspaces, each with books of its own, their role in each, and the open invitations.",
  input: {},
  read: ({ memberships, members, caller }) => ({
    workspaces: memberships.map(({ id, name, role, isPersonal }) => ({
      id,
      name,
      role,
      roleLabel: ROLE_LABELS[role],
      isPersonal,
      isCurrent: id === caller.workspaceId,
      invitations: role === 'member' ? undefined : members.sentBy(id),
    })),
    receivedInvitations: members.receivedBy(caller.readerId),
  }),
});

export const listMembers = readingTool({
  name: 'list_organization_members',
  description: "A workspace's people with their roles, and the open invitations.",
  input: { organizationId },
  read(call, input) {
    const { id, name, role } = call.workspace(input.organizationId);
    const members = call.members.peopleOf(id);
    return {
      organizationId: id,
      organizationName: name,
      viewer: { userId: call.caller.readerId, role },
      total: members.length,
      members,
      invitations: role === 'member' ? undefined : call.members.sentBy(id),
    };
  },
});

export const listReceived = readingTool({
  name: 'list_received_invitations',
  description: 'The open invitations to other workspaces that the user has received.',
  input: {},
  read: ({ members, caller }) => ({ invitations: members.receivedBy(caller.readerId) }),
});

export const invite = changingTool({
  name: 'wealth_workspace_invite',
  description:
    "Invites a person by e-mail to see a workspace's books, or to edit them. The user must approve.",
  input: { organizationId, email: z.email().max(320), role: role.default('member') },
  isHeld: () => true,
  plan(call, input) {
    const workspace = call.workspace(input.organizationId);
    const { subject, commit } = call.members.invite(call.caller.readerId, workspace, input.email, input.role);
    return {
      items: [
        { label: 'Invite to', target: { id: workspace.id, label: workspace.name }, after: subject.email },
        { label: 'Role', after: ROLE_LABELS[subject.role] },
      ],
      commit: answering(commit, subject),
    };
  },
});

const answerInvitation = (verb: 'accept' | 'decline' | 'cancel', description: string) =>
  changingTool({
    name: `${verb}_organization_invitation`,
    description: `${description} The user must approve.`,
    input: { invitationId: id },
    isHeld: () => true,
    plan({ members, caller }, { invitationId }) {
      const { subject, commit } = members[verb](caller.readerId, invitationId);
      return {
        items: [
          {
            label: `${capitalized(verb)} invitation`,
            target: { id: subject.organizationId, label: subject.organizationName },
            after: subject.email,
          },
          { label: 'Role', after: ROLE_LABELS[subject.role] ?? subject.role },
        ],
        commit: answering(commit, subject),
      };
    },
  });

export const acceptInvitation = answerInvitation(
  'accept',
  'Joins the workspace of a received invitation; the current one stays open.',
);
export const declineInvitation = answerInvitation('decline', 'Declines a received invitation.');
export const cancelInvitation = answerInvitation('cancel', 'Takes back an invitation that a workspace sent.');

const changeRole = changingTool({
  name: 'wealth_workspace_role',
  description: 'Makes a member a viewer or an editor, at once.',
  input: { organizationId, member, role },
  plan(call, input) {
    const workspace = call.workspace(input.organizationId);
    const { subject, commit } = call.members.changeRole(
      call.caller.readerId,
      workspace,
      input.member,
      input.role,
    );
    return {
      items: [
        {
          label: 'Role',
          target: targetOf(subject),
          before: ROLE_LABELS[subject.role],
          after: ROLE_LABELS[input.role],
        },
      ],
      commit: answering(commit, { ...subject, role: input.role }),
    };
  },
});

const removeMember = changingTool({
  name: 'wealth_workspace_remove_member',
  description: 'Takes a member out of a workspace, at once. Only a new invitation brings them back.',
  input: { organizationId, member },
  plan(call, input) {
    const workspace = call.workspace(input.organizationId);
    const { subject, commit } = call.members.remove(call.caller.readerId, workspace, input.member);
    return {
      items: [{ label: 'Remove member', target: targetOf(subject), before: ROLE_LABELS[subject.role] }],
      commit: answering(commit, subject),
    };
  },
});

export const PEOPLE_TOOLS = [
  listWorkspaces,
  listMembers,
  listReceived,
  invite,
  acceptInvitation,
  declineInvitation,
  cancelInvitation,
  changeRole,
  removeMember,
];
