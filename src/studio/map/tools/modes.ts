// Choosing the tool mode and the movement mode.
import type { CreatorMode } from '#content/documents/creatorTool.ts';
import type { MovementMode } from '#game/sandbox/workflow/authoringMotion.ts';
import { equipToolGun } from '#studio/shared/runtime/authoringMode.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';

/** How far one press of [ or ] turns what is selected or being placed. */
export const TURN_STEP_DEGREES = 15;

/** The choice after the current one; the first after the last. */
export const nextOf = <Choice>(choices: readonly Choice[], current: Choice): Choice =>
  choices[(choices.indexOf(current) + 1) % choices.length] ?? current;

export function chooseTool(workshop: MapWorkshop, mode: CreatorMode): void {
  workshop.currentTool.placement?.reset();
  workshop.currentTool.cancelStroke?.();
  workshop.tool.select(mode);
  const { world } = workshop;
  if (world?.player) equipToolGun(world.mode, world.player);
  workshop.redraw();
}

export function chooseMovement(workshop: MapWorkshop, movement: MovementMode): void {
  if (workshop.testing || workshop.working) return;
  workshop.currentTool.cancelStroke?.();
  workshop.movement = movement;
  const { world } = workshop;
  if (movement === 'walk' && world?.player) {
    const { player } = world;
    player.placeOnGround(player.pos);
    player.vel.set(0, 0, 0);
    player.moveVel.set(0, 0, 0);
    world.view.reset();
  }
  workshop.redraw();
}

export const holdsToolGun = ({ world }: MapWorkshop): boolean => {
  const item = world?.player?.item.def;
  return item?.kind === 'tool' && item.tool === 'creator';
};
