import { afterEach, describe, expect, it, vi } from 'vitest';
import { createNotificationsController, type NotificationsController } from './notifications-controller.ts';
import { createNotificationsStore } from './notifications-store.ts';
import { createTestInbox } from './test-inbox.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function setUp(backlog = { seen: 25, unseen: 2 }) {
  const inbox = createTestInbox(backlog);
  const store = createNotificationsStore();
  const opened: string[] = [];
  const create = () =>
    createNotificationsController({ store, ...inbox.seam, navigateToNotification: (id) => opened.push(id) });
  return {
    inbox,
    store,
    opened,
    create,
    controller: create(),
    toasted: () => inbox.shown.map(({ title }) => title),
    heldIds: () => store.getState().notifications.map(({ id }) => id),
    counts: () => [store.getState().unseenCount, store.getState().previousUnseenCount],
  };
}

async function seeded() {
  const run = setUp();
  await run.controller.initializeToastTracking();
  return run;
}

describe('arrivals', () => {
  it('toasts each once, however many polls see the rise, and never the backlog', async () => {
    const { inbox, controller, create, toasted, counts } = await seeded();
    inbox.add(2);
    await Promise.all([controller.fetchUnseenCount(), create().fetchUnseenCount()]);
    await controller.fetchUnseenCount();
    expect(toasted()).toEqual(['No. 28', 'No. 29']);
    expect(counts()).toEqual([4, 4]);
  });

  it('polls on one timer, and reads no list while the count stands', async () => {
    vi.useFakeTimers();
    const { inbox, controller } = setUp();
    controller.startPolling();
    controller.startPolling();
    await vi.advanceTimersByTimeAsync(89_999);
    controller.stopPolling();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(inbox.calls).toEqual(['unseenCount', 'unseenCount']);
  });

  it('notices one that brings the count back to where it was', async () => {
    const { inbox, controller, toasted } = await seeded();
    await controller.markAsSeen(['27']);
    inbox.add(1);
    await controller.fetchUnseenCount();
    expect(toasted()).toEqual(['No. 28']);
  });

  it('looks at the newest ten only, and starts over in silence at 500 known ids', async () => {
    const { inbox, store, controller } = await seeded();
    inbox.add(12);
    await controller.fetchUnseenCount();
    expect(inbox.shown).toHaveLength(10);

    while (store.knownNotificationIds.size < 500)
      store.knownNotificationIds.add(`old-${store.knownNotificationIds.size}`);
    inbox.add(1);
    await controller.fetchUnseenCount();
    expect(inbox.shown).toHaveLength(10);
    expect([...store.knownNotificationIds]).toEqual(inbox.ids().slice(0, 10));
  });

  it('takes the first count for the baseline when the seed failed', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const { inbox, store, controller, toasted, counts } = setUp();
    inbox.faults.list = 'disconnect';
    await controller.initializeToastTracking();
    expect(store.getState()).toMatchObject({ isToastInitialized: true, previousUnseenCount: null });
    delete inbox.faults.list;
    await controller.fetchUnseenCount();
    expect([toasted(), counts()]).toEqual([[], [2, 2]]);
  });

  it('describes one by its text, cut after the tags are gone, and opens it marked as seen', async () => {
    const { inbox, controller, opened, counts } = await seeded();
    inbox.add(1, { message: `<p class="${'x'.repeat(90)}">${'a'.repeat(78)}</p><p>😀 more</p>` });
    await controller.fetchUnseenCount();
    expect(inbox.shown[0]?.description).toBe(`${'a'.repeat(78)}...`);
    await inbox.shown[0]?.onAction();
    expect([opened, counts()]).toEqual([['28'], [2, 2]]);
  });
});

