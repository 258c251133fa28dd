import { addMonths } from '@orvelle/wealth/calendar.ts';
import type { InvestmentsSummary } from '@orvelle/wealth/wire/investments.ts';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { NOW, write } from '../dashboard/dashboard-page.ts';
import { card, chooseSegment, start } from '../harness/controls.ts';
import { launchSignedIn, type SignedIn } from '../harness/launch-signed-in.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';

const euros = (amount: string | null | undefined, digits = 2) =>
  Number(amount).toLocaleString('en', { style: 'currency', currency: 'EUR', maximumFractionDigits: digits });

let app: SignedIn;
const main = () => app.page.getByRole('main');

async function openInvestments(person: 'nora' | 'emil') {
  app = await launchSignedIn(person, { now: NOW });
  await app.page.getByRole('link', { name: 'Investments' }).click();
}

async function lastYear() {
  const to = NOW.toISOString().slice(0, 10);
  const { body } = await app.client.get<InvestmentsSummary>(
    `/wealth/investments?from=${addMonths(to, -12)}&to=${to}`,
  );
  return body;
}

describe('a household', () => {
  beforeAll(() => openInvestments('nora'));
  afterAll(() => app.close());

  it('shows the year as the service tells it', async () => {
    await chooseSegment(app.page, '1Y');
    const { estimatedIncome, averageReturn, income, contributions, needsRate, bySection } = await lastYear();
    await main()
      .getByText(`${euros(income.total)} received, from ${income.events} recorded payments.`)
      .waitFor();

    const hero = await main().locator('header').textContent();
    expect(hero).toContain(`${euros(estimatedIncome.perMonth)} a month`);
    expect(hero).toContain(
      `${euros(estimatedIncome.perYear, 0)} a year · ${estimatedIncome.rated} holdings with a rate`,
    );
    expect(hero).toContain(`${Number(averageReturn.percent).toFixed(1)}%${needsRate.length} without a rate`);
    expect(await card(app.page, 'Growth vs. contributions').textContent()).toContain(
      `You added${euros(contributions.contributedBase)}You took out${euros(contributions.withdrawnBase)}`,
    );
    expect(await card(app.page, 'Needs a rate').getByRole('link').allTextContents()).toEqual(
      needsRate.slice(0, 5).map(({ name }) => name),
    );

    const bars = card(app.page, 'Income over time').locator('.recharts-bar-rectangle');
    await expect.poll(() => bars.count()).toBe(income.points.length);
    await lookAtBothSizes(app.page, 'investments');

    const middle = income.points[5]!;
    await bars.nth(5).hover();
    await card(app.page, 'Income over time').getByText(euros(middle.amount), { exact: true }).waitFor();
    await chooseSegment(app.page, '%');
    await bars.nth(5).hover();
    const share = ((Number(middle.amount) / Number(income.total)) * 100).toFixed(1);
    await card(app.page, 'Income over time').getByText(`${share}%`, { exact: true }).waitFor();

    await card(app.page, 'By section')
      .getByRole('button', { name: /more section/ })
      .click();
    await expect
      .poll(() => card(app.page, 'By section').getByRole('listitem').count())
      .toBe(bySection.length);
  });

  it('takes a rate in place, and counts it from then on', async () => {
    const before = await lastYear();
    const row = card(app.page, 'Needs a rate').getByRole('listitem').filter({ hasText: 'Loan to Elin' });
    await row.getByRole('button', { name: 'Add rate' }).click();
    await app.page.getByRole('textbox').fill('12');
    await app.page.keyboard.press('Enter');
    await row.waitFor({ state: 'detached' });
    await app.page.getByRole('dialog').waitFor({ state: 'detached' });
    await app.page.keyboard.press('Shift+Tab');
    await card(app.page, 'Needs a rate').locator(':focus').waitFor();
    // The rate adds 12 % a year on the 6,500 that are still lent, which is 65 a month.
    await main()
      .getByText(`${euros(String(Number(before.estimatedIncome.perMonth) + 65))} a month`)
      .waitFor();
  });

  it('keeps its figures, under their own range, when another cannot be read', async () => {
    const sections = await card(app.page, 'By section').textContent();
    await app.control.fault({ path: '/wealth/investments', effect: 'refuse', status: 500, times: 'always' });
    await chooseSegment(app.page, '3M');
    await main().getByText('These figures could not be refreshed just now.').waitFor();
    expect(await card(app.page, 'By section').textContent()).toBe(sections);

    await app.page.reload();
    await main().getByRole('button', { name: 'Try again' }).waitFor();
    expect(await card(app.page, 'By section').textContent()).toContain('this year');
    await lookAt(app.page, 'investments-cached');
    await app.control.order('clear-faults');
    await main().getByRole('button', { name: 'Try again' }).click();
    await card(app.page, 'By section').getByText('3 months').first().waitFor();
  });
});

it('keeps the average return readable while no holding has a rate', async () => {
  const { page } = await start('emil', {
    now: NOW,
    prepare: ({ client }) =>
      write(client, '/wealth/holdings', { type: 'private-company-shares', value: '900' }),
  });
  await page.getByRole('link', { name: 'Investments' }).click();
  const [label, panelButton] = await Promise.all(
    [page.getByText('Average return'), page.locator('[data-floats-over-page]')].map((each) =>
      each.boundingBox(),
    ),
  );
  expect(label!.y).toBeGreaterThan(panelButton!.y + panelButton!.height);
  await lookAtBothSizes(page, 'investments-unrated');
});

describe('an empty book', () => {
  beforeAll(() => openInvestments('emil'));
  afterAll(() => app.close());

  it('says what will appear, and leads to the first holding', async () => {
    await main().getByText('Nothing to earn from yet').waitFor();
    await lookAt(app.page, 'investments-empty');
    await main().getByRole('button', { name: 'Add holding' }).click();
    await app.page.getByPlaceholder('Tell me what you own').and(app.page.locator(':focus')).waitFor();
  });
});
