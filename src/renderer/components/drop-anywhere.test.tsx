import { stagePendingFiles, takePendingFiles } from '@orvelle/app-core/chat/pending-files.ts';
import { createTestHost } from '@orvelle/ui/components/wealth/test-host.tsx';
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { DropAnywhere } from './drop-anywhere.tsx';

afterEach(cleanup);

it.each([
  ['the workspace stays', 1],
  ['the workspace is switched', 0],
  ['the reader signs out', 0],
])('when %s, %i dropped files still wait', (event, waiting) => {
  const { wrapper, switchWorkspace } = createTestHost();
  const { unmount } = render(<DropAnywhere />, { wrapper });
  stagePendingFiles([new File(['1'], 'statement.pdf')]);
  if (event === 'the reader signs out') unmount();
  else act(() => switchWorkspace(event === 'the workspace stays' ? 'home' : 'firm'));
  expect(takePendingFiles()).toHaveLength(waiting);
});
