// How people on foot move: what the step asks of their strength, walking, and falling. Servers and the clients that
// predict their own body run the same lines.
import { CHARACTER } from '#content/stock/character.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import { V } from '#core/vector.ts';
import type { StaticMeshes } from '../map/staticMeshes.ts';
import { board } from './boats.ts';
import { moveVector, STANDS_STILL } from './moveVector.ts';
import type { Person } from './person.ts';
import { regen, staminaPolicy } from './stamina.ts';
import type { StaminaPolicy } from './staminaPolicy.ts';
import { strides } from './strides.ts';
import { enterWater, waterDepth } from './water.ts';

/** Forward input that it takes to sprint. */
export const SPRINT_STICK = 0.3;
/** Strides a second, as the legs count them. */
const STRIDE = 9;
/** A second: how fast the item in hand comes up to the eye. */
const AIM_SPEED = 12;
/** Metres: ground that lies further below the feet is not walked but fallen to. */
const EDGE_DROP = 0.4;
/** Metres: up to here the ground is level. */
const LEVEL = 0.005;
/** Metres below the waves at which somebody who falls is in the water. */
const SPLASH_DEPTH = 0.15;

const direction = new V();
const start = new V();
const before = new V();
const foot = new V();

/** Settles who sprints, what it costs them, and how far the item in hand is up. */
export function prepareLocomotion(person: Person, dt: number): void {
  const policy = staminaPolicy(person);
  person.exhausted = policy.enabled && isExhausted(person, policy);
  person.sprinting = canSprint(person);
  if (person.sprinting && policy.enabled) {
    person.stamina = Math.max(0, person.stamina - policy.sprint.drain * dt);
    person.staminaIdle = 0;
  } else if (person.state === 'air' && !policy.jump.airRest) {
    person.staminaIdle = 0;
  } else {
    person.staminaIdle += dt;
  }
  const { def } = person.item;
  const speed = (def.kind === 'gun' && def.aimSpeed) || AIM_SPEED;
  person.aimT += ((person.aiming ? 1 : 0) - person.aimT) * Math.min(1, dt * speed);
}

function isExhausted({ stamina, exhausted }: Person, { sprint }: StaminaPolicy): boolean {
  const canGoOn = stamina >= sprint.recoverAt && (stamina > 0 || sprint.drain === 0);
  return (exhausted || stamina <= 0) && !canGoOn;
}

function canSprint({ input, state, crouching, prone, exhausted, roleDef }: Person): boolean {
  return (
    input.sprint &&
    input.moveY > SPRINT_STICK &&
    !(crouching || input.crouch || prone > 0 || input.prone || input.aim) &&
    !exhausted &&
    !roleDef?.noSprint &&
    (state === 'ground' || state === 'deck' || state === 'swim')
  );
}

/** One step of walking. */
export function moveGround(person: Person, dt: number): void {
  moveVector(person.input, person.yaw, direction);
  const pace = direction.lengthSq() > STANDS_STILL ? person.paceMultiplier : 0;
  const count = strides(person.walkSpeed * pace * dt, person.radius);
  for (let n = 0; n < count && person.state === 'ground'; n++) stride(person, pace, dt / count);
  if (person.state !== 'air') regen(person, dt);
}

function stride(person: Person, pace: number, dt: number): void {
  const { world, pos, radius } = person;
  const step = person.body.stepUp;
  const meshes = world.map.staticMeshes;
  const feet = pos.y;
  start.copy(pos);
  if (pace > 0) walk(person, pace, dt, meshes);

  const centre = world.groundHeight(pos.x, pos.z, pos.y);
  const height = person.bodyHeight;
  // Round feet are carried by a tread before the middle of the body is over it.
  const support = meshes
    ? meshes.supportHeight(foot.set(pos.x, centre, pos.z), height, radius, step, feet)
    : centre;
  if (meshes) pos.y = Math.max(pos.y, Math.min(pos.y + step, support));

  before.copy(pos);
  world.pushOut(pos, height, radius);
  if (isFar(before, pos, radius)) stayUnder(person, height);
  let ground = world.groundHeight(pos.x, pos.z, pos.y);
  if (meshes) {
    const wasPushed = pos.x !== before.x || pos.z !== before.z;
    ground = wasPushed
      ? meshes.supportHeight(foot.set(pos.x, ground, pos.z), height, radius, 0, pos.y)
      : Math.max(ground, support);
  }
  if (ground < pos.y - (meshes ? Math.max(EDGE_DROP, step) : EDGE_DROP)) {
    person.vel.copy(person.moveVel);
    person.setState('air');
    return;
  }
  pos.y = ground;
  if (waterDepth(person) > CHARACTER.swimDepth) enterWater(person);
}

