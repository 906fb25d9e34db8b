import { Matrix4, type Quaternion } from 'three';
import { MAX_MODEL_SCALE } from '#content/definitions/weapons/weaponDefinition.ts';
import { assert, isWithin } from '#core/checks.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { anglesOf, quaternionOf, vectorOf } from './gunSpace.ts';
import {
  type ModelPlacement,
  modelPlacement,
  type WeaponEntry,
  type WeaponModelRef,
} from './weaponProject.ts';

const MARKS = ['front', 'rear', 'top'] as const;

interface Marker {
  position: Vector3Tuple;
  direction?: Vector3Tuple;
  rotation?: Vector3Tuple;
}

function transformOf(model: WeaponModelRef): { matrix: Matrix4; rotation: Quaternion } {
  const { scale, rotation: angles, offset } = modelPlacement(model);
  const position = vectorOf(offset, 'Model offset');
  const rotation = quaternionOf(angles, 'Model rotation');
  return { matrix: new Matrix4().compose(position, rotation, new V().setScalar(scale)), rotation };
}

/**
 * Changes a model's placement. The sight, emitters, sockets and orientation marks follow the mesh; the grips and held
 * positions stay. Throws before anything changes.
 */
export function setWeaponModelTransform(entry: WeaponEntry, changes: Partial<ModelPlacement>): WeaponEntry {
  const before = transformOf(entry.model);
  const model = { ...entry.model, ...changes };
  const { scale } = modelPlacement(model);
  assert(
    isWithin(scale, 0, MAX_MODEL_SCALE) && scale > 0,
    'Model size must be greater than zero and at most 1000',
  );
  const after = transformOf(model);
  const delta = after.matrix.multiply(before.matrix.invert());
  const turn = after.rotation.multiply(before.rotation.invert());
  // A singular old matrix, from a draft with a scale of 0, has no inverse: its markers stay where they are.
  if (delta.determinant() === 0) delta.identity();
  const moved = (point: unknown, label: string): Vector3Tuple =>
    vectorOf(point, label).applyMatrix4(delta).toArray();

  const { sight, emitters, sockets } = entry.definition.weapon;
  const markers: Marker[] = [...(sight ? [sight] : []), ...emitters, ...Object.values(sockets)];
  const updates = markers.map(({ position, direction, rotation }) => ({
    position: moved(position, 'Marker position'),
    ...(direction && {
      direction: vectorOf(direction, 'Barrel direction').transformDirection(delta).toArray(),
    }),
    ...(rotation && { rotation: anglesOf(quaternionOf(rotation, 'Marker rotation').premultiply(turn)) }),
  }));
  const marks = MARKS.filter((key) => entry.orientation?.[key]).map(
    (key) => [key, moved(entry.orientation?.[key], key)] as const,
  );

  for (const [index, marker] of markers.entries()) Object.assign(marker, updates[index]);
  if (entry.orientation) Object.assign(entry.orientation, Object.fromEntries(marks));
  entry.model = model;
  return entry;
}

/** Stores an orientation mark at a point in gun space. */
export function markWeaponDirection(
  entry: WeaponEntry,
  key: (typeof MARKS)[number],
  position: Vector3Tuple,
): void {
  assert(MARKS.includes(key), 'Choose front, rear or top');
  entry.orientation = { ...entry.orientation, [key]: vectorOf(position, key).toArray() };
}
