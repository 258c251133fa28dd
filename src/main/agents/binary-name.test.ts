import { expect, it } from 'vitest';
import { validateBinaryName } from './binary-name.ts';

it.each(['a', 'A.b_c-1', 'a..b'])('accepts %j', (name) => {
  expect(() => validateBinaryName(name)).not.toThrow();
});

it.each(['', '..', '-x', 'a/b', 'a\\b', 'a b', 'a;b', 'é', 'a\n'])('refuses %j', (name) => {
  expect(() => validateBinaryName(name)).toThrow(
    `spawned binary must match ^[a-zA-Z0-9][a-zA-Z0-9._-]*$: ${name}`,
  );
});
