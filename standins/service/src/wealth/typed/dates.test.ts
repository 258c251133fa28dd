import { expect, it } from 'vitest';
import { readDate } from './dates.ts';

const TODAY = '2026-03-01';
const NEW_YEARS_EVE = '2025-12-31';

it.each([
  [null, '2026-03-01', 'DAY'],
  [' Yesterday ', '2026-02-28', 'DAY'],
  ['2 weeks ago', '2026-02-15', 'DAY'],
  ['last month', '2026-02-01', 'MONTH'],
  ['March 2024', '2024-03-01', 'MONTH'],
  ['2019', '2019-01-01', 'YEAR'],
  ['2024-02-29', '2024-02-29', 'DAY'],
  ['２０２４／０２／２９', '2024-02-29', 'DAY'],
  ['5.3.2024', '2024-03-05', 'DAY'],
  ['Sep 26, 2025', '2025-09-26', 'DAY'],
  ['3rd december', '2025-12-03', 'DAY'],
  ['12/25/2025', '2025-12-25', 'DAY'],
  ['25/12/2025', '2025-12-25', 'DAY'],
  ['5/5/2025', '2025-05-05', 'DAY'],
  // In April 2026 it would lie ahead.
  ['4/1/2026', '2026-01-04', 'DAY'],
  ['12/25', '2025-12-25', 'DAY'],
  ['31.12.', '2025-12-31', 'DAY'],
  ['31. 12. 2025', '2025-12-31', 'DAY'],
  ['12/2025', '2025-12-01', 'MONTH'],
  ['this month', '2026-03-01', 'MONTH'],
  ['a week ago', '2026-02-22', 'DAY'],
])('reads %s as %s', (text, occurredOn, precision) => {
  expect(readDate(text, TODAY)).toEqual({ occurredOn, precision });
});

it.each([
  ['2025-02-29', 'could not read'],
  ['3/4/2024', 'Which day do you mean by “3/4/2024”? Type Apr 3, 2024 or Mar 4, 2024.'],
  ['12/25/2026', 'future'],
  ['someday', 'could not read'],
  ['2026-03-02', 'future'],
  ['2 March', 'future'],
  ['1 January', 'future', NEW_YEARS_EVE],
  ['1850', 'too long ago'],
])('refuses %s', (text, sentence, today = TODAY) => expect(() => readDate(text, today)).toThrow(sentence));
