import { expect, test } from 'vitest';
import { roundEndText } from './roundEnd.ts';

test.each([
  [{ text: '3 : 1', next: 4.2 }, 0, '3 : 1 · Continuing in 5s'],
  [{ text: '', next: 4.2 }, 2.5, 'Continuing in 2s'],
  [{ text: '', next: 4.2 }, 9, 'Continuing in 0s'],
  [{ text: '3 : 1' }, 0, '3 : 1'],
])('%o, %s s later', (message, elapsed, text) => {
  expect(roundEndText(message, elapsed)).toBe(text);
});
