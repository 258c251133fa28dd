import {
  acceptInvitation,
  cancelInvitation,
  declineInvitation,
  invite,
  listMembers,
  listReceived,
  listWorkspaces,
} from '../../../tools/people-tools.ts';
import { question, statement } from '../grammar.ts';
import { bullets, call, change, choose, Halt, type Intent, type Plan, paragraphs, plain } from '../plan.ts';

/**
 * Reads invitations from the list of workspaces. The tools that list people are drawn with buttons of their
 * own, which would stand beside the card that is to be approved.
 */
const openInvitations = () => call(listWorkspaces);

const ROLES: Record<string, string> = { owner: 'owner', admin: 'editor', member: 'viewer' };
const EMAIL = String.raw`(?<email>[^\s@]+@[^\s@]+)`;

const roleOf = ({ role }: { role: string }) => ROLES[role] ?? plain(role);

function* invitationAmong<Invitation extends object>(
  invitations: Invitation[],
  labelOf: (invitation: Invitation) => string,
  wanted = '',
): Plan<Invitation> {
  const fitting = invitations.filter((each) => labelOf(each).toLowerCase().includes(wanted.toLowerCase()));
  const chosen =
    fitting.length > 1
      ? yield* choose('Which invitation do you mean?', fitting, (each) => ({ label: labelOf(each) }))
      : fitting[0];
  if (typeof chosen === 'string') return yield* invitationAmong(fitting, labelOf, chosen);
  if (!chosen) throw new Halt('I found no such invitation, and changed nothing.');
  return chosen;
}

export const PEOPLE_INTENTS: Intent[] = [
  {
    patterns: [
      question(
        'who (?:is in|has access(?: to)?|can see|are the members(?: of)?)(?: (?:this|the|my|our) (?:workspace|household|books))?',
      ),
      question('(?:list|show)(?: me)?(?: the| my| our)? members'),
    ],
    *plan() {
      const { members, invitations = [] } = yield* call(listMembers);
      return bullets([
        ...members.map((member) => `${plain(member.name || member.email)}, ${roleOf(member)}`),
        ...invitations.map((invited) => `${plain(invited.email)}, invited as ${roleOf(invited)}`),
      ]);
    },
  },
  {
    patterns: [
      statement(
        `invite ${EMAIL}(?: to (?:this|the|my|our) workspace)?(?: as (?:an? )?(?<role>editor|viewer))?`,
      ),
    ],
    *plan({ email = '', role: said }) {
      const roles = [
        { label: 'Viewer', description: 'Can see the books.', role: 'member' as const },
        { label: 'Editor', description: 'Can change them too.', role: 'admin' as const },
      ];
      const chosen =
        roles.find(({ label }) => label.toLowerCase() === said?.toLowerCase()) ??
        (yield* choose(`What may ${email} do?`, roles, ({ label, description }) => ({ label, description })));
      if (typeof chosen === 'string')
        return 'Somebody is invited as a viewer or as an editor, so I invited nobody.';
      yield* change(invite, { email, role: chosen.role });
      return `${plain(email)} is invited as ${roleOf(chosen)}.`;
    },
  },
  {
    patterns: [
      question('(?:(?:do i have|are there)(?: any)?|any|(?:list|show)(?: me)?(?: my)?|my) invitations'),
    ],
    *plan() {
      const { invitations } = yield* call(listReceived);
      if (invitations.length === 0) return 'No invitation is waiting for you.';
      return paragraphs(
        bullets(invitations.map((each) => `${plain(each.organizationName)}, as ${roleOf(each)}`)),
        'Say “Accept the invitation” or “Decline the invitation”.',
      );
    },
  },
  {
    patterns: [
      statement(
        '(?<verb>accept|decline)(?: the| my)? invit(?:ation|e)(?: (?:to|from) (?:the )?(?<workspace>.+))?',
      ),
    ],
    *plan({ verb = '', workspace }) {
      const { receivedInvitations } = yield* openInvitations();
      const { invitationId, organizationName } = yield* invitationAmong(
        receivedInvitations,
        (each) => each.organizationName,
        workspace,
      );
      const accepts = verb.toLowerCase() === 'accept';
      yield* change(accepts ? acceptInvitation : declineInvitation, { invitationId });
      return `You have ${accepts ? 'joined' : 'declined the invitation to'} ${plain(organizationName)}.`;
    },
  },
  {
    patterns: [
      statement('(?:cancel|withdraw)(?: the| my)? invit(?:ation|e)(?: (?:to|for|of) (?<invited>.+))?'),
    ],
    *plan({ invited }) {
      const { workspaces } = yield* openInvitations();
      const sent = workspaces.find(({ isCurrent }) => isCurrent)?.invitations ?? [];
      const { invitationId, email } = yield* invitationAmong(sent, (each) => each.email, invited);
      yield* change(cancelInvitation, { invitationId });
      return `The invitation to ${plain(email)} is cancelled.`;
    },
  },
];
