// Runs movement controllers. A call that throws is rolled back, and the default movement applies instead.
import type { PlainRecord } from '#core/plainData.ts';
import { HUMANOID_MOVEMENT } from '../../controls/builtinMovement.ts';
import { controllerMemory } from '../../controls/controllerMemory.ts';
import type { MovementController } from '../../controls/movementController.ts';
import { synchronous } from '../../controls/synchronous.ts';
import type { CharacterState, MovementState } from '../characterState.ts';
import { attachToBoat, detachFromBoat } from './boats.ts';
import { moveAir } from './falling.ts';
import { standardJump } from './jumping.ts';
import { prepareLocomotion } from './locomotion.ts';
import { movementCall } from './movementContext.ts';
import { canAffordJump, spendJump, staminaPolicy } from './stamina.ts';
import { moveGround } from './walking.ts';

/** Whether a movement controller moves characters in this state. */
export const isOnFoot = (state: MovementState | undefined): boolean => state === 'ground' || state === 'air';

/**
 * The character's own controller wins over the mode's, and 'humanoid' applies if neither is set.
 * It is worked out anew at each use.
 */
const movementId = (character: CharacterState): string =>
  character.movementController ?? character.world.modeClass?.controls?.movement ?? 'humanoid';

/** Prepares a living character's step. Controllers can't override the stamina rules. */
export const prepareMovement = (character: CharacterState, dt: number): void =>
  prepareLocomotion(character, dt);

/** Moves a character on the ground or in the air. Humanoid movement takes a fast path without a context. */
export function stepMovement(character: CharacterState, dt: number): void {
  const controller = controllerOf(character);
  // The functions are compared, not the controllers, so a controller with its own jump that shares
  // the humanoid step still takes the fast path here.
  if (controller.step !== HUMANOID_MOVEMENT.step) {
    try {
      call(character, controller, 'step', dt);
      return;
    } catch (failure) {
      reportFailure(character, failure);
    }
  }
  // After a failed call this reads the state that the rollback restored, so the default movement
  // starts from where the controller did. Any state other than 'ground' moves as in the air.
  if (character.state === 'ground') moveGround(character, dt);
  else moveAir(character, dt);
}

/** Jumps if the character has the stamina. Returns the controller's result. */
export function jumpMovement(character: CharacterState): boolean | undefined {
  // Policy and starting state are read before the jump, which changes the state. `spendJump` needs
  // the old one, because a jump from 'deck' is free.
  const policy = staminaPolicy(character);
  const from = character.state;
  if (!canAffordJump(character, policy)) return false;
  const result = jump(character, controllerOf(character));
  // A controller may return nothing, and then the change of state decides: from 'ground' to 'air'
  // is charged, but from 'air' to 'air' shows no new jump and is not. A result of false is never
  // charged.
  if (result === true || (result === undefined && from !== 'air' && character.state === 'air')) {
    spendJump(character, policy, from);
  }
  return result;
}

function jump(character: CharacterState, controller: MovementController): boolean | undefined {
  if (controller.jump !== HUMANOID_MOVEMENT.jump) {
    try {
      return call(character, controller, 'jump', 0);
    } catch (failure) {
      reportFailure(character, failure);
    }
  }
  return standardJump(character);
}

/**
 * A failed lookup gives the humanoid controller, whose functions pass the comparisons in
 * `stepMovement` and `jump`, so the built-in code then runs without `call`.
 */
function controllerOf(character: CharacterState): MovementController {
  try {
    return character.world.packages.controls.get('movement', movementId(character));
  } catch (failure) {
    reportFailure(character, failure);
    return HUMANOID_MOVEMENT;
  }
}

const reportFailure = (character: CharacterState, failure: unknown): void =>
  character.world.guard.report(`Movement controller ${movementId(character)}`, failure);

/** Calls a controller, rolling the character back if it throws. */
function call(
  character: CharacterState,
  controller: MovementController,
  method: 'step' | 'jump',
  dt: number,
): boolean | undefined {
  // Taken before the context exists, so that nothing done through the context precedes the saved
  // values.
  const restore = snapshot(character);
  const { context, expire } = movementCall(character, dt);
  try {
    const result: unknown = synchronous(controller[method]?.(context));
    // Inside the try block, so that memory that `controllerMemory` refuses with an error also
    // rolls the whole move back.
    character.controllerState = controllerMemory(character.controllerState);
    return result as boolean | undefined;
  } catch (failure) {
    restore();
    // Thrown on so that the caller reports it and falls back to the default.
    throw failure;
  } finally {
    expire();
  }
}

function snapshot(character: CharacterState): () => void {
  const memory: PlainRecord = controllerMemory(character.controllerState);
  // Vectors change in place, so they are cloned here and copied back into the same objects on
  // restoring.
  const [pos, vel, moveVel] = [character.pos.clone(), character.vel.clone(), character.moveVel.clone()];
  const { boat } = character;
  const local = character.local.clone();
  const { state, stateT, yaw, stamina, staminaIdle, exhausted, sprinting, aimT, moving, walkPhase, health } =
    character;
  const { tookSwimReserve } = character;
  return () => {
    // The boat comes first, so that the saved values below overwrite whatever detaching and
    // attaching do to the same fields.
    if (character.boat !== boat) detachFromBoat(character);
    if (boat && !character.boat) attachToBoat(character, boat, local);
    character.controllerState = memory;
    character.pos.copy(pos);
    character.vel.copy(vel);
    character.moveVel.copy(moveVel);
    Object.assign(character, { state, stateT, yaw, stamina, staminaIdle, exhausted, sprinting, aimT });
    Object.assign(character, { moving, walkPhase, health, tookSwimReserve });
  };
}
