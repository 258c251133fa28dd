import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { SealedMachine } from '@orvelle/cli-standin/sealed-machine.ts';
import type { PersonId } from '@orvelle/service-standin/people.ts';
import { type ServiceOptions, startService } from '@orvelle/service-standin/service.ts';
import { controlOf, signIn } from '@orvelle/service-standin/test-client.ts';
import { launch, removeDataFolder } from './launch.ts';

interface SignedInOptions extends ServiceOptions {
  /** Runs before the application starts, to set up faults and data that its first reads should meet. */
  prepare?(stage: Stage): unknown;
  env?: NodeJS.ProcessEnv;
  machine?: SealedMachine;
  hasMovingPointer?: boolean;
}

type Stage = Awaited<ReturnType<typeof setStage>>;
export type SignedIn = Awaited<ReturnType<typeof launchSignedIn>>;

/** Starts a service of its own and the built application, signed in as a seeded person. */
export async function launchSignedIn(
  person: PersonId = 'nora',
  { prepare, env, machine, hasMovingPointer, ...options }: SignedInOptions = {},
) {
  const stage = await setStage(person, options);
  await prepare?.(stage);
  const application = await launch({ ...stage, env, machine, hasMovingPointer });
  return {
    ...stage,
    ...application,
    /** Opens a page of the application as a link from outside does. */
    goTo: (route: string) => application.act('open-url', `orvelle:/${route}`),
    async close() {
      await application.close();
      await stage.close();
    },
  };
}

/**
 * A service, and a data folder with a stored session. For tests that start the application more than once.
 */
export async function setStage(person: PersonId = 'nora', options: ServiceOptions = {}) {
  const service = await startService({ control: true, ...options });
  const client = await signIn(service, person);
  const dataFolder = mkdtempSync(join(tmpdir(), 'orvelle-'));
  writeFileSync(keychainFile(dataFolder), JSON.stringify({ authToken: client.bearer }));
  return {
    service,
    control: controlOf(service),
    /**
     * Calls the service in the application's own session, as a second window would. `signIn` gives another
     * device.
     */
    client,
    dataFolder,
    async close() {
      await service.close();
      removeDataFolder(dataFolder);
    },
  };
}

/** The file in which a build that is not packaged keeps its secrets. */
export const keychainFile = (dataFolder: string) => join(dataFolder, 'dev-secrets.json');
