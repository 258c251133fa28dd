import { setTimeout as sleep } from 'node:timers/promises';
import { Refusal } from '../../refusal.ts';

export const MAX_RUNS_PER_READER = 4;

/** Well inside the time for which the host waits for an answer's head. */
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

/** The requests under way. One at a time in a thread, or a stopped turn would be stored after the next. */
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
