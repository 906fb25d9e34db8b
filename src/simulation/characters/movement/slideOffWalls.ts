import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';

/** Metres from the middle of a prone body to its feet, and to a wall that the head touches. */
const REACH = 0.9;
/** Metres above the ground. What stops a ray at only one of them is a step or a low ceiling. */
const WALL_HEIGHTS = [0.3, 0.85];
/** m/s. */
const SLIDE_SPEED = 1.5;
/** Metres by which the ground may be higher or lower where the body slides to. */
const MAX_STEP = 0.2;

const from = new V();
const way = new V();

/**
 * Slides a prone body that holds still along its length, so that neither its head nor its feet are in a wall. Between two
 * walls, it lies in the middle.
 */
export function slideOffWalls({ world, pos, yaw, prone }: CharacterState, dt: number): void {
  const reach = REACH * prone;
  const room = (side: number): number => {
    way.set(-Math.sin(yaw) * side, 0, -Math.cos(yaw) * side);
    const free = WALL_HEIGHTS.map(
      (y) => world.rayStatic(from.set(pos.x, pos.y + y, pos.z), way, reach)?.t ?? reach,
    );
    return Math.max(...free);
  };
  const slide = clamp((room(1) - room(-1)) / 2, -SLIDE_SPEED * dt, SLIDE_SPEED * dt);
  if (slide === 0) return;
  const x = pos.x - Math.sin(yaw) * slide;
  const z = pos.z - Math.cos(yaw) * slide;
  if (Math.abs(world.landingHeight(x, z, pos.y) - pos.y) < MAX_STEP) pos.set(x, pos.y, z);
}
