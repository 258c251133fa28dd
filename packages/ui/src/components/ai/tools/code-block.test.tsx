import { waitFor } from '@testing-library/react';
import { expect, it } from 'vitest';
import { show } from '../test-view.tsx';
import { CodeBlock } from './code-block.tsx';
import './highlight-code.ts';

it.each([
  ['json', '{\n"a": "<b>"}'],
  ['yaml', 'b:\n  a: "<b>"'],
  ['shell', 'ls\necho "<b>"'],
] as const)(
  'numbers the lines of %s, plain and coloured, and takes none for markup',
  async (language, code) => {
    const { container } = show(<CodeBlock code={code} language={language} showLineNumbers />);
    const numbered = `1${code.replace('\n', '\n2')}`;
    expect(container.textContent).toBe(numbered);
    await waitFor(() => expect(container.querySelector('[style*=color]')).not.toBeNull(), {
      timeout: 60_000,
    });
    expect([container.textContent, container.querySelector('b')]).toEqual([numbered, null]);
  },
);