it.each<[string, number, (controller: NotificationsController) => Promise<unknown>]>([
  ['an unseen id named twice', 1, (controller) => controller.markAsSeen(['27', '27'])],
  ['a seen row', 2, (controller) => controller.markAsSeen(['25'])],
  ['more ids than it counts, none held', 0, (controller) => controller.markAsSeen(['1', '2', '3'])],
  ['deleting an unseen row', 1, (controller) => controller.dismissNotification('27')],
  ['deleting a seen row', 2, (controller) => controller.dismissNotification('25')],
  ['deleting one that is not held', 2, (controller) => controller.dismissNotification('1')],
])('%s leaves a count and a baseline of %i', async (_what, count, act) => {
  const { controller, counts } = await seeded();
  await controller.fetchNotifications();
  await act(controller);
  expect(counts()).toEqual([count, count]);
});

it('keeps its rows and count when the service refuses', async () => {
  const { inbox, store, controller } = await seeded();
  await controller.fetchNotifications();
  const before = store.getState();
  Object.assign(inbox.faults, {
    list: 'refuse',
    unseenCount: 'refuse',
    markSeen: 'refuse',
    dismiss: 'refuse',
  });
  await controller.fetchUnseenCount();
  await controller.markAsSeen('all');
  expect(await controller.dismissNotification('27')).toBe(false);
  expect(await controller.fetchNotifications()).toBeNull();
  expect(store.getState()).toEqual({ ...before, hasFailed: true });
});

describe('late answers', () => {
  it.each<[string, (controller: NotificationsController) => Promise<unknown>]>([
    ['the seed', (controller) => controller.initializeToastTracking()],
    ['a list read', (controller) => controller.fetchNotifications()],
    ['a poll', (controller) => controller.fetchUnseenCount()],
    ['marking as seen', (controller) => controller.markAsSeen('all')],
    ['a deletion', (controller) => controller.dismissNotification('27')],
  ])('%s of an account that has left does not touch the next', async (_what, ask) => {
    const { inbox, store, controller } = setUp();
    const release = inbox.holding(() => ask(controller));
    store.reset();
    const next = store.getState();
    await release();
    expect(store.getState()).toBe(next);
    expect(store.knownNotificationIds.size).toBe(0);
  });

  it('toasts nothing of an account that left during the check for arrivals', async () => {
    const { inbox, store, controller, toasted, heldIds } = await seeded();
    inbox.add(1);
    const { list } = inbox.seam.client;
    inbox.seam.client.list = (page) => list(page).finally(store.reset);
    await controller.fetchUnseenCount();
    expect([toasted(), heldIds(), store.getState().unseenCount]).toEqual([[], [], 0]);
  });

  it('does not bring the badge back with a count from before all was seen', async () => {
    const { inbox, controller, counts } = await seeded();
    const release = inbox.holding(controller.fetchUnseenCount);
    await controller.markAsSeen('all');
    await release();
    expect(counts()).toEqual([0, 0]);
  });

  it('does not append a page behind rows that the bell has replaced', async () => {
    const { inbox, controller, heldIds } = await seeded();
    await controller.fetchNotifications();
    const release = inbox.holding(() => controller.fetchNotifications({ offset: 20, append: true }));
    await controller.fetchNotifications({ limit: 10 });
    await release();
    expect(heldIds()).toEqual(inbox.ids().slice(0, 10));
  });

  it('skips no row when a deletion is answered while the next page is on its way', async () => {
    const { inbox, store, controller, heldIds } = await seeded();
    await controller.fetchNotifications();
    const releaseDeletion = inbox.holding(() => controller.dismissNotification('27'));
    const releasePage = inbox.holding(() => controller.fetchNotifications({ offset: 20, append: true }));
    await releaseDeletion();
    await releasePage();
    expect(heldIds()).toEqual(inbox.ids());
    expect(store.getState()).toMatchObject({ total: 26, isLoading: false, hasFailed: false });
  });
});

it.each([1, 12])('holds the head of the list without a gap after %i arrivals', async (count) => {
  const { inbox, controller, heldIds } = await seeded();
  await controller.fetchNotifications();
  inbox.add(count);
  await controller.fetchUnseenCount();
  expect(heldIds()).toEqual(inbox.ids().slice(0, count === 1 ? 21 : 10));
});
