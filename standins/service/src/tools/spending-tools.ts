import { z } from 'zod';
import { day } from '../wealth/routes/fields.ts';
import { limit } from './books/fields.ts';
import { readingTool } from './tool.ts';

const spending = readingTool({
  name: 'wealth_spending',
  description:
    'Money out and in over a period, from connected banks, by category or by merchant. hasData false means that no ' +
    'bank is connected, not that nothing was spent.',
  input: {
    granularity: z.enum(['week', 'month', 'year']).optional().describe('month when left out.'),
    anchor: day.optional().describe('A day inside the period; today when left out.'),
    from: day.optional().describe('With to: a period of its own.'),
    to: day.optional(),
    accounts: z.array(z.string().max(200)).max(50).optional().describe('Only these bank accounts, by id.'),
    group_by: z.enum(['category', 'merchant']).default('category'),
    limit: limit(10, 100),
  },
  // No bank stands behind this service, so there are no transactions.
  read: (call, input) => ({
    hasData: false,
    message: 'No bank is connected, so there is no spending to show.',
    baseCurrency: call.book().baseCurrency,
    totals: { spent: '0', income: '0', saved: '0', previousSpent: '0' },
    groupBy: input.group_by,
    groups: [],
  }),
});

export const SPENDING_TOOLS = [spending];
