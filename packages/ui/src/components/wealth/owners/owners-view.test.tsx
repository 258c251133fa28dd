import type { OwnerParty } from '@orvelle/wealth/wire/owners.ts';
import { screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { type Answerer, button, closed, field, showDialog } from '../test-dialog.tsx';
import { OwnersView } from './owners-view.tsx';

const UNKNOWN = { userId: null, sharePct: null, netWorth: null, band: null };
const PARTIES: OwnerParty[] = [
  { ...UNKNOWN, id: 'a', kind: 'TRUST', label: 'the family trust', band: '€1M+' },
  { ...UNKNOWN, id: 'b', kind: 'PERSON', label: 'Elin' },
  {
    ...UNKNOWN,
    id: 'c',
    kind: 'MEMBER',
    label: 'Nora L',
    userId: 'nora',
    sharePct: '62.4',
    netWorth: '1200.5',
  },
];

const show = (answer: Answerer) =>
  showDialog(() => <OwnersView parties={PARTIES} baseCurrency="EUR" />, answer);

it('lists the holder first, and leaves out what is not known', () => {
  show(() => undefined);
  expect(screen.getAllByRole('listitem').map((row) => row.textContent)).toEqual([
    'NLNora LYou62% share€1,200.50',
    'TFthe family trustTrust€1M+',
    'EElinPerson',
  ]);
});

it('keeps what was typed until it has been added', async () => {
  const answers = [new Response(null, { status: 400 }), {}];
  const { press, fill, choose, writes, toasts, onLanded } = show(({ method }) =>
    method === 'POST' ? answers.shift() : undefined,
  );
  await press('Add owner');
  await fill('Name', '  ');
  expect(button('Add owner').disabled).toBe(true);
  await fill('Name', ' Acme ');
  await choose('Entity');
  await press('Add owner');
  await press('Cancel');
  await closed();

  await press('Add owner');
  await press('Add owner');
  await closed();
  expect(writes()).toEqual(Array(2).fill({ kind: 'ENTITY', label: 'Acme' }));
  expect(toasts).toEqual(['error: We could not add that owner.', 'success: Owner added.']);
  expect(onLanded).toHaveBeenCalledOnce();
  await press('Add owner');
  expect(field('Name').value).toBe('');
});

it('closes over an owner in doubt, since a second press would add them twice', async () => {
  const { press, fill } = show(({ method }) =>
    method === 'POST' ? new Response(null, { status: 502 }) : undefined,
  );
  await press('Add owner');
  await fill('Name', 'Acme');
  await press('Add owner');
  await closed();
  await press('Add owner');
  expect(field('Name').value).toBe('Acme');
});
