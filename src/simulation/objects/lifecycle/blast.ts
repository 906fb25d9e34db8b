// Explosion damage and impulse on objects.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Box3 } from '#scene/three.ts';
import type { Actor } from '../../world.ts';
import { characterIfPresent } from '../state/eventContext.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { bodyOf, orientation, sync } from '../state/pose.ts';
import { damageObject } from './damage.ts';

export interface Blast {
  readonly damage: number;
  /** Metres. */
  readonly radius: number;
  /** The impulse at the centre. */
  readonly push: number;
  readonly instigator?: Actor | null;
  /** The object that exploded. */
  readonly skipObject?: ObjectRecord | null;
}

/** Linear falloff: a quarter of the strength remains at the edge. */
const EDGE_FALLOFF = 0.75;
/** The fraction of the strength that passes a wall. */
const OCCLUDED_FACTOR = 0.25;
/** A wall within this many metres of the object does not shelter it. */
const OCCLUSION_TOLERANCE = 0.1;
/** The minimum upward component of the impulse direction. */
const MIN_LIFT = 0.2;

export function blastObjects(objects: ObjectStore, centre: V, { skipObject, ...blast }: Blast): void {
  const { world, records } = objects;
  // Occlusion rays start outside the exploding object.
  const shell = skipObject ? Math.hypot(...skipObject.definition.size) / 2 + 0.01 : 0;
  for (const record of [...records.values()]) {
    if (record === skipObject || record.removed) continue;
    sync(record);
    const away = new V(...record.position).sub(centre);
    const distance = away.length();
    const { size } = record.definition;
    if (distance - Math.hypot(...size) / 2 > blast.radius) continue;
    const extent = Math.min(...size) / 2;
    // The middle of a large object may be out of reach while a side isn't.
    if (distance - extent > blast.radius && distanceToBox(record, centre) > blast.radius) continue;
    const edge = clamp(distance - extent, 0, blast.radius);

    away.normalize();
    const gap = distance - extent - shell - OCCLUSION_TOLERANCE;
    const wall = gap > 0 && world.rayStatic(away.clone().multiplyScalar(shell).add(centre), away, gap);
    // From an angle, the ray may hit the object's own side first.
    const isOccluded = !!wall && wall.object !== record.handle;
    const strength = (1 - (EDGE_FALLOFF * edge) / blast.radius) * (isOccluded ? OCCLUDED_FACTOR : 1);
    damageObject(objects, record, blast.damage * strength, {
      source: 'explosion',
      position: [...record.position],
      instigator: characterIfPresent(world, blast.instigator),
    });
    const body = record.removed ? undefined : bodyOf(record);
    if (!body?.isDynamic()) continue;
    away.y = Math.max(away.y, MIN_LIFT);
    world.physics?.impulse(body, away, blast.push * strength);
  }
}

function distanceToBox({ definition, position, rotation }: ObjectRecord, point: V): number {
  const local = point
    .clone()
    .sub(new V(...position))
    .applyQuaternion(orientation(rotation).invert());
  return new Box3().setFromCenterAndSize(new V(), new V(...definition.size)).distanceToPoint(local);
}
