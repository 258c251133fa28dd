import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { isSuccess } from '../../backend/backend-call.ts';
import { callRuntime, RUNTIME_NOT_RUNNING } from '../drive/drive-transport.ts';
import type { RuntimeFork } from './runtime-fork.ts';

/** Takes away every project's permission to run unattended. */
export async function retireAllowlistOf(runtime: RuntimeFork | null): Promise<'retired' | 'absent'> {
  if (!runtime) return 'absent';
  const call = { method: 'PUT', path: '/v1/workspaces', body: { projects: [] } };
  const { status } = await callRuntime(runtime, call);
  if (!isSuccess(status)) throw new Error(`the agent runtime answered ${status} to the allowlist retirement`);
  return 'retired';
}

/** Rejects rather than answer zero, so that a runtime which can't tell is never retired in mid-run. */
export async function readRuntimeHealth(runtime: RuntimeFork | null): Promise<{ activeRuns: number }> {
  if (!runtime) throw new Error(`${RUNTIME_NOT_RUNNING}, so its load cannot be read`);
  const { status, body } = await callRuntime(runtime, { method: 'GET', path: '/v1/health' });
  if (status !== 200) throw new Error(`the agent runtime answered ${status} when asked for its health`);
  const health: unknown = JSON.parse(body);
  if (!isRecord(health) || !('activeRuns' in health)) {
    throw new Error('the agent runtime returned a health response with no run count');
  }
  if (!Number.isFinite(health.activeRuns))
    throw new Error('the agent runtime returned a malformed run count');
  return { activeRuns: Number(health.activeRuns) };
}
