import { englishTranslator } from '@orvelle/app-core/i18n/english-translator.ts';
import { expect, it } from 'vitest';
import { refusalMessage, serverErrorMessage } from './api.ts';

const FALLBACK = 'That did not save. Try again.';

it.each([
  [
    '{"error":"wealth.errors.superseded","message":" Undo the sale. "}',
    ' Undo the sale. ',
    'wealth.errors.superseded',
  ],
  [
    '{"error":"wealth.errors.not_found","message":"  "}',
    'We could not find that.',
    'wealth.errors.not_found',
  ],
  ['{"error":"wealth.errors.not_found","message":7}', 'We could not find that.', 'wealth.errors.not_found'],
  ['{"error":"wealth.errors.brand_new"}', FALLBACK, 'wealth.errors.brand_new'],
  ['{"error":"wealth.errors"}', FALLBACK, 'wealth.errors'],
  ['{"error":"constructor.name"}', FALLBACK, 'constructor.name'],
  ['{"error":" ","message":""}', FALLBACK, null],
  ['["wealth.errors.conflict"]', FALLBACK, null],
  ['null', FALLBACK, null],
  ['<h1>Bad gateway</h1>', FALLBACK, null],
])('reads the refusal %s', async (body, message, code) => {
  const response = new Response(body, { status: 409 });
  expect(await refusalMessage(response, englishTranslator.t, 'wealth.holdings.save_failed')).toBe(message);
  expect(await serverErrorMessage(response)).toBe(code);
  expect(await response.text()).toBe(body);
});
