import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { ActionController } from './actionController.ts';

/** Shared, because controllers replace the record instead of changing it. */
const NO_ACTIONS = Object.freeze({});

const motion = new V();

/** Releases all held input. The facing and `prone` stay. */
export function resetNpcInput({ input }: Character): void {
  input.moveX = 0;
  input.moveY = 0;
  input.sprint = false;
  input.aim = false;
  input.up = false;
  input.down = false;
  input.fire = false;
  input.fire2 = false;
  input.lean = 0;
  input.useTool = false;
  input.crouch = false;
  input.controlActions = NO_ACTIONS;
  input.toolWheel = 0;
  input.toolRotate = undefined;
}

/** Sets the move input that gives a world-space motion at the current yaw: the inverse of `moveVector`. */
export function setMotion({ input, yaw }: Character, { x, z }: V): void {
  const sin = Math.sin(yaw);
  const cos = Math.cos(yaw);
  input.moveX = x * cos - z * sin;
  input.moveY = -x * sin - z * cos;
}

/** Turns to a point without changing the direction of travel. */
export function faceKeepingMotion(ai: ActionController, point: V): void {
  const { c } = ai;
  c.moveVector(c.yaw, motion);
  ai.face(point);
  if (!c.inVehicle) setMotion(c, motion);
}
