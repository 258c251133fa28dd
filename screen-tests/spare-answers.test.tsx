// The service may send less than its stand-in does. Then a page may say less, but nothing that is false.
import { act } from '@testing-library/react';
import { describe, expect, it } from 'vitest';
import { type RouteEntry, routeTable, thisBuild } from '../src/renderer/route-table.ts';
import type { Unpromised } from './cut-answer.ts';
import { type OpenScreen, openScreen, toasts } from './open-screen.tsx';

interface Page {
  headings: string[];
  texts: string[];
}

type Visitor = 'nora' | 'olga';

/** Cards that are drawn only where there is something to show. Null may say that there is nothing. */
const CARDS_OF_SOMETHING = [
  'Your Enable Banking app',
  'Where the AI money goes',
  'By type of usage',
  'Top spenders',
];

const isFailure = (text: string) => /could ?n[o']t|went wrong|try again/i.test(text);
const isFigure = (text: string) => /\d.*(\p{Sc}|%)|\p{Sc}.*\d/u.test(text);

const isScreen = ({ inBuild = true, leadsTo }: RouteEntry) => inBuild && !leadsTo;

/** Every page that the person can reach. The terminal alone asks nothing of the service. */
async function addressesFor(as: Visitor, client: OpenScreen['client']) {
  const idsAt = async (path: string) =>
    (await client.get<{ items: { id: string }[] }>(path)).body.items.map(({ id }) => id);
  const details: Record<string, string[]> = {
    '/holdings/$id': await idsAt('/wealth/holdings?status=ACTIVE&limit=100'),
    '/notifications/$id': await idsAt('/notifications?limit=10&offset=0'),
  };
  return routeTable(thisBuild)
    .filter((route) => isScreen(route) && route.path !== '/terminal')
    .filter(({ path }) => path.startsWith('/admin') === (as === 'olga'))
    .flatMap(({ path }) => details[path]?.map((id) => path.replace('$id', id)) ?? path);
}

async function readPages(as: Visitor, unpromised?: Unpromised) {
  const app = await openScreen('/settings', { as, unpromised, now: '2026-12-29T12:00:00Z' });
  const pages = new Map<string, Page>();
  for (const address of await addressesFor(as, app.client)) {
    await act(() => app.goTo(address));
    await settle(app);
    pages.set(address, readPage());
    if (address.startsWith('/holdings/')) continue; // their tabs cut one chart, which asks for nothing more
    for (const tab of document.querySelectorAll(
      'main :is([role=tab][aria-selected=false], [role=toolbar] [aria-pressed=false])',
    )) {
      if (!tab.isConnected) continue; // it was part of another tab
      await app.user.click(tab);
      await settle(app);
      pages.set(`${address}, ${tab.textContent}`, readPage());
    }
  }
  expect(toasts()).toEqual([]);
  return pages;
}

/** Waits until a page has all that it asks for. An answer may lead to the next question. */
async function settle({ requests, queryClient }: OpenScreen) {
  const isBusy = () =>
    requests.some(({ isOpen }) => isOpen) ||
    queryClient.isFetching() > 0 ||
    document.querySelector('main :is([aria-busy=true], [data-slot=skeleton])');
  for (let quiet = 0; quiet < 3; quiet = isBusy() ? 0 : quiet + 1) {
    await act(() => new Promise((resolve) => setTimeout(resolve, 10)));
  }
}

function readPage(): Page {
  const main = document.querySelector('main') as HTMLElement;
  const texts: string[] = [];
  const nodes = document.createTreeWalker(main, NodeFilter.SHOW_TEXT);
  while (nodes.nextNode()) texts.push(nodes.currentNode.textContent ?? '');
  return { texts, headings: [...main.querySelectorAll('h1, h2, h3')].map((heading) => heading.textContent) };
}

describe.each<Visitor>(['nora', 'olga'])('%s', (as) => {
  let whole = new Map<string, Page>();

  it('opens every page', async () => {
    whole = await readPages(as);
    expect([...whole].filter(([, { texts }]) => texts.some(isFailure))).toEqual([]);
  });

  it.each<Unpromised>(['missing', 'null', 'bare'])(
    'misses no card and reads no other figure where what is not promised is %s',
    async (unpromised) => {
      const faults = [...(await readPages(as, unpromised))].flatMap(([address, { headings, texts }]) => {
        const full = whole.get(address);
        const missing = full?.headings.filter((card) => ![...headings, ...CARDS_OF_SOMETHING].includes(card));
        const untrue = texts.filter(
          (text) => isFailure(text) || (isFigure(text) && !full?.texts.includes(text)),
        );
        return missing?.length === 0 && untrue.length === 0 ? [] : { address, missing, untrue };
      });
      expect(faults).toEqual([]);
    },
  );
});
