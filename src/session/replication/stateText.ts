// JSON serialization of replicated state, with number quantization.
import type { PlainValue } from '#core/plainData.ts';
import { assertDataObject } from '#core/sendable.ts';

/** Client-side prediction needs the numbers under this key at full precision. */
export const FULL_PRECISION_KEY = 'controllerState';

/** JSON has no infinities, so two reserved strings stand for them. */
export const POSITIVE_INFINITY = '∞Inf';
export const NEGATIVE_INFINITY = '-∞Inf';

/** Text that needs no escapes in JSON. */
const PLAIN_TEXT = /^[\w .,:;·/#+-]*$/;

/**
 * Creates a serializer that writes what `JSON.stringify` does, apart from numbers: `numberText` formats them, except finite
 * ones under `controllerState`. It throws for objects that aren't data.
 */
function stateNumbers(numberText: (value: number) => string): (value: unknown) => string {
  /** Undefined for what JSON leaves out. */
  function write(value: unknown, exact: boolean, level: number): string | undefined {
    if (typeof value === 'number') return exact && Number.isFinite(value) ? `${value}` : numberText(value);
    if (typeof value === 'string') return PLAIN_TEXT.test(value) ? `"${value}"` : JSON.stringify(value);
    if (typeof value !== 'object' || value === null) return JSON.stringify(value);
    assertDataObject(value, level);
    if ('toJSON' in value && typeof value.toJSON === 'function')
      return write(value.toJSON(), exact, level + 1);
    // Appending is much faster than joining a list of pieces.
    let text = '';
    if (Array.isArray(value)) {
      for (let index = 0; index < value.length; index++) {
        if (index > 0) text += ',';
        text += write(value[index], exact, level + 1) ?? 'null';
      }
      return `[${text}]`;
    }
    for (const key in value) {
      const member = write(value[key as never], exact || key === FULL_PRECISION_KEY, level + 1);
      if (member === undefined) continue;
      if (text !== '') text += ',';
      text += nameText(key);
      text += member;
    }
    return `{${text}}`;
  }
  return (value) => write(value, false, 0) ?? 'null';
}

/** Cache of serialized keys; replicated state uses few distinct ones. */
const names = new Map<string, string>();
const MAX_CACHED_NAMES = 5000;

function nameText(name: string): string {
  let text = names.get(name);
  if (text === undefined) {
    text = `${JSON.stringify(name)}:`;
    if (names.size >= MAX_CACHED_NAMES) names.clear();
    names.set(name, text);
  }
  return text;
}

const hundredths = (value: number): number =>
  Number.isInteger(value) ? value : Math.round(value * 100) / 100;

/** Serialization for change detection: quantized to 0.01, so that sub-centimetre movement is no change. */
export const stateText = stateNumbers((value) => JSON.stringify(hundredths(value)));

/** Whether two values of field `name` have the same `stateText`, without serializing them. */
export const sameText = (a: PlainValue, b: PlainValue, name = ''): boolean =>
  same(a, b, name === FULL_PRECISION_KEY);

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
    if (!same(a[key] as PlainValue, b[key] as PlainValue, exact || key === FULL_PRECISION_KEY)) return false;
  }
  return true;
}

/** ".001" to ".999", without trailing zeros. */
const FRACTIONS = Array.from({ length: 1000 }, (_, count) => `${count / 1000}`.slice(1));

/** Wire serialization: quantized to 0.001 (a millimetre, or a milliradian). */
export const packetNumbers = stateNumbers((value) => {
  if (Number.isInteger(value)) return `${value}`;
  const thousandths = Math.floor(value * 1000 + 0.5);
  const size = Math.abs(thousandths);
  if (size === Infinity) return `"${value > 0 ? POSITIVE_INFINITY : NEGATIVE_INFINITY}"`;
  if (!(size < 2 ** 31)) return JSON.stringify(thousandths / 1000);
  // Built from integers, which convert to strings much faster than floats.
  const whole = Math.floor(size / 1000);
  return `${thousandths < 0 ? '-' : ''}${whole}${FRACTIONS[size - whole * 1000]}`;
});
