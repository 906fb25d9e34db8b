import { RADIANS_PER_PIXEL } from '#client/controls/readOnFoot.ts';
import { input } from '#client/input/deviceInput.ts';
import { clock } from '#core/clock.ts';
import { authoringMotion, type MovementMode } from '#game/sandbox/workflow/authoringMotion.ts';
import { isShiftHeld } from './authoringController.ts';
import { fly } from './flight.ts';
import type { StudioRuntime, StudioWorld } from './studioWorld.ts';

/**
 * Steps a runtime by `dt` seconds and places the stage's camera. A playtest runs with the player's normal controls
 * unless it is paused. While authoring, only walking simulates the world; in flight, only doors and water move.
 */
export function authoringStep(
  { world, playtest }: StudioRuntime,
  dt: number,
  movement: MovementMode | 'paused',
): void {
  if (movement !== 'paused') {
    if (playtest === undefined) stepAuthoring(world, dt, movement);
    else world.simulate(dt);
  }
  if (world.player) world.view.apply(world.player, world.stage.camera, dt);
}

function stepAuthoring(world: StudioWorld, dt: number, movement: MovementMode): void {
  const { player } = world;
  if (!player) return;
  if (input.looking) {
    world.view.look(player, input.mouseDX, input.mouseDY, RADIANS_PER_PIXEL * input.sensitivity);
    if (input.wheel !== 0) player.cycleItem(input.wheel > 0 ? 1 : -1);
  }
  if (movement === 'walk') {
    world.simulate(dt);
    return;
  }
  fly(world, player, authoringMotion(input, movement), dt, {
    fast: isShiftHeld(),
    collide: movement === 'fly',
  });
  // A newly equipped item shows only once its cooldown has run out.
  player.cooldown = Math.max(0, player.cooldown - dt);
  world.time += dt;
  clock.t = world.time;
  world.doors.update(dt);
}
