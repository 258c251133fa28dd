import { expect, it } from 'vitest';
import { toAdminUserRow } from './users.ts';

const FIGURES = { usedCredits: 3, costUsd: 2, revenueUsd: 0, profitUsd: -2 };

it.each([
  [null, { id: '', email: '', name: null, banned: null, emailVerified: false, createdAt: '', credits: 0 }],
  [
    { id: 7, name: '', role: 'auditor', banned: 'true', twoFactorEnabled: false, emailVerified: 1 },
    { id: '', name: null, role: 'auditor', banned: null, twoFactorEnabled: false, emailVerified: false },
  ],
  [
    { createdAt: new Date(0), banExpires: '', lastActiveAt: '2025-03-01T10:00:00Z', credits: '12.5' },
    {
      createdAt: '1970-01-01T00:00:00.000Z',
      banExpires: null,
      lastActiveAt: '2025-03-01T10:00:00Z',
      credits: 12.5,
    },
  ],
  [
    { economics: { ...FIGURES, costComplete: 'true', revenueOtherCurrency: true } },
    { economics: { ...FIGURES, costComplete: false, revenueOtherCurrency: true } },
  ],
  [{ economics: { ...FIGURES, profitUsd: undefined } }, { economics: null }],
  [{ economics: { ...FIGURES, costUsd: '2' } }, { economics: null }],
])('reads the served user %j field by field', (served, row) => {
  expect(toAdminUserRow(served)).toMatchObject(row);
});