/**
 * Where the ground rises under something wide, whoever walks there is suddenly too tall for it. Its edges are far, so
 * they go where they don't get higher, and stop where they would.
 */
function stayUnder({ world, pos, radius }: Person, height: number): void {
  const shoulders = Math.max(height - CHARACTER.crouchDrop, height / 2);
  world.pushOut(pos.copy(before), shoulders, radius);
  if (world.groundHeight(pos.x, pos.z, pos.y) > pos.y) world.pushOut(pos.copy(start), shoulders, radius);
}

const isFar = (from: V, to: V, distance: number): boolean =>
  (to.x - from.x) ** 2 + (to.z - from.z) ** 2 > distance * distance;

/** Takes the step there, or none where the ground is too high or the way is barred. */
function walk(person: Person, pace: number, dt: number, meshes: StaticMeshes | undefined): void {
  const { world, pos } = person;
  const step = person.body.stepUp;
  const speed = person.walkSpeed * pace;
  const x = pos.x + direction.x * speed * dt;
  const z = pos.z + direction.z * speed * dt;
  const floor = world.groundHeight(x, z, pos.y);
  const rise = floor - pos.y;
  if (!(rise <= step)) return;
  if (meshes && rise > LEVEL) {
    const height = person.bodyHeight;
    if (!meshes.headroom(x, z, pos.y, height + rise, 0, step + rise)) return;
    if (!meshes.fits(x, z, floor, height, person.radius, step)) return;
  }
  pos.x = x;
  pos.z = z;
  person.moveVel.copy(direction).multiplyScalar(speed);
  person.moving = true;
  person.walkPhase += dt * STRIDE * pace;
}

/** One step of a jump or a fall. */
export function moveAir(person: Person, dt: number): void {
  const { vel, radius } = person;
  moveVector(person.input, person.yaw, direction);
  vel.addScaledVector(direction, CHARACTER.airControl * dt);
  vel.y -= PHYSICS.gravity * dt;
  const count = strides(Math.sqrt(vel.x * vel.x + vel.z * vel.z) * dt, radius);
  for (let n = 0; n < count && person.state === 'air'; n++) fly(person, dt / count);
}

function fly(person: Person, dt: number): void {
  const { world, pos, vel, radius } = person;
  const height = person.bodyHeight;
  start.copy(pos);
  pos.addScaledVector(vel, dt);
  if (vel.y > 0) bumpHead(person, start.y, height);

  if (vel.y < 0) {
    const landing = world.findLanding(pos);
    if (landing && board(person, landing.boat, landing.spot)) return;
    // Whatever lies between the two heights stops the fall, however long the step was.
    const ground = world.groundHeight(pos.x, pos.z, Math.max(pos.y, start.y - CHARACTER.stepUp));
    if (pos.y <= ground) {
      pos.y = ground;
      if (waterDepth(person) > CHARACTER.swimDepth) {
        enterWater(person);
      } else {
        person.setState('ground');
        world.pushOut(pos, height, radius);
      }
      return;
    }
  }
  // Nobody jumps through a wall, but over what is no higher than a step from the feet.
  before.copy(pos);
  world.pushCircle(pos, radius, pos.y + Math.min(person.body.stepUp, height / 2), pos.y + height);
  if (isFar(before, pos, radius)) pos.set(start.x, pos.y, start.z);
  if (pos.y < world.waveHeight(pos.x, pos.z) - SPLASH_DEPTH) enterWater(person);
}

/** The top of the head. What is further to the side is a ledge, and no ceiling. */
const crown = { pos: new V(), radius: 0.1 };

/** Ends the rise of a jump at a ceiling. */
function bumpHead(person: Person, from: number, height: number): void {
  const { world, pos, vel } = person;
  crown.pos.copy(pos);
  if (world.canOccupyHeight?.(crown, height) !== false) return;
  pos.y = from;
  vel.y = 0;
}
