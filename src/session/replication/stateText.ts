// How values are written on their way to other machines: as JSON, with numbers as short as the eye allows.
import type { PlainValue } from '#core/plainData.ts';

/** Whoever predicts with the memory of a controller needs its numbers as they are. */
const EXACT = 'controllerState';

/** A writer of JSON texts that writes numbers its own way, except finite ones in the memory of a controller. */
function stateNumbers(numberText: (value: number) => string): (value: unknown) => string {
  function write(value: unknown, exact: boolean, pieces: string[]): void {
    if (typeof value === 'number') {
      pieces.push(exact && Number.isFinite(value) ? `${value}` : numberText(value));
    } else if (typeof value !== 'object' || value === null) {
      pieces.push(JSON.stringify(value) ?? 'null');
    } else if (Array.isArray(value)) {
      pieces.push('[');
      for (let index = 0; index < value.length; index++) {
        if (index > 0) pieces.push(',');
        write(value[index], exact, pieces);
      }
      pieces.push(']');
    } else {
      let before = '{';
      for (const key in value) {
        const member: unknown = value[key as never];
        if (member === undefined) continue;
        pieces.push(before, nameText(key));
        write(member, exact || key === EXACT, pieces);
        before = ',';
      }
      pieces.push(before === '{' ? '{}' : '}');
    }
  }
  return (value) => {
    const pieces: string[] = [];
    write(value, false, pieces);
    return pieces.join('');
  };
}

/** Names of members as they stand in texts. Few names make up all that is told. */
const names = new Map<string, string>();
const MOST_NAMES = 5000;

function nameText(name: string): string {
  let text = names.get(name);
  if (text === undefined) {
    text = `${JSON.stringify(name)}:`;
    if (names.size >= MOST_NAMES) names.clear();
    names.set(name, text);
  }
  return text;
}

const hundredths = (value: number): number =>
  Number.isInteger(value) ? value : Math.round(value * 100) / 100;

/** By this text a field has changed or not: what moves by less than a centimetre stands still. */
export const stateText = stateNumbers((value) => JSON.stringify(hundredths(value)));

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

/** ".001" to ".999", without zeros at the end. */
const FRACTIONS = Array.from({ length: 1000 }, (_, count) => `${count / 1000}`.slice(1));

/** What packets carry: a millimetre, a thousandth of a radian. */
export const packetNumbers = stateNumbers((value) => {
  if (Number.isInteger(value)) return `${value}`;
  const thousandths = Math.floor(value * 1000 + 0.5);
  const size = Math.abs(thousandths);
  if (!(size < 2 ** 31)) return JSON.stringify(thousandths / 1000);
  // Put together from whole numbers, which are written much faster than broken ones.
  const whole = Math.floor(size / 1000);
  return `${thousandths < 0 ? '-' : ''}${whole}${FRACTIONS[size - whole * 1000]}`;
});
