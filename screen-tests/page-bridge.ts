import { File as NodeFile } from 'node:buffer';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { type Dispatcher, FormData, request } from 'undici';
import { vi } from 'vitest';
import type { Bridged } from '../src/bridge/calls.ts';
import type { NativeApi } from '../src/bridge/native-api.ts';
import type { BackendRequest, ResponseHead } from '../src/bridge/payloads/backend.ts';
import { cutAnswer, type Unpromised } from './cut-answer.ts';

/** A request as the page sent it. */
interface SentRequest {
  method: string;
  /** The path below "/api", without the query. */
  path: string;
  query: URLSearchParams;
  body: unknown;
  /** Set while the page waits for the answer. A stream is never waited for. */
  isOpen?: boolean;
}

const refuse = () => Promise.reject(new Error('A screen test has no host process'));
const never = () => () => {};

/**
 * Takes the place of the host. Calls reach the service, the keychain is a variable, and
 * everything else does nothing. With `unpromised`, answers are cut to what the service promises.
 */
export function createPageBridge(origin: string, storedToken: string | null, unpromised?: Unpromised) {
  const requests: SentRequest[] = [];
  let token = storedToken;
  return {
    requests,
    api: {
      platform: 'linux',
      windowChrome: { onFullScreenChange: never },
      auth: {
        getToken: async () => token,
        async setToken(next) {
          token = next;
        },
        async clearToken() {
          token = null;
        },
      },
      backend: backendAt(origin, requests, unpromised),
      shell: { openExternal: vi.fn(async (_url: string) => {}) },
      analytics: { send: vi.fn() },
      support: { open: vi.fn(async () => {}) },
      updater: { check: async () => ({ status: 'disabled' }), install: refuse, onUpdateAvailable: never },
      deepLink: { takePending: async () => [], onLink: never },
      productTools: { ensure: async () => null, setProject: async () => {}, setWorkspace: async () => {} },
      local: {
        ensureLocal: refuse,
        driveInfo: refuse,
        retireAllowlist: refuse,
        setPerson: async () => {},
        stopLocal: refuse,
      },
      automationApproval: { onRequest: never, onDismiss: never, answer: refuse },
      events: { onRunnerReady: never, onRunnerDown: never, onDataRefresh: never, onFileDownload: never },
    } satisfies Partial<NativeApi>,
  };
}

function backendAt(origin: string, requests: SentRequest[], unpromised?: Unpromised): NativeApi['backend'] {
  function send({ method, path, headers, body }: BackendRequest, signal?: AbortSignal) {
    const { pathname, searchParams: query } = new URL(path, origin);
    const sent: SentRequest = {
      method,
      path: pathname.replace(/^\/api/, ''),
      query,
      body: body && JSON.parse(body),
    };
    requests.push(sent);
    return { sent, answer: request(origin + path, { method, headers, body, signal }) };
  }

  return {
    async request(init) {
      const { sent, answer } = send(init);
      sent.isOpen = true;
      const whole = await answer.then(readWhole).finally(() => {
        sent.isOpen = false;
      });
      return unpromised ? { ...whole, body: cutAnswer(init, whole, unpromised) } : whole;
    },
    upload({ path, headers: { 'content-type': _, ...headers }, fields, file }) {
      const body = new FormData();
      body.append('file', new NodeFile([file.bytes], file.name, { type: file.type }));
      for (const [name, value] of Object.entries(fields)) body.append(name, value);
      return request(origin + path, { method: 'POST', headers, body }).then(readWhole);
    },
    stream(init, { onHead, onChunk, onDone, onError }) {
      const call = new AbortController();
      async function follow() {
        const answer = await send(init, call.signal).answer;
        onHead(headOf(answer));
        for await (const chunk of answer.body) if (!call.signal.aborted) onChunk(chunk);
        if (!call.signal.aborted) onDone();
      }
      follow().catch((error) => call.signal.aborted || onError({ message: String(error) }));
      return () => call.abort();
    },
  };
}

const headOf = ({ statusCode, statusText, headers }: Dispatcher.ResponseData): ResponseHead => ({
  status: statusCode,
  statusText,
  headers: Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, String(value)])),
});

const readWhole = async (answer: Dispatcher.ResponseData) => ({
  ...headOf(answer),
  body: await answer.body.text(),
});

/** The bridge as the preload script gives it to the page. A call returns a reply and never rejects. */
export const bridged = (api: Partial<NativeApi>) => withReplies(api) as Bridged<NativeApi>;

function withReplies(member: unknown): unknown {
  if (isRecord(member)) {
    return Object.fromEntries(Object.entries(member).map(([name, inner]) => [name, withReplies(inner)]));
  }
  if (typeof member !== 'function') return member;
  return (...args: unknown[]) => {
    const result = member(...args);
    if (!(result instanceof Promise)) return result;
    return result.then(
      (value) => ({ ok: true, value }),
      ({ name, message }: Error) => ({ ok: false, error: { name, message } }),
    );
  };
}
