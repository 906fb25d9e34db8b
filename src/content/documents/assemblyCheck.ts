/*
 * Turns an unknown value into a checked assembly or throws. Format, counts and text length are
 * checked first, then each part is resolved and put into a map by ID. Connections and joints come
 * last, because canConnect and canJoin look up their two ends in that map and read the resolved
 * definitions.
 */
import { isModelId } from '#content/definitions/ids.ts';
import { type ObjectDefinition, objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { hasInput, hasOutput, isSignalInput } from '#content/definitions/objects/signals.ts';
import { isWithin } from '#core/checks.ts';
import { cloneData, isRecord, plainData } from '#core/plainData.ts';
import {
  ASSEMBLY_FORMAT,
  type AssemblyDefinition,
  type AssemblyPart,
  JOINT_TYPES,
  type PartState,
} from './assembly.ts';
import { isPlacement } from './objectCheck.ts';

export const MAX_PARTS = 64;
const MAX_CONNECTIONS = 256;
const MAX_JOINTS = 128;
const MAX_JSON_LENGTH = 1024 * 1024;

/**
 * The keys are unknown so that an unchecked `from` or `to` can be looked up as it is; a value that
 * is no part's ID gives undefined and fails the check.
 */
type Parts = ReadonlyMap<unknown, AssemblyPart>;

/** Returns a validated copy with defaults applied; throws on the first error. */
export function validateAssembly(value: unknown): AssemblyDefinition {
  plainData(value);
  // A value that is not a record becomes an empty one, so it fails the format check below instead
  // of breaking the destructuring.
  const assembly = isRecord(value) ? cloneData(value) : {};
  const { format, formatVersion, label, parts: given, connections = [], joints = [] } = assembly;
  if (format !== ASSEMBLY_FORMAT || formatVersion !== 1) {
    throw new Error('Unsupported assembly format/version');
  }
  if (
    typeof label !== 'string' ||
    label.trim() === '' ||
    label.length > 100 ||
    !Array.isArray(given) ||
    !isWithin(given.length, 1, MAX_PARTS)
  ) {
    throw new Error(`An assembly needs a name and 1–${MAX_PARTS} parts`);
  }
  // Measured before definitions are resolved and states filled in, so only the data as given
  // counts towards the limit.
  if (JSON.stringify(assembly).length > MAX_JSON_LENGTH) {
    throw new Error('Assembly data exceeds 1 MiB; keep model files in packages');
  }
  if (
    !Array.isArray(connections) ||
    !Array.isArray(joints) ||
    connections.length > MAX_CONNECTIONS ||
    joints.length > MAX_JOINTS
  ) {
    throw new Error('Assembly connection/joint limits exceeded');
  }
  const parts = new Map<unknown, AssemblyPart>();
  for (const part of given) {
    if (
      !isRecord(part) ||
      !isModelId(part.id) ||
      parts.has(part.id) ||
      !isPlacement(part.position) ||
      !isPlacement(part.rotation)
    ) {
      const cause = 'each needs an id of its own, a position and a rotation';
      throw new Error('Invalid or duplicate assembly part', { cause });
    }
    const definition = objectDefinition(part.definition);
    // The spread comes first so that the resolved definition and the completed state replace the
    // raw ones, while the part's other fields are kept.
    const checked: unknown = { ...part, definition, state: partState(part.state, definition) };
    parts.set(part.id, checked as AssemblyPart);
  }
  if (!connections.every((connection) => canConnect(connection, parts))) {
    throw new Error('Invalid assembly signal connection');
  }
  if (!joints.every((joint) => canJoin(joint, parts))) throw new Error('Invalid assembly physical joint');
  // A Map keeps insertion order, so the parts come out in the order given. Connections and joints
  // are written again because their empty defaults are not in `assembly`.
  return { ...assembly, parts: [...parts.values()], connections, joints } as unknown as AssemblyDefinition;
}

/** The definition's initial state, overridden by the given one. */
export function partState(given: unknown = {}, { physics, components }: ObjectDefinition): PartState {
  const state: Record<string, unknown> = {
    on: components.switch?.initial ?? components.light?.on ?? false,
    frozen: physics.mode !== 'dynamic',
    health: components.health?.maximum ?? null,
    ...(isRecord(given) && given),
  };
  // The defaults of `released` and `damageable` serve only the checks here; the returned state has
  // these two fields only if they were given. Whatever lands in `others` is an unknown field and
  // is rejected.
  const { on, frozen, health, released = false, damageable = false, ...others } = state;
  // Without a health component the upper bound is -1, below the lower bound 0, so no number passes
  // and health must be null.
  if (
    !isRecord(given) ||
    Object.keys(others).length > 0 ||
    ![on, frozen, released, damageable].every((flag) => typeof flag === 'boolean') ||
    !(health === null || isWithin(health, 0, components.health?.maximum ?? -1))
  ) {
    throw new Error('Invalid assembly part state');
  }
  // A part that is not dynamic starts frozen, so giving it `{ frozen: false }` alone throws, while
  // adding `released: true` makes it pass.
  if (physics.mode !== 'dynamic' && !released && !frozen) {
    throw new Error('Only dynamic or released parts can be unfrozen');
  }
  return state as unknown as PartState;
}

/**
 * Both ends may be the same part, unlike in a joint, provided its definition has an output and an
 * input.
 */
function canConnect(connection: unknown, parts: Parts): boolean {
  if (!isRecord(connection)) return false;
  const from = parts.get(connection.from);
  const to = parts.get(connection.to);
  const { input, followsPower = false } = connection;
  return (
    !!from &&
    !!to &&
    isSignalInput(input) &&
    typeof followsPower === 'boolean' &&
    hasOutput(from.definition) &&
    hasInput(to.definition)
  );
}

/**
 * The axis needs a usable direction: [0, 0, 0] has length 0 and fails, [0, 1, 0] passes. `length`
 * has no default, so joints of each type must give one.
 */
function canJoin(joint: unknown, parts: Parts): boolean {
  if (!isRecord(joint)) return false;
  const { type, anchorA, anchorB, axis, length } = joint;
  const from = parts.get(joint.from);
  const to = parts.get(joint.to);
  return (
    !!from &&
    !!to &&
    from !== to &&
    from.definition.physics.mode !== 'none' &&
    to.definition.physics.mode !== 'none' &&
    (JOINT_TYPES as readonly unknown[]).includes(type) &&
    isPlacement(anchorA) &&
    isPlacement(anchorB) &&
    isPlacement(axis) &&
    Math.hypot(...axis) >= 0.001 &&
    isWithin(length, 0.01, 1000)
  );
}
