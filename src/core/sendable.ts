// What a mode or package hands out to be sent must be data. A character knows its world, and the world everything, so
// that writing one would fill the memory.
import { isPlainRecord } from './plainData.ts';

/** Deeper data contains itself. */
const MAX_DEPTH = 200;

/** Their contents aren't properties, so they would be sent empty. */
const COLLECTIONS = [
  { type: Map, advice: 'use Object.fromEntries(map)' },
  { type: Set, advice: 'use [...set]' },
];

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/**
 * Throws for an object that isn't data, without a look at its members' members. An instance of a class counts as data if
 * it holds no other objects, as a vector does. `level` is the object's depth.
 */
export function assertDataObject(value: object, level: number): void {
  if (level > MAX_DEPTH) throw new Error('Only plain data can be sent, not what contains itself');
  if (Array.isArray(value) || isPlainRecord(value)) return;
  const collection = COLLECTIONS.find(({ type }) => value instanceof type);
  if (!collection && !Object.values(value).some(isObject)) return;
  throw new Error(`Only plain data can be sent, not a ${value.constructor.name}`, {
    cause: collection?.advice,
  });
}

/** Throws if a value holds an object that isn't data, at any depth. */
export function assertSendable(value: unknown, level = 0): void {
  if (!isObject(value)) return;
  assertDataObject(value, level);
  for (const member of Object.values(value)) assertSendable(member, level + 1);
}
