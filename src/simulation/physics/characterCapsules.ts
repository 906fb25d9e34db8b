// Kinematic capsules that follow characters on foot and push dynamic bodies.
import { V } from '#core/vector.ts';
import { removeBody } from './bodyMap.ts';
import { GROUPS } from './collisionGroups.ts';
import type { Collider, RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';
import type { CharacterState } from './physicsWorld.ts';

const RADIUS_INSET = 0.05;
const MIN_RADIUS = 0.05;
/** In metres. Wider bodies would drive in like a wedge beside the loose things that they fall past, and fling them away. */
const AIR_RADIUS = 0.1;
/** Metres of gap between the capsule and the feet, which don't press on what carries them, and the top of the head. */
const FOOT_GAP = 0.05;
const HEAD_GAP = 0.1;
/** The gap at the feet of who stands this high on a loose thing that is also in their way, such as a bed's headboard. */
const CARRIED_GAP = 0.5;
/** More than a sprinter moves in a step, in metres. */
const STEP_AHEAD = 0.15;
const MIN_HALF_HEIGHT = 0.01;
/** Metres. */
const SIZE_EPSILON = 0.0001;

const UPRIGHT = { x: 0, y: 0, z: 0, w: 1 };

const goal = new V();
const before = new V();

const isOnFoot = ({ alive, removed, inVehicle, aboard }: CharacterState): boolean =>
  alive && !removed && !inVehicle && !aboard;

export function syncMovers(physics: PhysicsState): void {
  const { rw, movers, world } = physics;
  let onFoot = 0;
  for (const character of world.characters) {
    if (!isOnFoot(character)) continue;
    onFoot++;
    moveBody(physics, character);
  }
  if (movers.size === onFoot) return;
  for (const character of movers.keys()) {
    if (isOnFoot(character) && world.hasCharacter(character)) continue;
    removeBody(rw, movers, character);
  }
}

function moveBody(physics: PhysicsState, character: CharacterState): void {
  const { pos, bodyHeight, state } = character;
  const footGap = isCarrierInWay(physics, character) ? CARRIED_GAP : FOOT_GAP;
  const halfHeight = (bodyHeight - footGap - HEAD_GAP) / 2;
  // One that is wider than the body is high would press loose things into the ground.
  const width = state === 'air' ? AIR_RADIUS : character.radius - RADIUS_INSET;
  const radius = Math.max(MIN_RADIUS, Math.min(width, halfHeight - MIN_HALF_HEIGHT));
  const half = Math.max(MIN_HALF_HEIGHT, halfHeight - radius);
  const swims = state === 'swim';
  goal.set(
    pos.x,
    swims ? physics.world.waveHeight(pos.x, pos.z) : pos.y + (bodyHeight + footGap - HEAD_GAP) / 2,
    pos.z,
  );

  const body = physics.movers.get(character) ?? addBody(physics, character, half, radius);
  const collider = body.collider(0);
  if (Math.abs(collider.radius() - radius) > SIZE_EPSILON) collider.setRadius(radius);
  if (Math.abs(collider.halfHeight() - half) > SIZE_EPSILON) collider.setHalfHeight(half);
  // Skip stationary characters, so that they wake no bodies.
  if (goal.distanceToSquared(body.nextTranslation(before)) > SIZE_EPSILON * SIZE_EPSILON) {
    body.setNextKinematicTranslation(goal);
  }
}

/** Whether a loose thing that carries the feet is also beside them. */
function isCarrierInWay({ R, rw, world }: PhysicsState, { pos, state, radius }: CharacterState): boolean {
  const { x, y, z } = pos;
  // Most stand on the terrain, and need no query.
  if (state !== 'ground' || y < world.map.heightAt(x, z) + CARRIED_GAP) return false;
  const looseBetween = (bottom: number, top: number, width: number): Set<number | undefined> => {
    const bodies = new Set<number | undefined>();
    const shape = new R.Cylinder((top - bottom) / 2, width);
    const center = { x, y: y + (bottom + top) / 2, z };
    const add = (collider: Collider): boolean => {
      bodies.add(collider.parent()?.handle);
      return true;
    };
    rw.intersectionsWithShape(center, UPRIGHT, shape, add, R.QueryFilterFlags.ONLY_DYNAMIC);
    return bodies;
  };
  // What only touches their side doesn't carry them, such as a crate at the top of a ramp.
  const carriers = looseBetween(-2 * FOOT_GAP, -FOOT_GAP / 2, radius / 2);
  if (carriers.size === 0) return false;
  return [...looseBetween(2 * FOOT_GAP, CARRIED_GAP, radius + STEP_AHEAD)].some((body) => carriers.has(body));
}

function addBody(
  { R, rw, movers }: PhysicsState,
  character: CharacterState,
  half: number,
  radius: number,
): RigidBody {
  const body = rw.createRigidBody(
    R.RigidBodyDesc.kinematicPositionBased().setTranslation(goal.x, goal.y, goal.z),
  );
  rw.createCollider(R.ColliderDesc.capsule(half, radius).setCollisionGroups(GROUPS.char), body);
  movers.set(character, body);
  return body;
}
