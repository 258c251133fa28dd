import { routes } from '@orvelle/config/routes.ts';
import { BOARD_KINDS } from '@orvelle/wealth/vocab/social.ts';
import { widens } from '@orvelle/wealth/widens.ts';
import type { SocialInvite } from '@orvelle/wealth/wire/social.ts';
import { type Context, Hono } from 'hono';
import { z } from 'zod';
import { readJson, readQuery } from '../read-request.ts';
import { wealthRefusal } from '../refusal.ts';
import type { ServiceEnv } from '../request-context.ts';
import { cardsOf } from './badges.ts';
import { cohortOf, standingsOf } from './boards.ts';
import { boardRowsOf, rowsOf } from './disclosure.ts';
import { accept, block, friendsBoardOf, listsOf, remove, request } from './friends.ts';
import { changeProfile, levels, ownView, profilePatch } from './profile.ts';
import type { Social } from './social.ts';

const flag = z.enum(['0', '1']).transform((digit) => digit === '1');

const previewQuery = z
  .object({ ...levels, allocationVisible: flag, showCountry: flag, board: z.enum(BOARD_KINDS) })
  .partial()
  .extend({ intent: z.enum(['PROFILE', 'BOARD']) });

const requestBody = z.strictObject({ handle: z.string() });

const inviteAnswer = ({ token, expiresAt }: { token: string; expiresAt: string }): SocialInvite => ({
  path: `${routes.invite}/${token}`,
  expiresAt,
});

/** Neither a program nor an operator who acts as the person can agree for them. */
const isInPerson = (c: Context<ServiceEnv>) => c.var.session !== null && c.var.actor.impersonatorId === null;

/** Mounted at /api/wealth/social. All of it is the person's own, whatever the workspace and the role. */
export function socialRoutes(social: Social) {
  const { store } = social;
  const reader = (c: Context<ServiceEnv>) => store.profileOf(c.var.reader.id);
  const friendWrite = (c: Context<ServiceEnv>, write: typeof request, handle: string) => {
    social.database.transaction(() => write(social, reader(c), handle));
    return c.json({ success: true });
  };

  return new Hono<ServiceEnv>()
    .get('/profile', (c) => c.json(ownView(reader(c))))
    .patch('/profile', async (c) => {
      // The body is read first: a profile that was read before that wait could undo a change made meanwhile.
      const patch = await readJson(c, profilePatch);
      const profile = reader(c);
      if (!isInPerson(c) && widens(ownView(profile), patch))
        throw wealthRefusal('forbidden', 'Only the person can agree to show more.');
      return c.json(ownView(changeProfile(social, profile, patch)));
    })
    .get('/preview', (c) => {
      const { intent, ...asked } = readQuery(c, previewQuery);
      const choices = { ...reader(c).choices, ...asked };
      return c.json({ rows: intent === 'BOARD' ? boardRowsOf(choices) : rowsOf(choices) });
    })
    .get('/cards', (c) => c.json({ cards: cardsOf(social.figuresOf(reader(c))) }))
    .get('/boards', (c) => c.json({ boards: standingsOf(social, reader(c)) }))
    .get('/cohort', (c) => c.json({ standing: cohortOf(social, reader(c)) }))
    .get('/friends', (c) => c.json(listsOf(social, reader(c))))
    .get('/friends/board', (c) => c.json({ windows: friendsBoardOf(social, reader(c)) }))
    .post('/friends/request', async (c) => friendWrite(c, request, (await readJson(c, requestBody)).handle))
    .post('/friends/:handle/accept', (c) => friendWrite(c, accept, c.req.param('handle')))
    .post('/friends/:handle/block', (c) => friendWrite(c, block, c.req.param('handle')))
    .delete('/friends/:handle', (c) => friendWrite(c, remove, c.req.param('handle')))
    .get('/invite', (c) => c.json(inviteAnswer(store.inviteOf(reader(c).id))))
    .post('/invite/revoke', (c) => c.json(inviteAnswer(store.replaceInvite(reader(c).id))));
}
