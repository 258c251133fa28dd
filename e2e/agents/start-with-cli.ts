import { fakeCli } from '@orvelle/cli-standin/fake-cli.ts';
import { startFakeRegistry } from '@orvelle/cli-standin/fake-registry.ts';
import { sealedMachine } from '@orvelle/cli-standin/sealed-machine.ts';
import { onTestFinished } from 'vitest';
import { NOW } from '../dashboard/dashboard-page.ts';
import { start } from '../harness/controls.ts';

/** Nora's application on a machine with the fake CLI. Everything is closed when the test ends. */
export async function startWithCli(options?: Parameters<typeof fakeCli>[1]) {
  const machine = sealedMachine();
  onTestFinished(machine.remove);
  const cli = fakeCli(machine, options);
  const registry = await startFakeRegistry(machine, cli);
  onTestFinished(registry.close);
  const application = await start('nora', { machine, now: NOW });
  await application.page.setViewportSize({ width: 1280, height: 820 });
  return { ...application, machine, cli };
}
