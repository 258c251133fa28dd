import type { Adapter, Cli, Turn } from './adapter.ts';

/** One answer with no tools, which the CLI keeps nothing of. */
export async function askOnce(adapter: Adapter, cli: Cli, turn: Omit<Turn, 'servers' | 'ephemeral'>) {
  let answer = '';
  await adapter.run(
    cli,
    { ...turn, servers: [], ephemeral: true },
    {
      text(type, text) {
        if (type === 'delta') answer += text;
      },
      retry({ delta }) {
        answer = answer.slice(0, answer.length - delta);
      },
      conversation() {},
      toolStarted() {},
      toolEnded() {},
    },
  );
  return answer;
}
