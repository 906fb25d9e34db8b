import type { Displayed } from '../language/services.ts';
import { displayText } from '../language/textTemplate.ts';
import {
  GroupReference,
  LogicList,
  MAX_TEXT_LENGTH,
  ObjectReference,
  Position,
  TeamReference,
  ZoneReference,
} from '../language/values.ts';
import type { References } from './references.ts';

/** Numbers such as health change in tiny steps, whose last digits nobody wants to read. */
const rounded = (value: number, digits = 3): number => Number(value.toFixed(digits));

/** Returns a function that rounds numbers, keeps texts and Yes/No, and turns other values into readable text. */
export function displayer(references: References, teamNames: ReadonlyMap<string, string>) {
  return function display(value: unknown): Displayed {
    if (value === undefined || typeof value === 'string' || typeof value === 'boolean') return value;
    if (typeof value === 'number') return rounded(value);
    if (typeof value === 'symbol') return value.description;
    if (value instanceof TeamReference) return teamNames.get(value.id) ?? value.id;
    if (value instanceof GroupReference || value instanceof ZoneReference) return value.name;
    if (value instanceof Position) return [value.x, value.y, value.z].map((n) => rounded(n, 2)).join(', ');
    if (value instanceof LogicList)
      return `[${value.items.map((item) => displayText(display(item))).join(', ')}]`.slice(
        0,
        MAX_TEXT_LENGTH,
      );
    if (value instanceof ObjectReference) return 'Object';
    const named = references.participant(references.playerOf(value) ?? value) ?? references.body(value);
    return named ? named.name || 'Character' : 'Gone';
  };
}
