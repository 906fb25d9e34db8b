// The values of logic scripts. All are immutable or opaque, so they can be shared freely.
import { assert, isFiniteNumber } from '#core/checks.ts';
import type { Vector3Like } from '#core/vector.ts';

export const WORLD = Symbol('World');
export const SERVER = Symbol('Server');
export const ALL_TEAMS = Symbol('All teams');
export const ALL_PLAYERS = Symbol('All players');
const TOKENS: ReadonlySet<unknown> = new Set([WORLD, SERVER, ALL_TEAMS, ALL_PLAYERS]);

export const MAX_TEXT_LENGTH = 4096;
const MAX_NAME_LENGTH = 64;
/** Of a list, including its nested lists. */
const MAX_SIZE = 1024;
const MAX_DEPTH = 16;

/** The base of every value that isn't a primitive or a list. */
abstract class Reference {}

export class TeamReference extends Reference {
  readonly id: string;
  constructor(id: string) {
    super();
    this.id = id;
    Object.freeze(this);
  }
}

abstract class NamedReference extends Reference {
  readonly name: string;
  constructor(name: string) {
    super();
    this.name = name;
    Object.freeze(this);
  }
}
export class GroupReference extends NamedReference {}
export class ZoneReference extends NamedReference {}

/** A connected participant; the same through deaths and respawns. */
export class PlayerReference extends Reference {
  declare private readonly player: never;
}
/** One body. */
export class CharacterReference extends Reference {
  declare private readonly character: never;
}
/** A world object or a vehicle. */
export class ObjectReference extends Reference {
  declare private readonly object: never;
}

export class Position extends Reference implements Vector3Like {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  constructor({ x, y, z }: Vector3Like) {
    super();
    assert([x, y, z].every(Number.isFinite), 'Position needs three finite coordinates.');
    this.x = x;
    this.y = y;
    this.z = z;
    Object.freeze(this);
  }
}

const isScalar = (value: unknown): boolean =>
  value === undefined ||
  value === null ||
  typeof value === 'boolean' ||
  Number.isFinite(value) ||
  (typeof value === 'string' && value.length <= MAX_TEXT_LENGTH) ||
  TOKENS.has(value) ||
  value instanceof Reference;

export class LogicList {
  readonly items: readonly unknown[];
  /** Counts the list itself and everything in it. */
  readonly size: number = 1;
  readonly depth: number = 1;

  constructor(items: readonly unknown[]) {
    for (const item of items) {
      const isList = item instanceof LogicList;
      assert(isList || isScalar(item), 'A list can only hold Logic Workshop values.');
      this.size += isList ? item.size : 1;
      if (isList) this.depth = Math.max(this.depth, item.depth + 1);
    }
    assert(this.size <= MAX_SIZE && this.depth <= MAX_DEPTH, 'This list is too large.');
    this.items = Object.freeze([...items]);
    Object.freeze(this);
  }
}

export const equal = (left: unknown, right: unknown): boolean =>
  left instanceof TeamReference && right instanceof TeamReference ? left.id === right.id : left === right;

export function numeric(value: unknown): number {
  assert(isFiniteNumber(value), 'This block needs a finite number.');
  return value;
}

export function boolean(value: unknown): boolean {
  assert(typeof value === 'boolean', 'This block needs a Yes/No value.');
  return value;
}

export function list(value: unknown): readonly unknown[] {
  assert(value instanceof LogicList, 'This block needs a list.');
  return value.items;
}

function trimmedName(value: unknown, maxLength: number, message: string): string {
  const name = typeof value === 'string' ? value.trim() : '';
  assert(name && name.length <= maxLength, message);
  return name;
}

export const signalName = (value: unknown): string => trimmedName(value, Infinity, 'Enter a signal name.');
export const placeName = (value: unknown): string =>
  trimmedName(value, MAX_NAME_LENGTH, 'Enter a place name of 1 to 64 characters.');
export const timerName = (value: unknown): string =>
  trimmedName(value, MAX_NAME_LENGTH, 'Enter a timer name of 1 to 64 characters.');

/** Converts plain data from outside the program into logic values. */
export function signalData(value: unknown, budget = { visits: MAX_SIZE }, depth = 0): unknown {
  assert(--budget.visits >= 0 && depth <= MAX_DEPTH, 'Signal data is too large.');
  if (value instanceof LogicList || isScalar(value)) return value ?? undefined;
  assert(Array.isArray(value), 'Signal data needs a number, text, Yes/No, reference or list.');
  return new LogicList(Array.from(value, (item) => signalData(item, budget, depth + 1)));
}
