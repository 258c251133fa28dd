import { expect, it } from 'vitest';
import { tableAsCsv, tableAsTsv } from './table-text.ts';

it.each([
  ['-295350.00', '-295350.00', '-295350.00'],
  ['-€1,200.50', '"-€1,200.50"', '-€1,200.50'],
  ['+6.3%', '+6.3%', '+6.3%'],
  ['€-5.00', '€-5.00', '€-5.00'],
  ['=1+1', "'=1+1", "'=1+1"],
  ['-2+3+cmd|x', "'-2+3+cmd|x", "'-2+3+cmd|x"],
  ['-A1', "'-A1", "'-A1"],
  ['a;=1', `"a;'=1"`, "a;'=1"],
  ['"=1"\n=2', `"'""=1""\n'=2"`, `"'""=1""\n'=2"`],
])('hands %j to a spreadsheet as a figure or a text, never as a formula', (cell, inCsv, inTsv) => {
  const table = { headers: ['Name', 'Value'], rows: [['Loan', cell]] };
  expect(tableAsCsv(table)).toBe(`\uFEFFName,Value\nLoan,${inCsv}`);
  expect(tableAsTsv(table)).toBe(`Name\tValue\nLoan\t${inTsv}`);
});
