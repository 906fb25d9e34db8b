import { expect, test } from 'vitest';
import { withDecimalPoint } from './decimalComma.ts';

test.each([
  ['1,5', '1.5'],
  ['-0,125 m', '-0.125 m'],
  ['1234,567', '1234.567'],
  ['1.400,5', '1400.5'],
  ['1,400', '1,400'],
  ['-12,400,000.5', '-12,400,000.5'],
])('%s becomes %s', (typed, expected) => {
  expect(withDecimalPoint(typed)).toBe(expected);
});
