import { cleanup, renderHook } from '@testing-library/react';
import { useEffect, useState } from 'react';
import { afterEach, expect, it } from 'vitest';
import { useWorkspaceKeyChange } from './use-workspace-key-change.ts';
import { workspaceKey } from './workspace-key.ts';

afterEach(cleanup);

it('resets before the other workspace is drawn, and not on the way through an unsettled moment', () => {
  const [a, b] = ['a', 'b'].map((organizationId) => workspaceKey({ organizationId, projectId: null }));
  const drawn: string[] = [];
  const { rerender } = renderHook((key?: string) => {
    const [resets, setResets] = useState(0);
    useWorkspaceKeyChange(key ?? null, () => setResets(resets + 1));
    useEffect(() => void drawn.push(`${key} ${resets}`));
  });
  for (const key of [a, undefined, a, b]) rerender(key);
  expect(drawn).toEqual(['undefined 0', 'a:- 1', 'undefined 1', 'a:- 1', 'b:- 2']);
});
