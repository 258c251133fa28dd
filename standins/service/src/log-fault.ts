/** Where it failed, and not the error's message, which may quote a key or what a person said. */
export function logFault(what: string, error: unknown) {
  const lines = error instanceof Error ? (error.stack ?? '').replace(error.message, '').split('\n') : [];
  console.error([what, ...lines.filter((line) => /^\s+at /.test(line))].join('\n'));
}
