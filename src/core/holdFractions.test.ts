import { setFlagsFromString } from 'node:v8';
import { expect, it } from 'vitest';
import { holdFractions } from './holdFractions.ts';

setFlagsFromString('--allow-natives-syntax');
const haveSameHiddenClass = new Function('a', 'b', 'return %HaveSameMap(a, b)') as (
  a: object,
  b: object,
) => boolean;

class Plain {
  seconds = 0;
}
class Ready {
  seconds = 0;
  constructor() {
    holdFractions<Ready>(this, ['seconds']);
  }
}

it.each([
  [Plain, false],
  [Ready, true],
])('%o keeps its hidden class at the first fraction: %s', (Timer, isKept) => {
  const [running, idle] = [new Timer(), new Timer()];
  running.seconds = 0.1;
  expect(haveSameHiddenClass(running, idle)).toBe(isKept);
  expect(idle.seconds).toBe(0);
});
