import { expect, test } from 'vitest';
import { InputAge } from './inputAge.ts';

test('inputs count again a second after the clock of their computer has stood still', () => {
  const age = new InputAge();
  const staleAfter = (behind: number) => {
    let stale = 0;
    for (let at = 0; at < 3000; at += 20) if (age.isStale(at, at + behind)) stale += 20;
    return stale;
  };
  expect([staleAfter(50), staleAfter(20_000), staleAfter(20_000)]).toEqual([0, 1040, 0]);
});
