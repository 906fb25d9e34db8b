// What a movement controller can see and do in one call, and how much of it.
import { cloneData, type PlainRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { standardJump } from '../characters/jumping.ts';
import { moveAir, moveGround } from '../characters/locomotion.ts';
import type { Person } from '../characters/person.ts';
import { moveBody } from './moveBody.ts';
import type { MovementContext, Vector } from './movementController.ts';

/**
 * The calls of `groundHeight` and `ray` in one callback count together, and the 65th throws.
 */
const QUERIES = 64;
/** Metres a call, and metres a second where that is more. */
const TRAVEL = { least: 1, perSecond: 200 };
/** Metres, and metres a second. */
const LARGEST = 1e6;
/** m/s. */
const FASTEST_LAUNCH = 100;
/** Metres. */
const LONGEST_RAY = 2000;

export interface MovementCall {
  readonly context: MovementContext;
  /** Voids the context: whoever kept it gets nothing more from it. */
  expire(): void;
}

/**
 * NaN and infinities fail as well, as neither passes the comparison with `LARGEST`.
 */
function vector(value: unknown): V {
  const isBounded = (part: unknown): boolean => typeof part === 'number' && Math.abs(part) <= LARGEST;
  if (!Array.isArray(value) || value.length !== 3 || !value.every(isBounded)) {
    throw new Error('Expected a bounded movement vector');
  }
  return new V().fromArray(value);
}

const list = ({ x, y, z }: V): Vector => [x, y, z];

/**
 * The flag and the counters live in this closure, so each callback starts with a fresh allowance.
 * An error thrown here, unless the controller catches it, reaches the host's `call`, which puts
 * the character back as it was.
 */
export function movementCall(person: Person, dt: number): MovementCall {
  const { world } = person;
  let isLive = true;
  let queries = 0;
  let hasStepped = false;
  let travelled = 0;

  const live = (): void => {
    if (!isLive) throw new Error('Movement context expired');
  };
  // Counts before the arguments are checked, so a rejected query uses up one of the 64 as well.
  const query = (): void => {
    live();
    if (++queries > QUERIES) throw new Error('Movement query limit exceeded');
  };
  // `ground` and `air` share `hasStepped`, so calling one rules out the other. It is set before
  // the step runs: a step that throws can't be tried again.
  const primitive = (step: (person: Person, dt: number) => void) => (): void => {
    live();
    if (hasStepped) throw new Error('Only one default movement step per callback');
    hasStepped = true;
    step(person, dt);
  };

  const context: MovementContext = {
    get dt() {
      live();
      return dt;
    },
    // Built anew at each read: after a `move`, a controller must read `actor` again to see the new
    // position.
    get actor() {
      live();
      return Object.freeze({
        position: list(person.pos),
        velocity: list(person.vel),
        state: person.state,
        yaw: person.yaw,
        pitch: person.pitch,
        radius: person.radius,
        height: person.bodyHeight,
        walkSpeed: person.walkSpeed,
        stepUp: person.body.stepUp,
      });
    },
    get input() {
      live();
      const { controlActions, ...input } = person.input;
      return Object.freeze({ ...cloneData(input), controlActions: Object.freeze({ ...controlActions }) });
    },
    // Unlike `actor` and `input`, this is the person's own object, so writes to it take effect at
    // once; the host undoes them if the callback throws.
    get memory(): PlainRecord {
      live();
      return person.controllerState;
    },
    ground: primitive(moveGround),
    air: primitive(moveAir),
    motion(state) {
      live();
      if (state !== 'ground' && state !== 'air') throw new Error('Motion state must be ground or air');
      if (person.state !== state) person.setState(state);
    },
    standardJump() {
      live();
      return standardJump(person);
    },
    launch(speed) {
      live();
      // Put as a negation so that NaN throws, too.
      if (!(speed >= 0 && speed <= FASTEST_LAUNCH)) {
        throw new Error(`Jump speed must be 0–${FASTEST_LAUNCH} m/s`);
      }
      if (!person.capabilities.jump || person.inVehicle || person.aboard || !person.alive) return false;
      person.vel.y = speed;
      person.setState('air');
      return true;
    },
    velocity(value) {
      live();
      person.vel.copy(vector(value));
    },
    move(delta, { collision = true } = {}) {
      live();
      if (typeof collision !== 'boolean') throw new Error('Movement collision must be boolean');
      const way = vector(delta);
      // Adds up lengths, not net displacement: 1 m out and 1 m back count as 2. At a `dt` of 0.05
      // s the limit is 10 m; in `jump`, where `dt` is 0, it is 1 m. The default steps don't count.
      travelled += way.length();
      if (travelled > Math.max(TRAVEL.least, TRAVEL.perSecond * dt)) {
        throw new Error('Movement exceeds the per-step limit');
      }
      moveBody(person, way, dt, collision);
    },
    face(yaw) {
      live();
      if (!Number.isFinite(yaw)) throw new Error('Invalid heading');
      person.yaw = yaw;
    },
    groundHeight(x, z, fromY = person.pos.y) {
      query();
      if (![x, z, fromY].every(Number.isFinite)) throw new Error('Invalid floor query');
      return world.groundHeight(x, z, fromY);
    },
    ray(origin, direction, range) {
      query();
      if (!(range >= 0 && range <= LONGEST_RAY)) throw new Error('Invalid query range');
      const along = vector(direction);
      if (along.lengthSq() === 0) throw new Error('Query direction is zero');
      const hit = world.rayStatic(vector(origin), along.normalize(), range);
      return hit && Object.freeze({ distance: hit.t });
    },
  };
  return {
    context: Object.freeze(context),
    // Each member of the context checks `isLive` before anything else, so a context kept in a
    // variable throws from now on.
    expire: () => {
      isLive = false;
    },
  };
}
