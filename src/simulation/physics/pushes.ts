// What guns, blows and explosions do to loose things.
import { V } from '#core/vector.ts';
import { GROUPS } from './collisionGroups.ts';
import type { RigidBody } from './engine.ts';
import type { BodyRecord, PhysicsState } from './physicsState.ts';

const impulse = new V();
const centre = new V();

/** An impulse along a direction of any length: at a point, which also turns the body, or at its centre of mass. */
export function pushBody(body: RigidBody, dir: V, amount: number, at?: V): void {
  impulse.copy(dir).normalize().multiplyScalar(amount);
  if (at) body.applyImpulseAtPoint(impulse, at, true);
  else body.applyImpulse(impulse, true);
}

export interface PropHit {
  /** Metres from the origin. */
  readonly t: number;
  readonly prop: BodyRecord;
  readonly point: V;
}

/** The first loose thing along a unit direction. */
export function rayProp({ R, rw }: PhysicsState, origin: V, dir: V, maxT: number): PropHit | undefined {
  const hit = rw.castRay(new R.Ray(origin, dir), maxT, true, undefined, GROUPS.hitProps);
  const prop = hit?.collider.parent()?.userData as BodyRecord | undefined;
  if (!hit || !prop) return undefined;
  const t = hit.timeOfImpact;
  return { t, prop, point: dir.clone().multiplyScalar(t).add(origin) };
}

/** Metres below an explosion from which it pushes, so that things fly up as well as away. */
const LIFT = 0.5;

/** Throws loose things away from an explosion: the nearer the harder, light ones more gently. */
export function blast(physics: PhysicsState, pos: V, radius: number, strength: number): void {
  const { world, props, piles, grenades, dynamicVehicles } = physics;
  world.corpses?.blast(pos, radius, strength);
  const throwAway = (body: RigidBody): void => {
    body.translation(centre);
    centre.sub(pos);
    centre.y += LIFT;
    const distance = centre.length();
    if (distance >= radius) return;
    pushBody(body, centre, strength * (1 - distance / radius) * Math.min(1, body.mass() / 10 + 0.3));
  };
  for (const { body } of props) throwAway(body);
  for (const body of piles.values()) throwAway(body);
  for (const body of grenades.values()) throwAway(body);
  for (const { body } of dynamicVehicles?.entries.values() ?? []) throwAway(body);
}
