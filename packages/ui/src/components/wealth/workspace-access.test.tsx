import { act, cleanup, render, renderHook, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { createTestHost } from './test-host.tsx';
import { ChatAccessGate, useWorkspaceAccess } from './workspace-access.tsx';
import { useWorkspaceStance } from './workspace-stance.ts';

const settings = (role: string, membersUseAiCredits?: boolean) => ({
  org: { membersUseAiCredits },
  workspace: { isPersonal: false, role },
});

/** A host whose settings are answered by hand, in any order. */
function slowHost() {
  const answers: ((answer: unknown) => void)[] = [];
  const host = createTestHost({ answer: () => new Promise((resolve) => answers.push(resolve)) });
  async function answer(index: number, body: unknown) {
    await act(async () => {
      answers[index]?.(body);
      await new Promise((resolve) => setTimeout(resolve));
    });
  }
  return { ...host, answer };
}

afterEach(cleanup);

it.each([
  ['owner', false, { readOnly: false, canUseAi: true, isOwner: true }],
  ['admin', false, { readOnly: false, canUseAi: false, isOwner: false }],
  ['admin', undefined, { readOnly: false, canUseAi: true, isOwner: false }],
  ['member', true, { readOnly: true, canUseAi: true, isOwner: false }],
])("what the role %s is offered, with members' AI %s", async (role, membersUseAi, access) => {
  const { wrapper } = createTestHost({ answer: () => settings(role, membersUseAi) });
  const { result } = renderHook(() => [useWorkspaceStance()?.role, useWorkspaceAccess()], { wrapper });
  await waitFor(() => expect(result.current).toEqual([role, access]));
});

it('asks once for any number of readers, and again when the window comes back', async () => {
  const { wrapper, requests, answer } = slowHost();
  const readers = Array.from({ length: 50 }, () => renderHook(useWorkspaceStance, { wrapper }));
  const roles = () => [...new Set(readers.map(({ result }) => result.current?.role))];
  await answer(0, settings('admin'));
  await waitFor(() => expect(roles()).toEqual(['admin']));

  act(() => void window.dispatchEvent(new Event('focus')));
  expect(roles()).toEqual([undefined]);
  await answer(1, settings('member'));
  await waitFor(() => expect(roles()).toEqual(['member']));
  expect(requests).toHaveLength(2);
});

it("offers the same while the window's return reads the stance again, and all after a switch", async () => {
  const { wrapper, switchWorkspace, answer } = slowHost();
  const { result } = renderHook(useWorkspaceAccess, { wrapper });
  await answer(0, settings('member'));
  await waitFor(() => expect(result.current.readOnly).toBe(true));
  act(() => void window.dispatchEvent(new Event('focus')));
  expect(result.current.readOnly).toBe(true);
  await answer(1, settings('admin'));
  await waitFor(() => expect(result.current).toMatchObject({ readOnly: false, isOwner: false }));
  act(() => switchWorkspace('firm'));
  expect(result.current.isOwner).toBe(true);
});

it('reads anew at every switch, and drops the answers for workspaces that were left', async () => {
  const { wrapper, switchWorkspace, answer } = slowHost();
  const { result } = renderHook(useWorkspaceStance, { wrapper });
  act(() => switchWorkspace('firm'));
  act(() => switchWorkspace('home'));
  await answer(2, settings('member'));
  await answer(0, settings('owner'));
  await answer(1, settings('admin'));
  await waitFor(() => expect(result.current?.role).toBe('member'));
});

it.each([
  ['a refusal', new Response(null, { status: 500 })],
  ["a gateway's page", new Response('<p>Back soon</p>')],
])('offers everything after %s, and lets the next reader try again', async (_, failure) => {
  const { wrapper, answer } = slowHost();
  const { result } = renderHook(useWorkspaceAccess, { wrapper });
  await answer(0, failure);
  expect(result.current).toEqual({ readOnly: false, canUseAi: true, isOwner: true });

  renderHook(useWorkspaceAccess, { wrapper });
  await answer(1, settings('member'));
  await waitFor(() => expect(result.current.readOnly).toBe(true));
});

it('asks nothing before the reader is known', () => {
  const { wrapper, requests } = createTestHost({ useSessionUser: () => null });
  renderHook(useWorkspaceStance, { wrapper });
  expect(requests).toEqual([]);
});

it('names the owner only when it was the owner who closed the chat', async () => {
  const gate = <ChatAccessGate>The chat</ChatAccessGate>;
  const withoutAssistant = render(gate, { wrapper: createTestHost({ hasAssistant: false }).wrapper });
  expect(withoutAssistant.container.textContent).toBe('');
  withoutAssistant.unmount();

  render(gate, { wrapper: createTestHost({ answer: () => settings('admin', false) }).wrapper });
  expect((await screen.findByRole('note')).textContent).toContain('Its owner has turned off AI');
  expect(screen.queryByText('The chat')).toBeNull();
});
