import { expect, it } from 'vitest';
import type { PlainValue } from '#core/plainData.ts';
import { mulberry32 } from '#core/random.ts';
import { copyState } from './copyState.ts';
import { packetNumbers, sameText, stateText } from './stateText.ts';

it('quantizes numbers, except in controller state', () => {
  const third = 1 / 3;
  const value = { a: [1.236, 7, -0.005], b: { controllerState: { deep: [third] } }, c: 'text', d: null };
  expect(JSON.parse(stateText(value))).toEqual({ ...value, a: [1.24, 7, 0] });
  expect(packetNumbers([0.1 + 0.2, 1 / 16, -1 / 16, undefined])).toBe('[0.3,0.063,-0.062,null]');
});

it('writes packets as JSON does, with numbers quantized to 0.001', () => {
  const random = mulberry32(3);
  const numbers = [0, -0, 1e21, 1e-9, -1e-9, -0.0005, 0.9996, 2 ** 31 / 1000 + 0.1, 1e12 + 0.3];
  for (let n = 0; n < 5000; n++) numbers.push((random() - 0.5) * 10 ** Math.floor(random() * 14 - 4));
  const short = numbers.map((value) =>
    Number.isInteger(value) ? value : Math.floor(value * 1000 + 0.5) / 1000,
  );
  expect(packetNumbers(numbers)).toBe(JSON.stringify(short));
  expect(packetNumbers([Number.NaN, Infinity, -Infinity])).toBe('[null,"∞Inf","-∞Inf"]');
  const odd = [new Date(0), () => 1, Symbol.iterator];
  const rest = {
    'a"\n': ['"\u2028\ud800', true, null, {}, [], ...odd],
    ...odd,
    gone: undefined,
    b: { c: {} },
  };
  expect(packetNumbers(rest)).toBe(JSON.stringify(rest));
});

it('compares quantized values without serializing them', () => {
  const random = mulberry32(5);
  const any = (depth: number): PlainValue => {
    const kind = Math.floor(random() * (depth > 0 ? 7 : 5));
    if (kind < 3) return Math.round(random() * 4) / 100 + (kind - 1) * 0.001;
    if (kind === 3) return random() < 0.5;
    if (kind === 4) return random() < 0.5 ? null : 'a';
    const parts = Array.from({ length: Math.floor(random() * 3) }, () => any(depth - 1));
    if (kind === 5) return parts;
    return Object.fromEntries(parts.map((part, index) => [['a', 'controllerState'][index] ?? 'b', part]));
  };
  const found = { true: 0, false: 0 };
  for (let n = 0; n < 20_000; n++) {
    const [a, b] = [any(3), any(3)];
    const same = stateText(a) === stateText(b);
    found[`${same}`]++;
    if (sameText(a, b) !== same) expect([stateText(a), stateText(b)]).toBe(same);
  }
  expect(found.true).toBeGreaterThan(1000);
  expect(found.false).toBeGreaterThan(1000);
});

it('copies data into prototype-free objects, up to a size limit', () => {
  const copy = copyState(JSON.parse('{"__proto__":{"a":1},"list":[{"b":null}]}')) as Record<string, unknown>;
  expect(Object.getPrototypeOf(copy)).toBeNull();
  expect(JSON.stringify(copy)).toBe('{"__proto__":{"a":1},"list":[{"b":null}]}');

  const nested = (levels: number): unknown => (levels > 0 ? [nested(levels - 1)] : 1);
  expect(copyState(nested(24))).toEqual(nested(24));
  expect(copyState(new Array(49_999).fill(1))).toHaveLength(49_999);
  for (const large of [nested(25), new Array(50_000).fill(1), new Array(4e9)]) {
    expect(() => copyState(large)).toThrow('Snapshot state exceeds size/depth limit');
  }
});
