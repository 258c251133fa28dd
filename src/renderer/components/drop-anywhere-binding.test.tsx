import { stagePendingFiles, takePendingFiles } from '@orvelle/app-core/chat/pending-files.ts';
import { requestSkillStart, useSkillStartRequest } from '@orvelle/app-core/chat/skill-start.ts';
import { createTestHost } from '@orvelle/ui/components/wealth/test-host.tsx';
import { act, cleanup, render, renderHook } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { DropAnywhere } from './drop-anywhere-binding.tsx';

afterEach(cleanup);

it.each([
  ['the workspace stays', 1],
  ['the workspace is switched', 0],
  ['the reader signs out', 0],
])('when %s, %i dropped files and skills still wait for a chat', (event, waiting) => {
  const { wrapper, switchWorkspace } = createTestHost();
  const { unmount } = render(<DropAnywhere />, { wrapper });
  const { result: skill } = renderHook(useSkillStartRequest);
  stagePendingFiles([new File(['1'], 'statement.pdf')]);
  act(() => requestSkillStart('find-savings', 'Find savings'));
  if (event === 'the reader signs out') unmount();
  else act(() => switchWorkspace(event === 'the workspace stays' ? 'home' : 'firm'));
  expect(takePendingFiles()).toHaveLength(waiting);
  expect(skill.current ? 1 : 0).toBe(waiting);
});
