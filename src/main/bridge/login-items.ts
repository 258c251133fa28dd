import { backgroundEnabled } from '../agents/agents-gate.ts';
import { BridgeValidationError, requireBoolean } from '../ipc-guards.ts';
import { readLoginItem, setLoginItem } from '../login-items/login-item.ts';
import { planLoginItem, supportsAppLoginItem } from '../login-items/login-item-plan.ts';
import { loginItemEffects, loginItemHost } from '../login-items/this-machine.ts';
import { handle } from './handle.ts';

export function registerLoginItemHandlers() {
  if (!supportsAppLoginItem(process.platform)) return;
  handle(
    'login-item:read',
    ([item]) => planNamedItem(item),
    (target) => readLoginItem(target, loginItemEffects()),
  );
  handle(
    'login-item:set',
    ([item, enable], label) => ({
      target: planNamedItem(item),
      enable: requireBoolean(enable, `${label}.enable`),
    }),
    ({ target, enable }) => setLoginItem(target, enable, loginItemEffects()),
  );
}

function planNamedItem(item: unknown) {
  if (item !== 'app' && item !== 'runtime') {
    throw new BridgeValidationError("login-item.item requires 'app' or 'runtime'");
  }
  return planLoginItem(loginItemHost(), { background: backgroundEnabled(), item });
}
