// Impulses and raycasts on dynamic bodies, for guns, melee and explosions.
import { V } from '#core/vector.ts';
import { GROUPS } from './collisionGroups.ts';
import type { RigidBody } from './engine.ts';
import type { BodyRecord, PhysicsState, TargetHit } from './physicsState.ts';

const impulse = new V();
const centre = new V();

/** Applies an impulse along `dir` (of any length) at a point, or at the centre of mass by default. */
export function pushBody(body: RigidBody, dir: V, amount: number, at?: V): void {
  impulse.copy(dir).normalize().multiplyScalar(amount);
  if (at) body.applyImpulseAtPoint(impulse, at, true);
  else body.applyImpulse(impulse, true);
}

export type PropHit = TargetHit<BodyRecord>;

/** Raycast against props, world objects and corpses. `dir` must be normalized. */
export function rayProp(
  { R, rw }: PhysicsState,
  origin: V,
  dir: V,
  maxT: number,
  groups: number = GROUPS.hitProps,
): PropHit | undefined {
  const hit = rw.castRay(new R.Ray(origin, dir), maxT, true, undefined, groups);
  const prop = hit?.collider.parent()?.userData as BodyRecord | undefined;
  if (!hit || !prop) return undefined;
  const t = hit.timeOfImpact;
  return { t, prop, point: dir.clone().multiplyScalar(t).add(origin) };
}

/** Metres by which the blast origin is lowered, so that bodies fly up as well as out. */
const BLAST_ORIGIN_DROP = 0.5;

/**
 * Applies a radial impulse with linear falloff, reduced for light bodies. Grenades aren't pushed: the one before
 * would fling them tens of metres away.
 */
export function blast(physics: PhysicsState, pos: V, radius: number, strength: number): void {
  const { world, props, piles, dynamicVehicles } = physics;
  world.corpses.blast(pos, radius, strength);
  const throwAway = (body: RigidBody): void => {
    body.translation(centre);
    centre.sub(pos);
    centre.y += BLAST_ORIGIN_DROP;
    const distance = centre.length();
    if (distance >= radius) return;
    pushBody(body, centre, strength * (1 - distance / radius) * Math.min(1, body.mass() / 10 + 0.3));
  };
  for (const { body } of props) throwAway(body);
  for (const body of piles.values()) throwAway(body);
  for (const { body } of dynamicVehicles.entries.values()) throwAway(body);
}
