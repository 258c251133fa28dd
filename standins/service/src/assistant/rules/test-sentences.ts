import { afterAll, expect } from 'vitest';
import { startService } from '../../service.ts';
import { signIn } from '../../test-client.ts';
import { booksOf, TODAY } from '../../wealth/test-books.ts';
import { chatOf, type TestChat } from '../test-chat.ts';

/** One service for each test file, with the books of Nora's household and the empty ones of Emil. */
export const service = await startService({ now: TODAY });
export const [nora, emil] = await Promise.all([signIn(service), signIn(service, 'emil')]);
export const household = booksOf(nora);
afterAll(service.close);

/** Says a sentence, answers its questions in order, and approves the change that it ends in. */
export async function carryThrough(chat: TestChat, sentence: string, ...answers: string[]) {
  await chat.say(sentence);
  for (const answer of answers) {
    expect(chat.last()).toBe('question open');
    await chat.answer(answer);
  }
  expect(chat.last()).toBe('approval open');
  await chat.approve();
  return chat.last();
}

export async function replyTo(sentence: string, client = nora) {
  const chat = chatOf(service, client);
  await chat.say(sentence);
  return chat.last();
}
