import { expect, it } from 'vitest';
import { bankCreditsRefusal, ownAppRefusal, refreshCoolingDown, refreshRetryAt } from './refusals.ts';

it.each(
  [
    null,
    undefined,
    'Bad Gateway',
    7,
    [],
    { details: null },
    { details: 'SANDBOX' },
    { reason: 'SANDBOX' },
    { details: { reason: 'sandbox', retryAt: '' } },
    { details: { reason: ['SANDBOX'], retryAt: 5 } },
  ].map((body) => [body]),
)('reads nothing out of %j', (body) => {
  expect([bankCreditsRefusal(body), ownAppRefusal(body), refreshRetryAt(body)]).toEqual([null, null, null]);
});

it.each([
  ['  ', 3, { message: null, creditsNeeded: '3' }],
  [' Add funds. ', null, { message: ' Add funds. ', creditsNeeded: null }],
])('reads a shortfall with the message %j and the need %j', (message, creditsNeeded, shortfall) => {
  expect(bankCreditsRefusal({ message, details: { reason: 'INSUFFICIENT_CREDITS', creditsNeeded } })).toEqual(
    shortfall,
  );
});

it("words a refusal of the reader's own app, with the address to add", () => {
  expect(
    ownAppRefusal({ details: { reason: 'REDIRECT_URL_MISSING', redirectUrl: 'https://a.example' } }),
  ).toEqual({
    key: 'wealth.banks.own_app.errors.redirect_url_missing',
    values: { url: 'https://a.example' },
  });
});

it.each([
  ['2026-03-01T12:00:01Z', true],
  ['2026-03-01T12:00:00Z', false],
  ['soon', false],
  [null, false],
])('at noon, a refresh allowed from %s is cooling down: %s', (retryAt, isCooling) => {
  const moment = refreshRetryAt({ details: { retryAt } });
  expect(refreshCoolingDown(moment, Date.parse('2026-03-01T12:00:00Z'))).toBe(isCooling);
});
