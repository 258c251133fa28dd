// What has no place in a browser (dialogs, tray, notifications …) is answered and seen by a test. A test that starts the
// application with child_process.fork gets each record as a message { what, detail } and sends { what, detail } back;
// answers can also be given beforehand, as a JSON list in STANDIN_ANSWERS.

export const answers: unknown[] = JSON.parse(process.env.STANDIN_ANSWERS ?? '[]');
const actions = new Map<string, (detail: any) => void>([['answer', (detail) => answers.push(detail)]]);

export function record(what: string, detail?: unknown) {
  process.send?.({ what, detail });
}
export function onAction(what: string, action: (detail: any) => void) {
  actions.set(what, action);
}

process.on('message', ({ what, detail }: { what: string; detail: unknown }) => actions.get(what)?.(detail));
process.channel?.unref();
process.once('disconnect', () => actions.get('quit')?.(undefined)); // the test has gone
