// Runs the movement controllers of characters. One that fails leaves no trace of the failed call, and the character
// moves like everybody else instead.
import type { PlainRecord } from '#core/plainData.ts';
import { attachToBoat, detachFromBoat } from '../characters/boats.ts';
import { standardJump } from '../characters/jumping.ts';
import { moveAir, moveGround, prepareLocomotion } from '../characters/locomotion.ts';
import type { Person } from '../characters/person.ts';
import { canAffordJump, spendJump, staminaPolicy } from '../characters/stamina.ts';
import { HUMANOID_MOVEMENT } from './builtinMovement.ts';
import { controllerMemory } from './controllerMemory.ts';
import { movementCall } from './movementContext.ts';
import type { MovementController } from './movementController.ts';
import { synchronous } from './synchronous.ts';

export const movementId = (person: Person): string =>
  person.movementController ?? person.world.modeClass?.controls?.movement ?? 'humanoid';

/** Readies a living character for its step. No controller has a say in what its strength allows. */
export const prepareMovement = (person: Person, dt: number): void => prepareLocomotion(person, dt);

/** Moves a character on the ground or in the air. What walks like people does so without the detour. */
export function stepMovement(person: Person, dt: number): void {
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

/** Lets a character jump, if it has the strength. Answers what its controller says of it. */
export function jumpMovement(person: Person): boolean | undefined {
  const policy = staminaPolicy(person);
  const from = person.state;
  if (!canAffordJump(person, policy)) return false;
  const answer = jump(person, controllerOf(person));
  if (answer === true || (answer === undefined && from !== 'air' && person.state === 'air')) {
    spendJump(person, policy, from);
  }
  return answer;
}

function jump(person: Person, controller: MovementController): boolean | undefined {
  if (controller.jump !== HUMANOID_MOVEMENT.jump) {
    try {
      return call(person, controller, 'jump', 0);
    } catch (failure) {
      reportFailure(person, failure);
    }
  }
  return standardJump(person);
}

function controllerOf(person: Person): MovementController {
  const { packages } = person.world;
  if (!packages) return HUMANOID_MOVEMENT;
  try {
    return packages.controls.get('movement', movementId(person));
  } catch (failure) {
    reportFailure(person, failure);
    return HUMANOID_MOVEMENT;
  }
}

const reportFailure = (person: Person, failure: unknown): void =>
  person.world.guard.report(`Movement controller ${movementId(person)}`, failure);

/** Calls a controller; when it throws, the character is as it was before. */
function call(
  person: Person,
  controller: MovementController,
  method: 'step' | 'jump',
  dt: number,
): boolean | undefined {
  const restore = snapshot(person);
  const { context, expire } = movementCall(person, dt);
  try {
    const answer: unknown = synchronous(controller[method]?.(context));
    person.controllerState = controllerMemory(person.controllerState);
    return answer as boolean | undefined;
  } catch (failure) {
    restore();
    throw failure;
  } finally {
    expire();
  }
}

function snapshot(person: Person): () => void {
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
