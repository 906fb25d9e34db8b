// Instantiates an assembly in the world, atomically.
import { type ObjectDefinition, objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { AssemblyPart } from '#content/documents/assembly.ts';
import { validateAssembly } from '#content/documents/assemblyCheck.ts';
import { isPlacement } from '#content/documents/objectCheck.ts';
import { isWithin } from '#core/checks.ts';
import { isRecord, plainData } from '#core/plainData.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import { countLights, MAX_LIGHTS, MAX_OBJECTS } from '../lifecycle/createObject.ts';
import { poseVisual } from '../lifecycle/visual.ts';
import type { ObjectSystem } from '../objectSystem.ts';
import { MAX_JOINTS } from '../physics/joints.ts';
import { MAX_LINKS } from '../signals/links.ts';
import { moveDoor } from '../signals/signals.ts';
import type { ObjectHandle } from '../state/objectRecord.ts';
import { orientation, quaternionToEuler } from '../state/pose.ts';

export interface RestoreOptions {
  /** The world position of the assembly's origin, in metres. */
  readonly position?: Vector3Tuple;
  /** Radians. */
  readonly yaw?: number;
  /** The rotation from upright, such as to stand on a slope. */
  readonly tilt?: Quaternion;
  /** The participant who places it. */
  readonly owner?: string | number | null;
  /** Definition overrides, by part id. */
  readonly overrides?: Readonly<Record<string, object>>;
}

export interface RestoredAssembly {
  /** In the order of the parts. */
  readonly objects: readonly ObjectHandle[];
  /** By the part's id. */
  readonly byId: ReadonlyMap<string, ObjectHandle>;
  /**
   * What connect returned for each connection, in the order in which the assembly lists them.
   */
  readonly connections: readonly number[];
  readonly joints: readonly number[];
}

/**
 * The axis that yaw turns about, before any tilt.
 */
const UP = new V(0, 1, 0);

export function restoreAssembly(
  objects: ObjectSystem,
  assembly: unknown,
  {
    position = [0, 0, 0],
    yaw = 0,
    tilt = new Quaternion(),
    owner = null,
    overrides = {},
  }: RestoreOptions = {},
): RestoredAssembly {
  // This and the checks up to the transaction run before anything is created, so a refusal there
  // leaves the world untouched.
  const { parts: authored, connections, joints } = validateAssembly(assembly);
  if (!isPlacement(position) || !isWithin(yaw, -100_000, 100_000)) {
    throw new Error('Invalid assembly placement');
  }
  // Overrides come before the model and limit checks, because they can change a part's model or
  // add a light.
  const parts = override(authored, overrides);
  for (const { definition } of parts) {
    const { model } = definition;
    if (model !== undefined && !objects.world.objectModels.has(model)) {
      throw new Error(`Missing assembly model: ${model}`);
    }
  }
  checkLimits(objects, parts, connections.length, joints.length);

  // The right-hand factor acts first: the assembly is yawed about its upright axis, then tilted.
  // The clone matters because multiply changes the quaternion it is called on, which here belongs
  // to the caller.
  const turn = tilt.clone().multiply(new Quaternion().setFromAxisAngle(UP, yaw));
  // A Map keeps insertion order, so this also gives the list of objects in part order.
  const byId = new Map<string, ObjectHandle>();
  // Validation guarantees that links and joints refer to existing parts.
  const find = (id: string) => byId.get(id) as ObjectHandle;
  return objects.transaction(() => {
    try {
      for (const part of parts) {
        const handle = objects.create(spawnDefinition(part), { ...worldPose(part, position, turn), owner });
        // Registered before its state is restored, so that a failure in restoreState still has
        // this object removed by the catch below.
        byId.set(part.id, handle);
        restoreState(objects, handle, part);
      }
      // Connections and joints wait until every part exists, since they may name any part, even a
      // later one.
      return {
        objects: [...byId.values()],
        byId,
        connections: connections.map(({ from, to, input, followsPower }) =>
          objects.connect(find(from), find(to), input, followsPower),
        ),
        joints: joints.map(({ from, to, ...settings }) => objects.joint(find(from), find(to), settings)),
      };
    } catch (failure) {
      // Removes what was created, last first. The check skips objects that are already gone, and
      // the failure is then passed on to the caller.
      for (const handle of [...byId.values()].reverse()) if (objects.has(handle)) objects.remove(handle);
      throw failure;
    }
  });
}

function override(parts: readonly AssemblyPart[], overrides: unknown): readonly AssemblyPart[] {
  plainData(overrides);
  const ids = new Set(parts.map(({ id }) => id));
  // An override for an unknown id is an error, not ignored, so a misspelt id can't go unnoticed.
  if (!isRecord(overrides) || !Object.keys(overrides).every((id) => ids.has(id))) {
    throw new Error('Assembly overrides must name existing parts');
  }
  // The merge is shallow: an override with components replaces the part's whole components object.
  // The merged definition goes through objectDefinition again. Testing for an own property keeps a
  // part id such as 'constructor' from matching something inherited.
  return parts.map((part) =>
    Object.hasOwn(overrides, part.id)
      ? { ...part, definition: objectDefinition({ ...part.definition, ...(overrides[part.id] as object) }) }
      : part,
  );
}

/** Checks the world's limits up front, for the whole assembly. */
function checkLimits(
  { records, links, joints, world }: ObjectSystem,
  parts: readonly AssemblyPart[],
  connectionCount: number,
  jointCount: number,
): void {
  // Construction joints share the joint limit. A world without physics has none.
  const constructed = world.physics?.constructionJoints.size ?? 0;
  // Reaching a limit exactly is allowed; only going past it is refused.
  if (
    records.size + parts.length > MAX_OBJECTS ||
    links.size + connectionCount > MAX_LINKS ||
    joints.size + constructed + jointCount > MAX_JOINTS
  ) {
    throw new Error('Restoring the assembly would exceed world limits');
  }
  if (countLights(records.values()) + countLights(parts) > MAX_LIGHTS) {
    throw new Error(`Restoring the assembly would exceed the ${MAX_LIGHTS}-light limit`);
  }
}

/** A released door is restored as a plain box, which may have any rotation. */
function spawnDefinition({ definition, state }: AssemblyPart): ObjectDefinition {
  // restoreState puts the full definition back on the record after the object has been created
  // from this reduced one.
  if (!state.released) return definition;
  const { door: _door, ...components } = definition.components;
  return { ...definition, components };
}

function worldPose(
  part: AssemblyPart,
  [x, y, z]: Vector3Tuple,
  turn: Quaternion,
): { position: Vector3Tuple; rotation: Vector3Tuple } {
  // The offset is turned first and moved afterwards. With a yaw of π/2 and no tilt, the offset [1,
  // 0, 0] becomes [0, 0, -1], which the position [10, 0, 0] takes to [10, 0, -1].
  const at = new V(...part.position).applyQuaternion(turn);
  // Premultiplying applies the part's own rotation first and the assembly's turn after it, to
  // match the position.
  return {
    position: [at.x + x, at.y + y, at.z + z],
    rotation: quaternionToEuler(orientation(part.rotation).premultiply(turn), [0, 0, 0]),
  };
}

function restoreState(
  objects: ObjectSystem,
  handle: ObjectHandle,
  { definition, state }: AssemblyPart,
): void {
  const record = objects.require(handle);
  // For a released door this brings back the door component that spawnDefinition left out. For
  // other parts it is the definition they were created from.
  record.definition = definition;
  if (state.released) objects.release(handle, { disableDamage: state.damageable === false });
  // Set on the record directly, not by a signal. A door must also be moved to match, and the
  // visual is posed after both.
  record.on = state.on;
  if (record.door) moveDoor(objects, record.door.id, state.on);
  poseVisual(record);
  // Saved health can lower the new object's health but not raise it: 80 saved against 50 from an
  // overridden definition gives 50. A saved null keeps the new value, and an object without health
  // stays without.
  if (record.health !== null) record.health = Math.min(state.health ?? record.health, record.health);
  if (state.damageable === false) record.damageable = false;
  // Doors and objects without a body are left unfrozen, even if their state says frozen.
  if (state.frozen && record.body && !record.door) objects.freeze(handle, true);
}
