// The client of the local runtime's API. The page can't dial its socket, so the host carries each call.
import {
  hasErrorField,
  LocalDriveUnavailableError,
  localDriveError,
  ok,
} from '@orvelle/app-core/chat/errors/local-drive-errors.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';
import type { DriveRequest } from '../../../bridge/payloads/agents.ts';
import { toResponse } from '../backend/bridged-request.ts';
import { clientConfig } from '../config.ts';
import { nativeApi } from '../native-api.ts';

export interface RuntimeHealth {
  ok: boolean;
  version: string;
  productId: string;
  productName: string;
  lifecycle: 'background' | 'app-scoped';
  configUnreadable: boolean;
}

export async function localDriveInfo(): Promise<{ token: string }> {
  if (!clientConfig.agentsEnabled) throw new Error('the agent runtime is disabled');
  const info = await nativeApi.local.driveInfo();
  if (!info.running) throw new Error('the agent runtime is not running');
  return info;
}

async function driveFetch(request: DriveRequest): Promise<Response> {
  const answer = await nativeApi.drive.request(request);
  return toResponse(answer, answer.body);
}

/** `info` is asked before every attempt: a runtime that has restarted has another bearer. */
export function createLocalDriveClient(info: typeof localDriveInfo, transport = driveFetch) {
  /** Null when no runtime of ours answered. A stale bearer gets a 404 that gives no reason. */
  async function attempt({ headers, ...request }: DriveRequest) {
    try {
      const authorization = `Bearer ${(await info()).token}`;
      const response = await transport({ ...request, headers: { Authorization: authorization, ...headers } });
      const text = await response.text();
      return response.status === 404 && !hasErrorField(text) ? null : { status: response.status, text };
    } catch {
      return null;
    }
  }

  async function call(request: DriveRequest) {
    const answer = (await attempt(request)) ?? (await attempt(request));
    if (!answer) throw new LocalDriveUnavailableError();
    if (!ok(answer.status)) throw localDriveError(answer.status, answer.text);
    const body = safeJson(answer.text);
    return isRecord(body) ? body : {};
  }

  return {
    health: async () => parseHealth(await call({ method: 'GET', path: '/v1/health', headers: {} })),

    /** Replaces the whole list of projects whose automations may run unattended. */
    async putWorkspaces(projects: readonly string[]) {
      const headers = { 'content-type': 'application/json' };
      await call({ method: 'PUT', path: '/v1/workspaces', headers, body: JSON.stringify({ projects }) });
    },
  };
}

function parseHealth(body: Record<string, unknown>): RuntimeHealth {
  const { ok, version, productId, productName } = body;
  if (
    typeof ok !== 'boolean' ||
    typeof version !== 'string' ||
    typeof productId !== 'string' ||
    typeof productName !== 'string'
  ) {
    throw new Error('local drive returned a malformed health response');
  }
  const lifecycle = body.lifecycle === 'background' ? 'background' : 'app-scoped';
  return { ok, version, productId, productName, lifecycle, configUnreadable: body.configUnreadable === true };
}
