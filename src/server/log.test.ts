import { expect, test } from 'vitest';
import { logLine, nameInLog } from './log.ts';

test('a line has its time, and no text in it can begin another line or read like a part of the log', () => {
  const name = nameInLog({ id: 3, name: 'Ann" left' });
  expect(logLine(`${name} left: a\r\n\u2028b\u001b[2K\u202e`)).toMatch(
    /^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d "Ann\\" left" \(player 3\) left: a b\[2K$/,
  );
});
