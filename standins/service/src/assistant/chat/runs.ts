import { setTimeout as sleep } from 'node:timers/promises';
import { Refusal } from '../../refusal.ts';

export const MAX_RUNS_PER_READER = 4;

/** Well below the time for which the host waits for the headers of an answer. */
const MAX_WAIT_MS = 30_000;

export interface Run {
  /** Aborted by Stop, by the deletion of its thread, and when the service closes. */
  signal: AbortSignal;
  abort(): void;
  end(): void;
}

interface Entered extends Run {
  readerId: string;
  threadId: string;
  ended: Promise<void>;
}

const tooManyRuns = (inFlight: number) =>
  new Refusal(429, 'too_many_runs', `Too many concurrent AI runs: ${inFlight}`, { fields: { inFlight } });

export type Runs = ReturnType<typeof createRuns>;

/**
 * The chat requests that are running, one at a time in each thread. Otherwise a turn that was stopped could
 * be stored after the next one.
 */
export function createRuns() {
  const entered = new Set<Entered>();
  const where = (test: (run: Entered) => boolean) => [...entered].filter(test);

  return {
    /** `turn` resolves when the thread is free. Whoever enters must end the run. */
    enter(readerId: string, threadId: string): Run & { turn: Promise<void> } {
      const before = where((other) => other.threadId === threadId);
      const controller = new AbortController();
      const { promise: ended, resolve } = Promise.withResolvers<void>();
      const run: Entered = {
        readerId,
        threadId,
        ended,
        signal: controller.signal,
        abort: () => controller.abort(),
        end() {
          entered.delete(run);
          resolve();
        },
      };
      entered.add(run);
      return { ...run, turn: afterAll(before) };
    },
    demandRoom(readerId: string, threadId: string) {
      const others = where((run) => run.readerId === readerId && run.threadId !== threadId);
      const { size } = new Set(others.map((run) => run.threadId));
      if (size >= MAX_RUNS_PER_READER) throw tooManyRuns(size);
    },
    isRunning: (threadId: string) => where((run) => run.threadId === threadId).length > 0,
    abortIn(threadId: string) {
      for (const run of where((each) => each.threadId === threadId)) run.abort();
    },
    async stop() {
      for (const run of entered) run.abort();
      await Promise.all([...entered].map(({ ended }) => ended));
    },
  };
}

async function afterAll(before: Entered[]) {
  if (before.length === 0) return;
  const isFree = await Promise.race([
    Promise.all(before.map(({ ended }) => ended)),
    sleep(MAX_WAIT_MS, false, { ref: false }),
  ]);
  if (!isFree) throw tooManyRuns(1);
}
