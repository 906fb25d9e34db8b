import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import type { SpawnServices } from '#game/services/characters/spawn.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { isClear } from '#simulation/characters/movement/canStay.ts';

const NOCLIP = 'engine.noclip';
const FLOOR_SEARCH_METRES = 12;
/** Metres that the feet may be in a floor, and not yet in the storey below. */
const FLOOR_DEPTH = 0.3;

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
  const floor = floorNear(player, spawn);
  if (!floor) throw new Error('Move near an open floor before disabling noclip');
  controls.movement.assign(
    player,
    previousControllers.get(player) ?? modeClass?.controls?.movement ?? 'humanoid',
  );
  actors.place(player, floor);
  return 'Noclip off';
}

/** An open floor within reach: below the character, else, since that may be deep water, beside it. */
function floorNear(character: Character, spawn: SpawnServices): V | undefined {
  const { pos, world } = character;
  const below = floorBelow(character);
  if (below) return below;
  const heights = [world.groundHeight(pos.x, pos.z, pos.y)];
  // `spawn.nearest` only finds floors within a step of the height.
  for (let away = 0; away < FLOOR_SEARCH_METRES; away += CHARACTER.stepUp)
    heights.push(pos.y - away, pos.y + away);
  for (const y of heights) {
    const floor = spawn.nearest({ x: pos.x, y, z: pos.z }, FLOOR_SEARCH_METRES);
    if (floor && floor.distanceTo(pos) <= FLOOR_SEARCH_METRES) return floor;
  }
  return undefined;
}

/** What the character would land on: `spawn.nearest` knows neither what players have built nor roofs without a way up. */
function floorBelow(character: Character): V | undefined {
  const { pos, world, bodyHeight, radius } = character;
  const { x, y, z } = pos;
  // The next storey may be within a step above.
  const reach = y + FLOOR_DEPTH - CHARACTER.stepUp;
  const top = world.landingHeight(x, z, reach, CHARACTER.stepUp);
  const isOnTop = y - top < CHARACTER.stepUp;
  const floor = new V(x, isOnTop ? top : world.groundHeight(x, z, reach), z);
  if (floor.y < y - FLOOR_SEARCH_METRES || floor.y < world.waveHeight(x, z)) return undefined;
  // Away from a wall, but not out of a building.
  world.pushOut(floor, bodyHeight, radius);
  const isBeside = Math.hypot(floor.x - x, floor.z - z) <= 2 * radius;
  return isBeside && isClear(character, floor) ? floor : undefined;
}
