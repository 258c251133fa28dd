import { dec } from '@orvelle/wealth/decimal.ts';
import { wealthRecord } from '../../../tools/books/record.ts';
import { wealthUpsert } from '../../../tools/books/upsert.ts';
import { readMoney } from '../../../wealth/typed/figures.ts';
import { type Found, search } from '../find-holding.ts';
import { ask, Halt, money, type Plan, plain, write } from '../plan.ts';

const IS_CASH = 'Cash inside it';
const LEAVE = 'Leave it as it is';

/**
 * Brings a pension that holds funds to the figure of its statement. It takes no figure of its own, but what
 * the statement shows beyond the funds may be cash.
 */
export function* restateWrapper({ id, name, value }: Found, amount: string): Plan {
  const currency = value.nativeCurrency;
  const stated = readMoney(amount, currency);
  const cashName = `Cash in ${name}`;
  const cash = (yield* search(cashName)).results.find(
    (found) => found.parentId === id && found.name === cashName,
  );
  if (value.native == null)
    throw new Halt(
      `${plain(name)} is worth what is inside it, and that has no value yet. I changed nothing.`,
    );
  if (stated.eq(value.native))
    throw new Halt(`${plain(name)} stands at **${money(value.native, currency)}** already.`);

  const invested = dec(value.native).minus(cash?.value.native ?? '0');
  const rest = stated.minus(invested);
  const standing = `is worth what it holds, and its investments come to ${money(invested.toFixed(), currency)} today`;
  const difference = money(rest.abs().toFixed(), currency);
  const unchanged =
    'I changed nothing. If units were bought or sold, or a value is out of date, tell me which.';
  if (rest.isNegative())
    throw new Halt(`${plain(name)} ${standing}: ${difference} more than your figure. ${unchanged}`);

  const answer = yield* ask(`${name} ${standing}. What is the other ${difference}?`, [
    { label: IS_CASH, description: 'Money that is not invested yet.' },
    { label: LEAVE },
  ]);
  if (answer !== IS_CASH) throw new Halt(unchanged);
  const held = { name: cashName, type: 'brokerage-sweep-cash', parent: id, currency, value: rest.toFixed() };
  yield* cash
    ? write(wealthRecord, { holding_id: cash.id, action: 'valuation', amount: rest.toFixed() })
    : write(wealthUpsert, held);

  // Prices may have moved while the card waited.
  const after = (yield* search(name)).results.find((found) => found.id === id)?.value.native;
  const total = after ? ` It now stands at **${money(after, currency)}**.` : '';
  return `Recorded ${difference} of cash in ${plain(name)}.${total}`;
}
