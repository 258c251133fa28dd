import { BridgeValidationError } from '../ipc-guards.ts';

const BINARY_NAME = /^[a-zA-Z0-9][a-zA-Z0-9._-]*$/;

/** The name becomes a segment of a path: it must neither leave its folder nor read as an option. */
export function validateBinaryName(value: string) {
  if (!BINARY_NAME.test(value)) {
    throw new BridgeValidationError(`spawned binary must match ${BINARY_NAME.source}: ${value}`);
  }
}
