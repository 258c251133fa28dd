import { dec } from '@orvelle/wealth/decimal.ts';
import { z } from 'zod';
import { invalid } from '../../refusal.ts';
import { isListed, type ListedEntry } from '../../wealth/ledger/entry.ts';
import type { Holding } from '../../wealth/ledger/holding.ts';
import { worthOn } from '../../wealth/ledger/worth.ts';
import { kindOf } from '../../wealth/reads/activity.ts';
import { bookWithout } from '../../wealth/reads/as-if.ts';
import { dateInWords, moneyInWords } from '../../wealth/writes/desk.ts';
import { confirm } from '../../wealth/writes/standing.ts';
import { entriesTool, keyedTool } from './books-write.ts';
import { differences, targetOf } from './differences.ts';
import { holdingFields, optionalKey } from './fields.ts';
import { activeHoldingNamed, holdingAskedFor } from './find.ts';
import { labelOf } from './record.ts';

export const wealthConfirm = entriesTool({
  name: 'wealth_confirm',
  description: 'Records that the user says a value is still right, so that it is no longer due.',
  input: { ...holdingFields, idempotency_key: optionalKey },
  decide(desk, input) {
    const holding = activeHoldingNamed(desk.book, holdingAskedFor(input));
    const { native, contents } = worthOn(desk.book, holding, desk.today);
    if (!native && contents.length === 0)
      throw invalid('This holding has no value yet. Say what it is worth.');
    return {
      drafts: confirm(desk, holding).drafts,
      items: [
        {
          label: 'Still correct',
          target: targetOf(desk.book, holding),
          after: native ? moneyInWords(native, holding.currency) : undefined,
        },
      ],
      answer: () => ({ name: holding.name, holdingId: holding.id, confirmedOn: desk.localToday }),
    };
  },
});

function entryInWords(holding: Holding, entry: ListedEntry) {
  const told = entry.amount ?? entry.stated?.value;
  const sum = told ? ` ${moneyInWords(dec(told), holding.currency)}` : '';
  return `${labelOf(kindOf(holding, entry))}${sum}, ${dateInWords(entry)}`;
}

export const wealthUndo = keyedTool({
  name: 'wealth_undo',
  description: 'Takes back all that one write did, within 30 days.',
  input: {
    receipt_id: z.string().trim().max(200).describe('From the write, or from wealth_get.'),
    idempotency_key: optionalKey,
  },
  plan(call, { receipt_id }) {
    const { id: workspaceId } = call.workspace();
    call.ledger.demandUndoable(workspaceId, receipt_id);
    const book = call.book();
    const touched = book.holdings.filter(({ entries }) =>
      entries.some(({ receiptId }) => receiptId === receipt_id),
    );
    const bookAfter = bookWithout(book, receipt_id);
    const items = touched.flatMap((holding) => {
      const target = targetOf(book, holding);
      const after = bookAfter.find(holding.id);
      if (!after) return { label: 'Undo', target, after: 'Removed from the books' };
      const entries = holding.entries
        .filter(isListed)
        .filter(({ receiptId }) => receiptId === receipt_id)
        .map((entry) => entryInWords(holding, entry))
        .join('; ');
      return [
        { label: 'Undo', target, before: entries || undefined },
        ...differences(book, call.today, holding, after, bookAfter),
      ];
    });
    return {
      items,
      commit() {
        call.ledger.store.undo(workspaceId, receipt_id, call.clock.now().toISOString());
        const name = touched.length === 1 ? touched[0]?.name : undefined;
        return { ok: true, undone: true, receipt_id, name, changedHoldings: touched.length };
      },
    };
  },
});
