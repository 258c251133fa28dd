import { messageOf } from '@orvelle/agent-core/message-of.ts';
import { type DesktopCliId, isDesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import type { LocalCliInstallResult, LocalInstallFrame } from '@orvelle/runner-protocol/local-api.ts';
import { sentenceOf } from '@orvelle/utils/helpers/error-message.ts';
import type { CatalogOf } from '../clis/catalog.ts';
import { ownProgram } from '../clis/locate.ts';
import { installNewest } from '../install/managed-install.ts';
import { log } from '../log.ts';
import type { ReadConfig } from '../staged-config.ts';
import { Refusal, type Routes } from './router.ts';

export function cliRoutes(dataRoot: string, readConfig: ReadConfig, catalogOf: CatalogOf): Routes {
  const catalog = () => catalogOf(readConfig());
  let isInstalling = false;

  /** Installs a CLI. It goes on even when the page that asked for it is left. */
  async function install(id: DesktopCliId, progress: (line: string) => void): Promise<LocalCliInstallResult> {
    const own = ownProgram(id);
    if (own) return { status: 'user-managed', path: own.leadingArgs[0] ?? own.path };
    if (isInstalling) return { status: 'failed', reason: 'Another install is still running' };
    isInstalling = true;
    try {
      await installNewest(dataRoot, id, progress);
      return { status: 'installed' };
    } catch (error) {
      log(`an install failed: ${messageOf(error)}`);
      return { status: 'failed', reason: sentenceOf(error) ?? '' };
    } finally {
      isInstalling = false;
    }
  }

  return {
    'GET /v1/tools': async () => ({ tools: await catalog().connected() }),
    'GET /v1/tools/catalog': async () => ({ tools: await catalog().entries() }),
    'GET /v1/tools/:id/models': async ({ id }) => ({ models: await catalog().models(knownCli(id)) }),
    'POST /v1/tools/:id/connect': ({ id }) => catalog().connect(knownCli(id)),

    async 'POST /v1/tools/:id/install'({ id, stream }) {
      const cli = knownCli(id);
      const send = stream<LocalInstallFrame>();
      const result = await install(cli, (line) => send({ type: 'install.progress', line }));
      send({ type: 'install.result', result });
    },
  };
}

function knownCli(id: string): DesktopCliId {
  if (!isDesktopCliId(id)) throw new Refusal(404, 'There is no such CLI');
  return id;
}
