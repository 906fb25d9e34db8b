// Default spawning of participants.
import { isCharacterModel } from '#content/characters/characterModels.ts';
import { reportMisspelling } from '#content/packages/reportMistake.ts';
import { PALETTE } from '#content/stock/palette.ts';
import { yawFromDir } from '#core/math.ts';
import { recordKeys } from '#core/plainData.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { emitGuarded } from '#simulation/emitGuarded.ts';
import type { Participant } from '../world/participant.ts';
import type { World } from '../world/world.ts';
import type { ModeOptions, SpawnOptions, Spot } from './modeDefinition.ts';

interface SpawningMode {
  readonly world: World;
  readonly options: ModeOptions;
  readonly settings: Readonly<Record<string, unknown>>;
}

const SPAWN_FIELDS = recordKeys<keyof SpawnOptions>({ team: true, shirt: true });

/** Spawns a new character for a participant near the spot, facing the map's centre. */
export function spawnParticipant(
  mode: SpawningMode,
  participant: Participant,
  spot: Spot,
  options: SpawnOptions = {},
): Character {
  const { world } = mode;
  const { team = `player-${participant.id}`, shirt = PALETTE.player } = options;
  reportMisspelling('spawnParticipant', options, SPAWN_FIELDS);
  if (options.team !== undefined) world.factions.reportMisspelt(options.team);
  const modelId = modelFor(mode, participant);
  const { name } = participant;
  // A model that the player chose has its own face.
  const variation = modelId === undefined ? participant.id : 0;
  const character = world.addCharacter({ team, shirt, isPlayer: true, name, modelId, variation });
  character.placeOnGround(world.besideVehicle(world.openSpot(spot.x, spot.z, spot.y)));
  const { center } = world.map;
  character.yaw = yawFromDir(center.x - character.pos.x, center.z - character.pos.z);
  world.possess(participant, character);
  emitGuarded(world, 'playerSpawned', { participant, character });
  return character;
}

/** The participant's preferred model, if it exists and the host allows custom models. */
function modelFor({ options, settings }: SpawningMode, { prefs, local }: Participant): string | undefined {
  const wanted = prefs.modelId ?? (local ? options.playerModel : undefined);
  return settings.customModels === true && isCharacterModel(wanted) ? wanted : undefined;
}

/** A prime stride through the spawn points, so that consecutive players spawn far apart. */
const SPAWN_INDEX_STRIDE = 7919;

/** The first participant spawns at the map's start, the others at its spawn points. */
export function participantSpot(world: World, participant: Participant): Spot {
  const { map, participants } = world;
  const { spawnPoints } = map;
  const index = participants.indexOf(participant);
  const own = index > 0 ? spawnPoints[(index * SPAWN_INDEX_STRIDE) % spawnPoints.length] : undefined;
  return own ?? map.startSpot() ?? mapCenterSpot(world);
}

/** Fallback for a map without spawn points: the walkable position nearest to its centre. */
function mapCenterSpot({ map, nav, bounds }: World): Spot {
  const { x, z } = map.center;
  const reach = Math.max(bounds.maxX - bounds.minX, bounds.maxZ - bounds.minZ) / 2;
  return nav.nearestOpen(x, z, reach) ?? { x, y: map.heightAt(x, z), z };
}
