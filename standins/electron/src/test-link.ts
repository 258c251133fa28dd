// What has no place in a browser (dialogs, menus, the tray …) is seen and answered by a test. One that starts the
// application with `fork` gets each record as a message { what, detail } and sends { what, detail } back.
import { isWatched } from './run-mode.ts';

type Action = (detail: any) => void;

const answers: unknown[] = JSON.parse(process.env.STANDIN_ANSWERS ?? '[]');
const actions = new Map<string, Action>([['answer', (detail) => answers.push(detail)]]);

export function record(what: string, detail?: unknown) {
  if (isWatched && process.connected) process.send?.({ what, detail });
}

/** What happens when the test sends `what`. */
export const onAction = (what: string, action: Action) => void actions.set(what, action);

/** The answer that a test has given in advance for the next dialog, oldest first. */
export const nextAnswer = () => answers.shift();

if (isWatched) {
  process.on('message', ({ what, detail }: { what: string; detail: unknown }) => {
    const action = actions.get(what);
    if (!action) throw new Error(`The stand-in knows no action '${what}'`);
    action(detail);
  });
  process.channel?.unref();
  process.once('disconnect', () => actions.get('quit')?.(undefined)); // the test has gone
}
