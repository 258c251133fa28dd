export const SERVE_FLAG = '--serve';

export type BootMode = 'serve' | 'gui';

interface BootFacts {
  argv: readonly string[];
  agentsEnabled: boolean;
  background: boolean;
}

/** Only a whole argument counts: a deep link is an argument too, and may carry any text. */
export function resolveBootMode({ argv, agentsEnabled, background }: BootFacts): BootMode {
  return agentsEnabled && background && argv.includes(SERVE_FLAG) ? 'serve' : 'gui';
}
