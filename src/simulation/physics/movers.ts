// Kinematic capsules that follow characters on foot and push dynamic bodies.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import { removeBody } from './bodyMap.ts';
import { GROUPS } from './collisionGroups.ts';
import type { RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';
import type { CharacterState } from './physicsWorld.ts';

const SLIM = 0.05;
const LEAST_RADIUS = 0.05;
/** Metres of gap between the capsule and the feet, and the top of the head. */
const FEET = 0.05;
const HEAD = 0.1;
const LEAST_HALF = 0.01;
/** Metres. */
const SAME = 0.0001;

const goal = new V();
const before = new V();

const isOnFoot = ({ alive, removed, inVehicle, aboard }: CharacterState): boolean =>
  alive && !removed && !inVehicle && !aboard;

export function syncMovers(physics: PhysicsState): void {
  const { rw, movers, world } = physics;
  let onFoot = 0;
  for (const person of world.characters) {
    if (!isOnFoot(person)) continue;
    onFoot++;
    moveBody(physics, person);
  }
  if (movers.size === onFoot) return;
  for (const person of movers.keys()) {
    if (isOnFoot(person) && world.hasCharacter(person)) continue;
    removeBody(rw, movers, person);
  }
}

function moveBody(physics: PhysicsState, person: CharacterState): void {
  const { pos, bodyHeight = CHARACTER.height, state } = person;
  const radius = Math.max(LEAST_RADIUS, (person.radius ?? CHARACTER.radius) - SLIM);
  const half = Math.max(LEAST_HALF, (bodyHeight - FEET - HEAD) / 2 - radius);
  const swims = state === 'swim';
  goal.set(
    pos.x,
    swims ? physics.world.waveHeight(pos.x, pos.z) : pos.y + (bodyHeight + FEET - HEAD) / 2,
    pos.z,
  );

  const body = physics.movers.get(person) ?? addBody(physics, person, half, radius);
  const collider = body.collider(0);
  if (Math.abs(collider.radius() - radius) > SAME) collider.setRadius(radius);
  if (Math.abs(collider.halfHeight() - half) > SAME) collider.setHalfHeight(half);
  // Skip stationary characters, so that they wake no bodies.
  if (goal.distanceToSquared(body.nextTranslation(before)) > SAME * SAME) {
    body.setNextKinematicTranslation(goal);
  }
}

function addBody(
  { R, rw, movers }: PhysicsState,
  person: CharacterState,
  half: number,
  radius: number,
): RigidBody {
  const body = rw.createRigidBody(
    R.RigidBodyDesc.kinematicPositionBased().setTranslation(goal.x, goal.y, goal.z),
  );
  rw.createCollider(R.ColliderDesc.capsule(half, radius).setCollisionGroups(GROUPS.char), body);
  movers.set(person, body);
  return body;
}
