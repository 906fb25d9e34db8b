// Shots and explosions against corpse bodies.
import { V } from '#core/vector.ts';
import type { TargetHit } from '../physics/physicsState.ts';
import type { CorpseBody } from './body/corpseBody.ts';
import { POINT_NAMES } from './body/skeleton.ts';
import type { CorpseRecord } from './corpseRecord.ts';

/** Metres: each point is hit as a sphere of this radius. */
const HIT_RADIUS = 0.22;
/** Metres from the pelvis within which all hit spheres lie, however the links stretch. */
const BOUNDING_RADIUS = 2;
/** Metres added to a blast's upward direction. */
const BLAST_LIFT = 0.3;

const offset = new V();

/** The nearest point of any body along a unit direction. */
export function rayCorpses(
  records: readonly CorpseRecord[],
  origin: V,
  direction: V,
  limit: number,
): TargetHit | undefined {
  let nearest: CorpseBody | undefined;
  let t = Infinity;
  for (const { body } of records) {
    if (!body) continue;
    if (offset.subVectors(body.points.pelvis, origin).cross(direction).length() > BOUNDING_RADIUS) continue;
    for (const name of POINT_NAMES) {
      const along = offset.subVectors(body.points[name], origin).dot(direction);
      const missSq = offset.lengthSq() - along * along;
      if (along < 0 || along > limit || missSq > HIT_RADIUS ** 2) continue;
      const distance = Math.max(0, along - Math.sqrt(HIT_RADIUS ** 2 - missSq));
      if (distance >= t) continue;
      t = distance;
      nearest = body;
    }
  }
  return nearest && { t, point: origin.clone().addScaledVector(direction, t), prop: nearest.target };
}

/** Pushes bodies away from an explosion, with linear falloff. */
export function blastCorpses(
  records: readonly CorpseRecord[],
  centre: V,
  radius: number,
  strength: number,
): void {
  for (const { body, position } of records) {
    offset.subVectors(position, centre).y += BLAST_LIFT;
    const distance = offset.length();
    if (distance < radius) body?.push(offset, strength * (1 - distance / radius), centre);
  }
}
