// The context passed to a movement controller for one callback, with its per-call limits.
import type { PlainRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { isBoundedList } from '../../controls/boundedValues.ts';
import { copyInput } from '../../controls/characterInput.ts';
import type { MovementContext } from '../../controls/movementController.ts';
import type { CharacterState } from '../characterState.ts';
import { moveAir } from './falling.ts';
import { standardJump } from './jumping.ts';
import { moveBody } from './moveBody.ts';
import { moveGround } from './walking.ts';

const MAX_QUERIES = 64;
/** The distance allowed per call: `perSecond` metres times dt, but at least `min` metres. */
const TRAVEL_LIMIT = { min: 1, perSecond: 200 };
/** m/s. */
const MAX_LAUNCH_SPEED = 100;
/** Metres. */
const MAX_RAY_LENGTH = 2000;

interface MovementCall {
  readonly context: MovementContext;
  /** Invalidates the context, so that a retained reference throws on use. */
  expire(): void;
}

function vector(value: unknown): V {
  if (!isBoundedList(value, 3)) throw new Error('Expected a bounded movement vector');
  return new V().fromArray(value);
}

export function movementCall(character: CharacterState, dt: number): MovementCall {
  const { world } = character;
  let isLive = true;
  let queries = 0;
  let hasStepped = false;
  let travelled = 0;

  const live = (): void => {
    if (!isLive) throw new Error('Movement context expired');
  };
  const query = (): void => {
    live();
    if (++queries > MAX_QUERIES) throw new Error('Movement query limit exceeded');
  };
  const primitive = (step: (character: CharacterState, dt: number) => void) => (): void => {
    live();
    if (hasStepped) throw new Error('Only one default movement step per callback');
    hasStepped = true;
    step(character, dt);
  };

  const context: MovementContext = {
    get dt() {
      live();
      return dt;
    },
    get actor() {
      live();
      return Object.freeze({
        position: character.pos.toArray(),
        velocity: character.vel.toArray(),
        state: character.state,
        yaw: character.yaw,
        pitch: character.pitch,
        radius: character.radius,
        height: character.bodyHeight,
        walkSpeed: character.walkSpeed,
        stepUp: character.body.stepUp,
      });
    },
    get input() {
      live();
      const { controlActions, ...input } = character.input;
      return Object.freeze({ ...copyInput(input), controlActions: Object.freeze({ ...controlActions }) });
    },
    get memory(): PlainRecord {
      live();
      return character.controllerState;
    },
    ground: primitive(moveGround),
    air: primitive(moveAir),
    motion(state) {
      live();
      if (state !== 'ground' && state !== 'air') throw new Error('Motion state must be ground or air');
      if (character.state !== state) character.setState(state);
    },
    standardJump() {
      live();
      return standardJump(character);
    },
    launch(speed) {
      live();
      if (!(speed >= 0 && speed <= MAX_LAUNCH_SPEED)) {
        throw new Error(`Jump speed must be 0–${MAX_LAUNCH_SPEED} m/s`);
      }
      if (!character.capabilities.jump || character.inVehicle || character.aboard || !character.alive)
        return false;
      character.vel.y = speed;
      character.setState('air');
      return true;
    },
    velocity(value) {
      live();
      character.vel.copy(vector(value));
    },
    move(delta, { collision = true } = {}) {
      live();
      if (typeof collision !== 'boolean') throw new Error('Movement collision must be boolean');
      const displacement = vector(delta);
      travelled += displacement.length();
      if (travelled > Math.max(TRAVEL_LIMIT.min, TRAVEL_LIMIT.perSecond * dt)) {
        throw new Error('Movement exceeds the per-step limit');
      }
      moveBody(character, displacement, dt, collision);
    },
    face(yaw) {
      live();
      if (!Number.isFinite(yaw)) throw new Error('Invalid heading');
      character.yaw = yaw;
    },
    groundHeight(x, z, fromY = character.pos.y) {
      query();
      if (![x, z, fromY].every(Number.isFinite)) throw new Error('Invalid floor query');
      return world.landingHeight(x, z, fromY);
    },
    ray(origin, direction, range) {
      query();
      if (!(range >= 0 && range <= MAX_RAY_LENGTH)) throw new Error('Invalid query range');
      const along = vector(direction);
      if (along.lengthSq() === 0) throw new Error('Query direction is zero');
      const hit = world.rayStatic(vector(origin), along.normalize(), range);
      return hit && Object.freeze({ distance: hit.t });
    },
  };
  return {
    context: Object.freeze(context),
    expire: () => {
      isLive = false;
    },
  };
}
