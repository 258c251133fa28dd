import { afterAll, beforeAll, expect, it, onTestFinished } from 'vitest';
import { toasts } from '../harness/controls.ts';
import { takePicture } from '../harness/look.ts';
import { type Book, type HoldingName, openBook } from './book.ts';

// All tests use the same book, one after the other.
let book: Book;
beforeAll(async () => {
  book = await openBook();
});
afterAll(() => book.close());

const spoil = (name: HoldingName, call: string, effect: 'drop' | 'hold') =>
  book.control.fault({ path: `${book.pathOf(name)}/${call}`, effect });

const isHeld = () => expect.poll(async () => (await book.control.state()).heldAnswers).toBe(1);

const entries = async (name: HoldingName, kind: string) =>
  (await book.onRecord(name)).recentActivity.filter((row) => row.kind === kind).length;

async function startRecording(name: HoldingName, action: string, amount: string) {
  await book.open(name);
  await book.press('Record value');
  await book.choose(action);
  await book.fill({ Amount: amount });
}

it('makes one entry when the answer is lost and Record is pressed again', async () => {
  await startRecording('Savings', 'Paid money in', '100');
  await spoil('Savings', 'events', 'drop');
  await book.press('Record');
  await toasts(book.page, 'That may have been saved').waitFor();
  expect(await entries('Savings', 'DEPOSIT')).toBe(1);
  await book.submit('Record');
  await book.showsValue('€10,100.00');
  expect(await entries('Savings', 'DEPOSIT')).toBe(1);
});

it('shows what did land once the dialog is closed over a lost answer, though no stream tells of it', async () => {
  const alone = await openBook({ servesStream: false, announcesStream: false });
  onTestFinished(alone.close);
  await alone.page.setViewportSize({ width: 800, height: 560 });
  await alone.open('Savings');
  await alone.press('Record value');
  await alone.choose('Paid money in');
  await alone.fill({ Amount: '100' });
  await alone.control.fault({ path: `${alone.pathOf('Savings')}/events`, effect: 'drop' });
  await alone.press('Record');
  await toasts(alone.page, 'That may have been saved').waitFor();
  await takePicture(alone.page, 'record/lost-answer-small');

  const isUncovered = (button: Element) => {
    const { right, bottom } = button.getBoundingClientRect();
    return button.contains(document.elementFromPoint(right - 8, bottom - 8));
  };
  for (const name of ['Record', 'Cancel', 'Close'])
    expect(await alone.dialog.getByRole('button', { name }).evaluate(isUncovered), name).toBe(true);
  await alone.submit('Cancel');
  await alone.showsValue('€10,100.00');
});

it("says a refusal in the service's words, and records the mended figure", async () => {
  await startRecording('Mortgage', 'Paid some off', '50000');
  await book.press('Record');
  await toasts(book.page, 'You owe €5,000.00; a repayment cannot be more than that.').waitFor();
  expect(await book.dialog.getByRole('textbox', { name: 'Amount' }).inputValue()).toBe('50000');
  await book.fill({ Amount: '500' });
  await book.submit('Record');
  await book.showsValue('€4,500.00');
});

it('keeps two writes apart while the first is on its way, however often that was pressed', async () => {
  await startRecording('Savings', 'Fee charged', '10');
  await spoil('Savings', 'events', 'hold');
  for (let presses = 0; presses < 3; presses++) await book.page.keyboard.press('Enter');
  await isHeld();
  await book.submit('Cancel');
  await startRecording('Mortgage', 'Paid some off', '200');
  await book.submit('Record');
  await book.showsValue('€4,300.00');

  await book.control.order('release-answers');
  await toasts(book.page, '€10.00').waitFor();
  await book.showsValue('€4,300.00');
  await book.showsNetWorth('€25,790.00');
  expect(await entries('Savings', 'FEE')).toBe(1);
});

async function startSlowSale(quantity: string, rest: string) {
  await book.open('Gold');
  await book.openSale();
  await book.fill({
    'How many?': quantity,
    'What did it sell for?': '2000',
    'What is the rest worth now?': rest,
  });
  await book.choose('Savings');
  await spoil('Gold', 'sell', 'hold');
  await book.press('Record the sale');
  await isHeld();
}

it('finishes a sale whose dialog was closed, and leads to the money', async () => {
  await startSlowSale('1', '18000');
  await book.submit('Cancel');
  expect(await entries('Gold', 'SELL')).toBe(1);
  await book.control.order('release-answers');
  await toasts(book.page, 'Sold 1 troy oz of Gold').waitFor();
  await book.arrivesAt('Savings');
  await book.showsValue('€12,090.00');
});

it('stays in the workspace that was switched to while a sale was on its way', async () => {
  const sold = toasts(book.page, 'Sold 1 troy oz of Gold');
  await book.page.reload();
  await startSlowSale('1', '16000');
  expect(await entries('Gold', 'SELL')).toBe(2);

  await book.client.post('/auth/organization/create', { name: 'Workshop', slug: 'workshop' });
  // The page learns of the switch when its next request is refused. The event makes it send one.
  await book.page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await book.dialog.waitFor({ state: 'detached' });
  await book.page.getByRole('link', { name: 'Investments' }).click();
  await book.page.getByText('Nothing to earn from yet').waitFor();

  await book.control.order('release-answers');
  await sold.waitFor();
  await book.page.getByText('Nothing to earn from yet').waitFor();
  expect(book.page.url()).toMatch(/\/investments$/);
});
