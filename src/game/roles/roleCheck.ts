import { isFiniteNumber } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import { REACTIONS, type Reaction } from '#simulation/roles/reactions.ts';
import type { RoleSpec } from '#simulation/roles/role.ts';

export function checkRoleId(id: unknown): asserts id is string {
  if (typeof id === 'string' && /^[A-Za-z][\w.:-]{0,63}$/.test(id)) return;
  throw new Error(`Role id "${id}" must be letters, digits, _ . : - (up to 64)`);
}

const isAmount = (value: unknown): boolean => isFiniteNumber(value) && value >= 0;
const isText = (value: unknown): boolean => typeof value === 'string';

/**
 * Validates a role definition or patch, and throws the first error prefixed with `subject`. References to content are
 * checked after resolution, since a later package may provide it.
 */
export function checkRole(spec: unknown, subject: string): asserts spec is RoleSpec {
  const assert = (holds: boolean, message: string): void => {
    if (!holds) throw new Error(`${subject}: ${message}`);
  };
  assert(isRecord(spec), 'definition must be an object');
  const fields = spec as Record<string, unknown>;
  /** Checks each of the keys that is present. */
  const each = (keys: readonly string[], holds: (value: unknown) => boolean, message: string): void => {
    for (const key of keys) assert(fields[key] === undefined || holds(fields[key]), `${key} ${message}`);
  };

  assert(
    fields.reaction === undefined || REACTIONS.includes(fields.reaction as Reaction),
    `reaction must be one of ${REACTIONS.join(', ')}`,
  );
  each(['extends', 'body'], (id) => isText(id) && id !== '', 'must be a nonempty id');
  each(
    ['behaviors', 'add', 'remove', 'loadout', 'oneOf', 'supplies', 'outfit'],
    Array.isArray,
    'must be an array',
  );
  each(['profile', 'weights', 'abilities', 'look', 'looks'], isRecord, 'must be an object');
  for (const [id, weight] of Object.entries(fields.weights ?? {})) {
    assert(weight === undefined || isAmount(weight), `weight ${id} must be finite and nonnegative`);
  }
  for (const [key, value] of Object.entries(fields.profile ?? {})) {
    assert(typeof value !== 'number' || Number.isFinite(value), `profile ${key} must be finite`);
  }
  each(['armor', 'speed', 'stillSpread'], isAmount, 'must be finite and nonnegative');
  const { targeting = null, class: playable = null, look, looks = {} } = fields;
  assert(targeting === null || typeof targeting === 'function', 'targeting must be a function or null');
  if (playable !== null) checkClass(playable, assert);
  for (const one of [look, ...Object.values(looks as object)]) {
    if (one !== undefined && one !== null) checkLook(one, assert);
  }
}

type Assert = (holds: boolean, message: string) => void;

function checkClass(playable: unknown, assert: Assert): void {
  assert(isRecord(playable), 'class must be an object or null');
  const { limit = 0, npcWeight = 0 } = playable as Record<string, unknown>;
  const isLimit = limit === Infinity || (Number.isInteger(limit) && isAmount(limit));
  assert(isLimit, 'class limit must be a nonnegative integer or Infinity');
  assert(isAmount(npcWeight), 'class npcWeight must be finite and nonnegative');
}

function checkLook(look: unknown, assert: Assert): void {
  assert(isRecord(look), 'look must be an object');
  const { outfit = [], model = '' } = look as Record<string, unknown>;
  assert(Array.isArray(outfit), 'look.outfit must be an array');
  const areModels = isText(model) || (Array.isArray(model) && model.every(isText));
  assert(areModels, 'look.model must be an id or array of ids');
}
