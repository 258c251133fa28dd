import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { type ApiRoutes, apiAnswers } from '../api/api-routes.ts';
import { createApiClient } from '../api/create-api-client.ts';
import { fetchBillingStatus } from './billing-reads.ts';
import { refreshBilling } from './billing-refresh.ts';
import { useBilling } from './use-billing.ts';

afterEach(cleanup);

const funded = (credits: unknown, more?: object) =>
  Response.json({ entityId: 'nora', isActive: true, hasCredits: true, credits, ...more });

function mount() {
  const reads: { resolve(response: Response): void; status: Promise<unknown> }[] = [];
  const onUnauthorized = vi.fn();
  const frames: unknown[] = [];
  function fetchStatus() {
    const { promise, resolve } = Promise.withResolvers<Response>();
    const status = fetchBillingStatus(createApiClient<ApiRoutes>('', () => promise, apiAnswers));
    reads.push({ resolve, status });
    return status;
  }
  const { result, rerender } = renderHook(
    (organizationId) => {
      const billing = useBilling({
        fetchStatus,
        onUnauthorized,
        userId: 'nora',
        organizationId,
        isSessionPending: false,
      });
      frames.push([organizationId, billing.credits]);
      return billing;
    },
    { initialProps: 'home' },
  );
  const answer = (read: number, response: Response) =>
    act(async () => {
      reads[read]?.resolve(response);
      await reads[read]?.status.catch(() => {});
    });
  return { result, switchTo: rerender, answer, onUnauthorized, frames };
}

it.each([
  ['a failure', new Response(null, { status: 500 })],
  ['a refusal sent as a success', Response.json({ error: 'no' })],
  ['a payer without a name', funded(0, { fundedBy: { userId: 'jonas' } })],
  ['half an answer', new Response('{"entityId":')],
])('keeps the balance through %s', async (_case, response) => {
  const { result, answer, onUnauthorized } = mount();
  await answer(0, funded('12.5'));
  act(refreshBilling);
  expect(result.current).toMatchObject({ credits: 12.5, isLoading: false });
  await answer(1, response);
  expect(result.current).toMatchObject({ credits: 12.5, isLoading: false });
  expect(onUnauthorized).not.toHaveBeenCalled();
});

it('keeps no balance for a dead session, and reports it', async () => {
  const { result, answer, onUnauthorized } = mount();
  await answer(0, funded(3));
  act(refreshBilling);
  await answer(1, new Response(null, { status: 401 }));
  expect(result.current).toMatchObject({ credits: null, hasCredits: false, isLoading: false });
  expect(onUnauthorized).toHaveBeenCalledOnce();
});

it("never shows a workspace beside another one's money", async () => {
  const { result, switchTo, answer, frames } = mount();
  await answer(0, funded(3));
  act(refreshBilling);
  switchTo('firm');
  await answer(1, funded(3));
  expect(result.current).toMatchObject({ credits: null, isLoading: true });

  await answer(2, funded(null, { fundedBy: { userId: 'maja', name: 'Maja' } }));
  expect(result.current).toMatchObject({ credits: null, fundedBy: { name: 'Maja' }, isLoading: false });
  expect(frames).not.toContainEqual(['firm', 3]);
});
