// Runs movement controllers. A call that throws is rolled back, and the default movement applies instead.
import type { PlainRecord } from '#core/plainData.ts';
import { HUMANOID_MOVEMENT } from '../../controls/builtinMovement.ts';
import { controllerMemory } from '../../controls/controllerMemory.ts';
import type { MovementController } from '../../controls/movementController.ts';
import { synchronous } from '../../controls/synchronous.ts';
import type { CharacterState } from '../characterState.ts';
import { attachToBoat, detachFromBoat } from './boats.ts';
import { standardJump } from './jumping.ts';
import { moveAir, moveGround, prepareLocomotion } from './locomotion.ts';
import { movementCall } from './movementContext.ts';
import { canAffordJump, spendJump, staminaPolicy } from './stamina.ts';

export const movementId = (person: CharacterState): string =>
  person.movementController ?? person.world.modeClass?.controls?.movement ?? 'humanoid';

/** Prepares a living character's step. Controllers can't override the stamina rules. */
export const prepareMovement = (person: CharacterState, dt: number): void => prepareLocomotion(person, dt);

/** Moves a character on the ground or in the air. Humanoid movement takes a fast path without a context. */
export function stepMovement(person: CharacterState, dt: number): void {
  const controller = controllerOf(person);
  if (controller.step !== HUMANOID_MOVEMENT.step) {
    try {
      call(person, controller, 'step', dt);
      return;
    } catch (failure) {
      reportFailure(person, failure);
    }
  }
  if (person.state === 'ground') moveGround(person, dt);
  else moveAir(person, dt);
}

/** Jumps if the character has the stamina. Returns the controller's result. */
export function jumpMovement(person: CharacterState): boolean | undefined {
  const policy = staminaPolicy(person);
  const from = person.state;
  if (!canAffordJump(person, policy)) return false;
  const result = jump(person, controllerOf(person));
  if (result === true || (result === undefined && from !== 'air' && person.state === 'air')) {
    spendJump(person, policy, from);
  }
  return result;
}

function jump(person: CharacterState, controller: MovementController): boolean | undefined {
  if (controller.jump !== HUMANOID_MOVEMENT.jump) {
    try {
      return call(person, controller, 'jump', 0);
    } catch (failure) {
      reportFailure(person, failure);
    }
  }
  return standardJump(person);
}

function controllerOf(person: CharacterState): MovementController {
  const { packages } = person.world;
  if (!packages) return HUMANOID_MOVEMENT;
  try {
    return packages.controls.get('movement', movementId(person));
  } catch (failure) {
    reportFailure(person, failure);
    return HUMANOID_MOVEMENT;
  }
}

const reportFailure = (person: CharacterState, failure: unknown): void =>
  person.world.guard.report(`Movement controller ${movementId(person)}`, failure);

/** Calls a controller, rolling the character back if it throws. */
function call(
  person: CharacterState,
  controller: MovementController,
  method: 'step' | 'jump',
  dt: number,
): boolean | undefined {
  const restore = snapshot(person);
  const { context, expire } = movementCall(person, dt);
  try {
    const result: unknown = synchronous(controller[method]?.(context));
    person.controllerState = controllerMemory(person.controllerState);
    return result as boolean | undefined;
  } catch (failure) {
    restore();
    throw failure;
  } finally {
    expire();
  }
}

function snapshot(person: CharacterState): () => void {
  const memory: PlainRecord = controllerMemory(person.controllerState);
  const [pos, vel, moveVel] = [person.pos.clone(), person.vel.clone(), person.moveVel.clone()];
  const { boat } = person;
  const local = person.local.clone();
  const { state, stateT, yaw, stamina, staminaIdle, exhausted, sprinting, aimT, moving, walkPhase, health } =
    person;
  return () => {
    if (person.boat !== boat) detachFromBoat(person);
    if (boat && !person.boat) attachToBoat(person, boat, local);
    person.controllerState = memory;
    person.pos.copy(pos);
    person.vel.copy(vel);
    person.moveVel.copy(moveVel);
    Object.assign(person, { state, stateT, yaw, stamina, staminaIdle, exhausted, sprinting, aimT });
    Object.assign(person, { moving, walkPhase, health });
  };
}
