// The client of the local runtime's API. The page can't dial its socket, so the host carries each call.
import { isRecord } from '@orvelle/utils/helpers/records.ts';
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

export class LocalDriveUnavailableError extends Error {
  override readonly name = 'LocalDriveUnavailableError';
  constructor() {
    super('The local runner drive server is unavailable');
  }
}

export class LocalDriveRequestError extends Error {
  override readonly name = 'LocalDriveRequestError';
  readonly status: number;
  constructor(status: number, message = `local drive request failed with status ${status}`) {
    super(message);
    this.status = status;
  }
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
      const json: unknown = await response.json().catch(() => null);
      const body = isRecord(json) ? json : {};
      const reason = typeof body.error === 'string' ? body.error : undefined;
      return response.status === 404 && reason === undefined ? null : { response, body, reason };
    } catch {
      return null;
    }
  }

  async function call(request: DriveRequest) {
    const answer = (await attempt(request)) ?? (await attempt(request));
    if (!answer) throw new LocalDriveUnavailableError();
    if (!answer.response.ok) throw new LocalDriveRequestError(answer.response.status, answer.reason);
    return answer.body;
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
