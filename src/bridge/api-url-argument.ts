const PREFIX = '--api-url=';

/** The host starts its page with the API base that it calls, so the two cannot name different services. */
export const apiUrlArgument = (apiUrl: string) => `${PREFIX}${apiUrl}`;

export const readApiUrlArgument = (argv: readonly string[]) =>
  argv.findLast((argument) => argument.startsWith(PREFIX))?.slice(PREFIX.length);
