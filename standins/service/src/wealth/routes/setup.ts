import { randomUUID } from 'node:crypto';
import { SUPERCLASSES } from '@orvelle/wealth/vocab/superclasses.ts';
import type { AccountsAnswer } from '@orvelle/wealth/wire/accounts.ts';
import type { OwnTypesAnswer } from '@orvelle/wealth/wire/holding-types.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../../read-request.ts';
import { wealthRefusal } from '../../refusal.ts';
import type { ServiceEnv } from '../../request-context.ts';
import { accountsOf } from '../reads/accounts.ts';
import { membersOf } from '../reads/members.ts';
import { ownTypeFor } from '../writes/own-type.ts';
import { label, periodDays } from './fields.ts';
import type { Ledger } from './ledger-access.ts';

const typeBody = z.strictObject({ label, superclass: z.enum(SUPERCLASSES) });
const accountBody = z.strictObject({ updateEveryDays: periodDays.nullable() });
const partyBody = z.strictObject({ kind: z.enum(['PERSON', 'TRUST', 'ENTITY']), label });

/** What holdings are filed under: a workspace's own types, its accounts and its co-owners. */
export function setupRoutes({ store, bookOf, todayOf, holderOf, write }: Ledger) {
  return new Hono<ServiceEnv>()
    .get('/types', (c) => c.json({ types: bookOf(c).ownTypes } satisfies OwnTypesAnswer))
    .post('/types', async (c) => {
      const body = await readJson(c, typeBody);
      return c.json(
        write(c, undefined, (workspaceId) => {
          const book = bookOf(c);
          const type = ownTypeFor(book, body);
          store.changeSetup(workspaceId, { ownTypes: [...new Set([...book.ownTypes, type])] });
          return type;
        }),
      );
    })
    .get('/accounts', (c) => c.json({ accounts: accountsOf(bookOf(c)) } satisfies AccountsAnswer))
    .patch('/accounts/:id', async (c) => {
      const { updateEveryDays } = await readJson(c, accountBody);
      return c.json(
        write(c, undefined, (workspaceId) => {
          const book = bookOf(c);
          const account = accountsOf(book).find(({ id }) => id === c.req.param('id'));
          if (!account) throw wealthRefusal('not_found');
          store.changeSetup(workspaceId, {
            accountCadences: { ...book.accountCadences, [account.id]: updateEveryDays },
          });
          return { account: { ...account, updateEveryDays } };
        }),
      );
    })
    .get('/members', (c) => {
      const book = bookOf(c);
      return c.json(membersOf(book, holderOf(c), todayOf(book)));
    })
    .post('/parties', async (c) => {
      const party = { id: randomUUID(), ...(await readJson(c, partyBody)) };
      return c.json(
        write(c, undefined, (workspaceId) => {
          store.changeSetup(workspaceId, { parties: [...bookOf(c).parties, party] });
          return party;
        }),
      );
    });
}
