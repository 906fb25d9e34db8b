// Lifts loose things out of what is put where they lie.
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { solidPartsOf } from '#simulation/objects/physics/solidEntry.ts';
import type { ObjectRecord } from '#simulation/objects/state/objectRecord.ts';
import { bodyOf } from '#simulation/objects/state/pose.ts';
import { collidersOf } from '#simulation/physics/collidersOf.ts';
import { collisionGroup, G } from '#simulation/physics/collisionGroups.ts';
import type { Collider, RigidBody } from '#simulation/physics/engine.ts';
import { joinedBodies } from '#simulation/physics/joinedBodies.ts';
import type { PhysicsState } from '#simulation/physics/physicsState.ts';

/** In metres. Stairs are higher, and walls are thinner: they push things aside. */
const RAMP = { maxHeight: 2, minWidth: 1 };

const COVERED = collisionGroup(G.PROP, G.PROP | G.PILE | G.CORPSE);
/** Metres. */
const LIFT_STEP = 0.2;

/** Metres. What overlaps by less only touches. */
const TOUCHING = 0.05;

/** Puts the loose things that a floor or a ramp covers on top of it. The engine would push them through the ground. */
export function liftCovered({ physics }: World, record: ObjectRecord): void {
  const body = bodyOf(record);
  const { definition } = record;
  const [width, height, depth] = definition.size;
  const isLow = height < RAMP.maxHeight && Math.min(width, depth) > RAMP.minWidth;
  if (!physics || !body?.isFixed() || !isLow || solidPartsOf(definition).some(({ low }) => low > 0)) return;
  // It may just have been moved.
  physics.rw.propagateModifiedBodyPositionsToColliders();
  const solids = collidersOf(body);
  const covered = new Set<RigidBody>();
  const find = (other: Collider): boolean => !!covered.add(other.parent() ?? body);
  for (const solid of solids) {
    const at = solid.translation();
    physics.rw.intersectionsWithShape(at, solid.rotation(), solid.shape, find, undefined, COVERED);
  }
  liftOut(physics, covered, (collider, at) =>
    solids.some((solid) => solid.intersectsShape(collider.shape, at, collider.rotation())),
  );
}

/** Lifts loose things out of what now stands there: the engine might lose them in the ground. */
export function liftReturned({ physics }: World, bodies: readonly RigidBody[]): void {
  if (!physics) return;
  const { R, rw } = physics;
  const { ONLY_FIXED } = R.QueryFilterFlags;
  rw.propagateModifiedBodyPositionsToColliders();
  liftOut(physics, bodies, (collider, at) => {
    const { shape } = collider;
    const turn = collider.rotation();
    // What leans on a wall only touches it.
    const isInside = (other: Collider): boolean =>
      (other.contactShape(shape, at, turn, 0)?.distance ?? 0) < -TOUCHING;
    const groups = collider.collisionGroups();
    return !!rw.intersectionWithShape(at, turn, shape, ONLY_FIXED, groups, undefined, undefined, isInside);
  });
}

/**
 * Lifts bodies, with all that is joined to them, until they are free, but no higher: machines often stand at the low end of
 * a ramp.
 */
function liftOut(
  physics: PhysicsState,
  bodies: Iterable<RigidBody>,
  isInside: (collider: Collider, at: V) => boolean,
): void {
  const done = new Set<RigidBody>();
  for (const body of bodies) {
    if (done.has(body)) continue;
    const parts = joinedBodies(physics, body, 'rigid');
    for (const part of parts) done.add(part);
    // A gate stays on its frozen post, for example.
    if (!parts.every((part) => part.isDynamic())) continue;
    const colliders = parts.flatMap(collidersOf);
    // What stands on the floor beside it only touches it.
    const isStuck = (lift: number): boolean =>
      colliders.some((it) => isInside(it, new V(0, lift + TOUCHING, 0).add(it.translation() as V)));
    let lift = 0;
    while (lift < RAMP.maxHeight && isStuck(lift)) lift += LIFT_STEP;
    if (lift === 0 || lift >= RAMP.maxHeight) continue;
    for (const part of parts) part.setTranslation(new V(0, lift, 0).add(part.translation() as V), true);
  }
}
