// The one rule of this switch: it never claims a state that the machine did not report.
import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';
import type { LoginItemState } from '../../../bridge/payloads/desktop.ts';

const LAUNCH_AT_LOGIN_PLATFORMS: readonly string[] = ['darwin', 'win32'];

export const launchAtLoginVisible = (platform: string) => LAUNCH_AT_LOGIN_PLATFORMS.includes(platform);

export interface LoginItemCalls {
  read(): Promise<LoginItemState>;
  set(enable: boolean): Promise<LoginItemState>;
}

export const readOrUnavailable = (read: LoginItemCalls['read']) =>
  read().catch((): LoginItemState => 'unavailable');

type ToggleOutcome = { state: LoginItemState } & ({ kind: 'done' } | { kind: 'failed'; error: unknown });

export async function applyLoginItemToggle(
  enable: boolean,
  { set, read }: LoginItemCalls,
): Promise<ToggleOutcome> {
  try {
    return { kind: 'done', state: await set(enable) };
  } catch (error) {
    return { kind: 'failed', error, state: await readOrUnavailable(read) };
  }
}

export type LoginItemCardState = LoginItemState | 'loading';

function loginItemStatusKey(state: LoginItemCardState): KeyIn<'login_item'> {
  if (state === 'loading') return 'checking';
  return state === 'needs-approval' ? 'needs_approval' : state;
}

export const loginItemCardView = (state: LoginItemCardState, busy: boolean) => ({
  statusKey: loginItemStatusKey(state),
  checked: state === 'on' || state === 'needs-approval',
  disabled: busy || state === 'unavailable',
});
