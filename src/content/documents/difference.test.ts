/*
 * Checks that a patch holds no more than the changed entries and that patches work in both
 * directions.
 */
import { expect, it } from 'vitest';
import { applyDifference, difference } from './difference.ts';

/**
 * The lists below share these row objects, so unchanged rows are equal by identity.
 */
const rows = Array.from({ length: 1000 }, (_, n) => ({ n }));

// The second case changes entries 0 and 500, so two numbers are kept.
it.each<[string, unknown[], unknown[], number]>([
  ['a list changed at both ends', rows, rows.with(0, { n: -1 }).with(999, { n: -2 }), 2],
  ['numbers far apart', rows.map(({ n }) => n), rows.map(({ n }) => (n % 500 === 0 ? -1 : n)), 2],
  ['what was put in', rows, rows.toSpliced(500, 0, { n: -1 }), 1],
])('of %s keeps only what changed', (_, from, to, kept) => {
  const change = difference(from, to);
  expect(
    change && 'values' in change ? change.values : change && 'added' in change && change.added,
  ).toHaveLength(kept);
  expect(applyDifference(from, change)).toEqual(to);
  expect(applyDifference(to, difference(to, from))).toEqual(from);
});
