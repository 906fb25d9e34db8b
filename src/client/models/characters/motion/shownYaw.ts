// An NPC's yaw jumps from one step to the next, as no hand on a mouse would move it. Its model turns at a finite rate.
import { approachAngle } from '#core/math.ts';

const TURN_RADIANS_PER_SECOND = 11;

interface Facing {
  readonly yaw: number;
}

const lagging = new WeakMap<Facing, number>();

/** The yaw at which a character is drawn. */
export const shownYaw = (character: Facing): number => lagging.get(character) ?? character.yaw;

/** Turns the drawn yaw toward the simulated one for `dt` seconds; at once unless `isSmoothed`. */
export function turnShownYaw(character: Facing, dt: number, isSmoothed: boolean): void {
  if (isSmoothed)
    lagging.set(character, approachAngle(shownYaw(character), character.yaw, TURN_RADIANS_PER_SECOND * dt));
  else lagging.delete(character);
}
