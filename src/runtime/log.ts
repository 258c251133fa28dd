/** Goes into the host's log: never a bearer, a tool address, a prompt or a file's content. */
export const log = (line: string) => void process.stderr.write(`${line}\n`);
