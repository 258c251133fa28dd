import type { Story } from './story.ts';

/** What one person keeps apart from the household's books. */
export function tellPersonal({ open, record, ago }: Story, owner: string) {
  open(ago(8), `${owner}-account`, { type: 'checking-account', name: 'Own account', value: '2480.50' });
  record(ago(0, 6), `${owner}-account`, { action: 'valuation', amount: '3125.80' });
  open(ago(5), `${owner}-watch`, { type: 'luxury-watch', name: 'Wristwatch', value: '1900' });
}

/** A small firm that has left things open: a rate, a price and a value are missing. */
export function tellFirm({ open, record, ago }: Story) {
  open(ago(12), 'firm-account', { type: 'checking-account', name: 'Business account', value: '48200' });
  record(ago(0, 3), 'firm-account', { action: 'valuation', amount: '56340.75' });
  open(ago(10), 'firm-loan', { type: 'business-term-loan', name: 'Start-up loan', value: '30000' });
  record(ago(0, 9), 'firm-loan', { action: 'repay', amount: '7500' });
  open(ago(0, 20), 'firm-deposit', { type: 'term-deposit-cd', name: 'Tax reserve', value: '15000' });
  open(ago(0, 15), 'firm-shares', {
    type: 'common-stock',
    name: 'Cooperative shares',
    quantity: '40',
    value: '2200',
  });
  open(ago(0, 12), 'firm-prints', { type: 'print-edition', name: 'Office prints' });
  open(ago(0, 5), 'firm-hanoi', {
    type: 'invoice-receivable',
    name: 'Invoice, Hanoi client',
    value: '86000000',
    currency: 'VND',
  });
}
