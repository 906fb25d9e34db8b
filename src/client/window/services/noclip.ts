import { GameMode } from '#game/modes/gameMode.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';

const NOCLIP = 'engine.noclip';
const FLOOR_SEARCH_METRES = 12;

/** The movement controller that each character had before noclip. */
const previousControllers = new WeakMap<Character, string>();

/** Switches the local player's noclip on or off, and returns the console's reply. */
export function toggleNoclip({ player, mode, modeClass }: World): string {
  if (!player?.alive || player.inVehicle || player.boat || !(mode instanceof GameMode)) {
    throw new Error('Noclip needs a living on-foot character');
  }
  const { controls, spawn, actors } = mode.game;
  const current = controls.movement.get(player);
  if (current !== NOCLIP) {
    previousControllers.set(player, current);
    controls.movement.assign(player, NOCLIP);
    player.state = 'air';
    return 'Noclip on: move/look, Space up, Control down, Shift faster';
  }
  const floor = spawn.nearest(player.pos, FLOOR_SEARCH_METRES);
  if (!floor) throw new Error('Move near an open floor before disabling noclip');
  controls.movement.assign(
    player,
    previousControllers.get(player) ?? modeClass?.controls?.movement ?? 'humanoid',
  );
  actors.place(player, floor);
  return 'Noclip off';
}
