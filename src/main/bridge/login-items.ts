import { backgroundEnabled } from '../agents/agents-gate.ts';
import { BridgeValidationError, requireBoolean } from '../ipc-guards.ts';
import { readLoginItem, setLoginItem } from '../login-items/login-item.ts';
import { planLoginItem } from '../login-items/login-item-plan.ts';
import { loginItemEffects, loginItemHost } from '../login-items/this-machine.ts';
import { type CallHandlers, handler } from './handle.ts';

export const loginItemCalls = {
  'login-item:read': handler(planNamedItem, (target) => readLoginItem(target, loginItemEffects())),
  'login-item:set': handler(
    (args, label) => ({
      target: planNamedItem(args),
      enable: requireBoolean(args[1], `${label}.enable`),
    }),
    ({ target, enable }) => setLoginItem(target, enable, loginItemEffects()),
  ),
} satisfies Partial<CallHandlers>;

function planNamedItem([item]: unknown[]) {
  if (item !== 'app' && item !== 'runtime') {
    throw new BridgeValidationError("login-item.item requires 'app' or 'runtime'");
  }
  return planLoginItem(loginItemHost(), { background: backgroundEnabled(), item });
}
