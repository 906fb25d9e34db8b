// How values are written on their way to other machines: as JSON, with numbers as short as the eye allows.
import type { PlainValue } from '#core/plainData.ts';
import { bareRecord } from './copyState.ts';

/** Whoever predicts with the memory of a controller needs its numbers as they are. */
const EXACT = 'controllerState';

export type NumberRule = (value: number) => number | string | null;

/** A writer of JSON texts whose numbers follow the rule, except finite ones in the memory of a controller. */
export function stateNumbers(rule: NumberRule): (value: unknown) => string {
  function ruled(value: unknown, exact: boolean): unknown {
    if (typeof value === 'number') return exact && Number.isFinite(value) ? value : rule(value);
    if (typeof value !== 'object' || value === null) return value;
    if (Array.isArray(value)) {
      const list: unknown[] = value.slice();
      for (let index = 0; index < list.length; index++) list[index] = ruled(list[index], exact);
      return list;
    }
    const record = bareRecord<unknown>();
    for (const key of Object.keys(value)) record[key] = ruled(value[key as never], exact || key === EXACT);
    return record;
  }
  return (value) => JSON.stringify(ruled(value, false));
}

const hundredths: NumberRule = (value) => (Number.isInteger(value) ? value : Math.round(value * 100) / 100);

/** By this text a field has changed or not: what moves by less than a centimetre stands still. */
export const stateText = stateNumbers(hundredths);

/** Whether two values of a member have the same text, without writing it. */
export const sameText = (a: PlainValue, b: PlainValue, name = ''): boolean => same(a, b, name === EXACT);

function same(a: PlainValue, b: PlainValue, exact: boolean): boolean {
  if (a === b) return true;
  if (typeof a === 'number' && typeof b === 'number') return !exact && hundredths(a) === hundredths(b);
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Array.isArray(a) || Array.isArray(b)) {
    if (!Array.isArray(a) || !Array.isArray(b) || a.length !== b.length) return false;
    for (let index = 0; index < a.length; index++) {
      if (!same(a[index] as PlainValue, b[index] as PlainValue, exact)) return false;
    }
    return true;
  }
  const keys = Object.keys(a);
  const others = Object.keys(b);
  if (keys.length !== others.length) return false;
  for (let index = 0; index < keys.length; index++) {
    const key = keys[index] as string;
    if (key !== others[index]) return false;
    if (!same(a[key] as PlainValue, b[key] as PlainValue, exact || key === EXACT)) return false;
  }
  return true;
}

/** What packets carry: a millimetre, a thousandth of a radian. */
export const packetNumbers = stateNumbers((value) =>
  Number.isInteger(value) ? value : Math.floor(value * 1000 + 0.5) / 1000,
);
