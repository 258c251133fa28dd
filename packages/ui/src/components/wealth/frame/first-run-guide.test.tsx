import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { createTestHost } from '../test-host.tsx';
import { AddHoldingActions } from './add-holding-actions.tsx';
import { FirstRunGuide } from './first-run-guide.tsx';

const BY_HAND = ['Add one by hand', 'Add holding'];
const editorWithoutAi = { org: { membersUseAiCredits: false }, workspace: { role: 'admin' } };

const controls = () => [...document.querySelectorAll('a, button')].map(({ textContent }) => textContent);

function show(options: Parameters<typeof createTestHost>[0]) {
  const { wrapper } = createTestHost(options);
  const waysIn = (
    <>
      <FirstRunGuide />
      <AddHoldingActions />
    </>
  );
  return render(waysIn, { wrapper });
}

afterEach(cleanup);

it.each([
  [
    'an owner',
    {},
    [
      'Connect your AI',
      'Use the built-in assistant',
      'Add a screenshot',
      'Add one by hand',
      'Tell the assistant',
      'Add holding',
    ],
  ],
  ['an editor who may not use AI', { answer: () => editorWithoutAi }, ['Connect your AI', ...BY_HAND]],
  ['a viewer', { role: 'member' as const }, []],
])('the ways in for %s', async (_, options, ways) => {
  show(options);
  await waitFor(() => expect(controls()).toEqual(ways));
});

it('tells a viewer who adds the holdings', async () => {
  show({ role: 'member' });
  await screen.findByRole('heading', { name: 'Nothing in this workspace yet' });
  expect(screen.getAllByRole('note')).toHaveLength(2);
});

it('says no word of an assistant where there is none', () => {
  const { container } = show({ hasAssistant: false });
  expect(controls()).toEqual(BY_HAND);
  expect(container.textContent).not.toMatch(/assistant|AI|balance/);
});
