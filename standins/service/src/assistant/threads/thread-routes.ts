import { Hono } from 'hono';
import { z } from 'zod';
import { checked, readJson, readQuery } from '../../read-request.ts';
import type { ServiceEnv } from '../../request-context.ts';
import { sparingMessage } from '../chat/sparing.ts';
import { messageSchema } from '../message.ts';
import type { Naming } from './naming.ts';
import { type Asker, type Thread, type Threads, threadId, threadNotFound } from './threads.ts';

const title = z.string().trim().max(1_000);
const inProject = z.object({ projectId: z.string().max(200).optional() });
const meta = z.strictObject({ title, modelKey: z.string().max(300), titleDerived: z.boolean() }).partial();
const appendBody = meta.extend({
  ...inProject.shape,
  messages: z.array(messageSchema),
  replaces: z.string().optional(),
});
const titleBody = z.strictObject({
  ...inProject.shape,
  title,
  userText: z.string(),
  modelKey: meta.shape.modelKey,
});

const rowOf = ({ id, title, updatedAt, modelKey }: Thread) => ({ id, title, updatedAt, modelKey });

interface Services {
  threads: Threads;
  naming: Naming;
  /**
   * Deletes a thread of the asker's, and ends what runs in it. If another thread takes its place, an answer that is
   * being written is waited for, and goes along.
   */
  discard(asker: Asker, id: string, replacedBy?: string): Promise<void>;
  isAnswering(id: string): boolean;
  /** Whether a client gets no more than it may count on. */
  isSparing(): boolean;
}

export function threadRoutes({ threads, naming, discard, isAnswering, isSparing }: Services) {
  function existing(asker: Asker, id: string) {
    const thread = threads.own(asker, id);
    if (!thread) throw threadNotFound();
    return thread;
  }

  async function amend(thread: Thread, { title, titleDerived, modelKey }: z.output<typeof meta>) {
    if (modelKey) threads.setModel(thread, modelKey);
    if (title) threads.offerTitle(thread, title, titleDerived ? 'derived' : 'typed');
    return title && !titleDerived ? {} : { title: await naming.chosenTitle(thread) };
  }

  return new Hono<ServiceEnv>()
    .get('/', (c) => c.json({ threads: threads.list(c.var, readQuery(c, inProject).projectId).map(rowOf) }))
    .get('/:id', (c) => {
      const thread = existing(c.var, c.req.param('id'));
      const { messages } = threads.messagesOf(thread);
      const told = isSparing()
        ? { messages: messages.map(sparingMessage) }
        : { messages, isAnswering: isAnswering(thread.id) };
      return c.json<object>({ ...rowOf(thread), ...told });
    })
    .patch('/:id', async (c) => {
      const change = await readJson(c, meta);
      return c.json(await amend(existing(c.var, c.req.param('id')), change));
    })
    .delete('/:id', async (c) => {
      const { replacedBy } = readQuery(c, z.object({ replacedBy: z.string().optional() }));
      await discard(c.var, c.req.param('id'), isSparing() ? undefined : replacedBy);
      return c.json({ success: true });
    })
    .post('/:id/messages', async (c) => {
      const { messages, projectId, replaces, ...change } = await readJson(c, appendBody);
      const thread = threads.findOrCreate(c.var, checked(threadId, c.req.param('id')), projectId);
      threads.putMessages(thread, 0, threads.wholeMessages(c.var, messages));
      if (replaces) await discard(c.var, replaces, thread.id);
      return c.json(await amend(thread, change));
    })
    .post('/:id/title', async (c) => {
      const { title, userText, modelKey, projectId } = await readJson(c, titleBody);
      const thread = threads.findOrCreate(c.var, checked(threadId, c.req.param('id')), projectId);
      if (modelKey && !thread.modelKey) threads.setModel(thread, modelKey);
      threads.offerTitle(thread, title, 'derived');
      naming.begin(c.var, thread, userText, modelKey);
      return c.json({ title: (await naming.chosenTitle(thread)) ?? null });
    });
}
