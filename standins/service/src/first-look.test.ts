import { expect, it } from 'vitest';
import { startService } from './service.ts';

it('answers the household’s net worth to the cent, its debts and shares counted', async () => {
  const service = await startService();
  const answer = await fetch(`${service.origin}/api/wealth/portfolio`);
  expect(await answer.json()).toMatchObject({ baseCurrency: 'EUR', netWorth: { base: '934530.87' } });
  await service.close();
});
