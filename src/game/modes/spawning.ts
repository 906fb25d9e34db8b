// How a mode brings participants into the world when it has no better idea.
import { isCharacterModel } from '#content/packages/packCharacters.ts';
import { PALETTE } from '#content/stock/palette.ts';
import { yawFromDir } from '#core/math.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { Participant } from '../world/participant.ts';
import type { World } from '../world/world.ts';
import type { ModeOptions, SpawnOptions, Spot } from './modeDefinition.ts';

interface SpawningMode {
  readonly world: World;
  readonly options: ModeOptions;
  readonly settings: Readonly<Record<string, unknown>>;
}

/** Gives a participant a new body near the spot, which looks toward the middle of the map. */
export function spawnParticipant(
  mode: SpawningMode,
  participant: Participant,
  spot: Spot,
  { team = `player-${participant.id}`, shirt = PALETTE.player }: SpawnOptions = {},
): Character {
  const { world } = mode;
  const modelId = modelFor(mode, participant);
  const { name } = participant;
  const character = world.addCharacter({ team, shirt, isPlayer: true, name, modelId });
  character.placeOnGround(world.openSpot(spot.x, spot.z, spot.y));
  const { center } = world.map;
  character.yaw = yawFromDir(center.x - character.pos.x, center.z - character.pos.z);
  world.possess(participant, character);
  world.guard.run(
    'A listener of "playerSpawned"',
    () => world.events.emit('playerSpawned', { participant, character }),
    undefined,
  );
  return character;
}

/** The model that the participant asked for, if the host allows that and there is one. */
function modelFor({ options, settings }: SpawningMode, { prefs, local }: Participant): string | undefined {
  const wanted = prefs.modelId ?? (local ? options.playerModel : undefined);
  return settings.customModels === true && isCharacterModel(wanted) ? wanted : undefined;
}

/** Strides through the spawn points, so that people who join one after another are far apart. */
const STRIDE = 7919;

/** Where a participant appears: the first where the map starts, the others at its spawn points. */
export function participantSpot(world: World, participant: Participant): Spot {
  const { map, participants } = world;
  const { spawnPoints } = map;
  const index = participants.indexOf(participant);
  const own = index > 0 ? spawnPoints[(index * STRIDE) % spawnPoints.length] : undefined;
  return own ?? map.startSpot() ?? middleOf(world);
}

/** The open ground nearest to the middle of a map that names no place. */
function middleOf({ map, nav, bounds }: World): Spot {
  const { x, z } = map.center;
  const reach = Math.max(bounds.maxX - bounds.minX, bounds.maxZ - bounds.minZ) / 2;
  return nav.nearestOpen(x, z, reach) ?? { x, y: map.heightAt(x, z), z };
}
