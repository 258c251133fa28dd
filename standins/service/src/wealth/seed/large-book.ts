import { scatter } from '../market/price-curve.ts';
import type { Opening, Story } from './story.ts';

const ACCOUNTS = 25;

/** Of every ten holdings one is priced daily, one is in another currency and one is a debt. */
const KINDS: Opening[] = [
  { type: 'savings-account', name: 'Savings', expectedAnnualReturn: '2.5' },
  { type: 'equity-etf', name: 'World fund', quantity: '120', attributes: { ticker: 'WRLD' } },
  { type: 'buy-to-let-residential', name: 'Let flat', expectedAnnualReturn: '3.8' },
  { type: 'checking-account', name: 'Dollar account', currency: 'USD' },
  { type: 'fine-art', name: 'Painting' },
  { type: 'fine-wine', name: 'Wine', quantity: '24' },
  { type: 'p2p-lending-position', name: 'Lending', expectedAnnualReturn: '7' },
  { type: 'private-company-shares', name: 'Company stake' },
  { type: 'classic-car', name: 'Classic car' },
  { type: 'personal-loan', name: 'Loan', expectedAnnualReturn: '4.9' },
];

/** Opened over the year before last, and each brought up to date in the last five weeks. */
export function tellLargeBook({ open, record, ago }: Story, size: number) {
  for (let index = 0; index < size; index++) {
    const kind = KINDS[index % KINDS.length]!;
    const id = `large-${index + 1}`;
    const value = Math.round(22_000 + 20_000 * scatter('value', index));
    open(ago(13, index % 330), id, {
      ...kind,
      name: `${kind.name} ${index + 1}`,
      value: String(value),
      known: { account: `Custody ${(index % ACCOUNTS) + 1}` },
    });
    const amount = String(Math.round(value * (1.05 + 0.1 * scatter('growth', index))));
    record(
      ago(0, index % 35),
      id,
      kind.attributes ? { action: 'buy', quantity: '5', amount: '560' } : { action: 'valuation', amount },
    );
  }
}
