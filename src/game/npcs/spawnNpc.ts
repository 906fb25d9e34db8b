import { isCharacterModel } from '#content/characters/characterModels.ts';
import { HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import { reportMisspelling } from '#content/packages/reportMistake.ts';
import { ITEMS } from '#content/stock/items.ts';
import { type Outfit, outfitNamed } from '#content/stock/outfits.ts';
import { DEFAULT_SHIRT_COLOR } from '#content/stock/palette.ts';
import { assert, isColor } from '#core/checks.ts';
import { isRecord, recordKeys } from '#core/plainData.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { BRAIN_SETTINGS } from '#simulation/npc/brain/brainOptions.ts';
import type { ResolvedRole } from '#simulation/roles/role.ts';
import { equipRole, roleOf } from '../roles/kit.ts';
import { isHumanSized, openSpotFor } from '../world/queries/bodyNavigation.ts';
import type { World } from '../world/world.ts';

export interface NpcSpawnOptions<BrainOptions> {
  /** Defaults to "civilian". */
  readonly role?: string;
  /** Defaults to the map's start. The NPC is placed on open ground nearby. */
  readonly at?: Vector3Like;
  /** Defaults to the role's faction, else "neutral". */
  readonly team?: string;
  readonly name?: string;
  /** 0xRRGGBB; also the team colour of its clothes. */
  readonly shirt?: number;
  /** An outfit or the name of one, in place of the role's. */
  readonly outfit?: string | Outfit;
  /** Item ids, in place of the role's weapons and supplies. */
  readonly loadout?: readonly string[];
  /** NPCs that share this object patrol together and share their sightings. */
  readonly squad?: object;
  /** The role id recorded on the character, in place of `role`. */
  readonly modelRole?: string;
  /** A character model; for human bodies only. */
  readonly modelId?: string;
  /** The yaw in radians; random by default. */
  readonly heading?: number;
  readonly brain?: BrainOptions;
}

const SPAWN_FIELDS = recordKeys<keyof NpcSpawnOptions<object>>({
  role: true,
  at: true,
  team: true,
  name: true,
  shirt: true,
  outfit: true,
  loadout: true,
  squad: true,
  modelRole: true,
  modelId: true,
  heading: true,
  brain: true,
});

const BRAIN_FIELDS = recordKeys({ ...BRAIN_SETTINGS, add: true, targeting: true });

/** Creates, equips and places an NPC, then calls `start` to give it a brain. A failure leaves no character behind. */
export function spawnNpc(
  world: World,
  options: NpcSpawnOptions<object>,
  start: (character: Character, role: ResolvedRole) => void,
): Character {
  const { role, body, at, kit, heading, identity } = checkedOptions(world, options);
  const spot = isHumanSized(body) ? world.openSpot(at.x, at.z, at.y) : openSpotFor(world.map, body, at);
  assert(spot, `No space for body ${body.id} near spawn`);

  const character = world.addCharacter(identity);
  try {
    equipRole(character, kit);
    character.role = identity.role;
    character.placeOnGround(world.besideVehicle(spot));
    character.yaw = heading ?? world.random() * 2 * Math.PI;
    start(character, role);
    return character;
  } catch (failure) {
    world.removeCharacter(character);
    throw failure;
  }
}

/** Fills in the defaults, and throws on the first invalid option. */
function checkedOptions(world: World, options: NpcSpawnOptions<object>) {
  reportMisspelling('npc.spawn', options, SPAWN_FIELDS);
  reportMisspelling('npc.spawn', options.brain, BRAIN_FIELDS, 'brain.');
  if (options.team !== undefined) world.factions.reportMisspelt(options.team);
  const role = roleOf(world, String(options.role ?? 'civilian'));
  const body = world.packages.bodies.get(role.body ?? HUMAN_BODY.id);
  const {
    at = world.map.startSpot() ?? world.map.spawnPoints[0],
    shirt = DEFAULT_SHIRT_COLOR,
    name = '',
  } = options;
  const {
    team = role.faction ?? 'neutral',
    modelRole = role.id,
    modelId,
    loadout,
    heading,
    brain = {},
  } = options;
  const isHuman = body.id === HUMAN_BODY.id;
  const outfit = typeof options.outfit === 'string' ? outfitNamed(options.outfit) : options.outfit;

  assert(
    at && [at.x, at.y, at.z].every(Number.isFinite),
    'NPC spawn needs a finite {x,y,z} position in meters',
  );
  const areTexts = [team, name, modelRole].every((text) => typeof text === 'string') && team !== '';
  assert(
    areTexts && isColor(shirt) && (heading === undefined || Number.isFinite(heading)),
    'Invalid NPC team, name, shirt color or heading',
  );
  assert(
    modelId === undefined || (isHuman && isCharacterModel(modelId)),
    'NPC modelId must name an installed human model',
  );
  assert(
    options.outfit === undefined || Array.isArray(outfit),
    `Unknown NPC outfit: ${String(options.outfit)}`,
  );
  assert(
    loadout === undefined ||
      (Array.isArray(loadout) && loadout.every((id) => typeof id === 'string' && ITEMS[id])),
    'NPC loadout must contain installed item IDs',
  );
  assert(isRecord(brain), 'NPC brain options must be an object');

  const equipped = { ...role, ...(loadout && { loadout, oneOf: [], supplies: [] }) };
  const kit = outfit ? dressedIn(equipped, outfit) : equipped;
  return { role, body, at, kit, heading, identity: { team, shirt, name, role: modelRole, modelId } };
}

/** The outfit is worn before the kit is given, so that its pockets hold the supplies and spare rounds. */
const dressedIn = (role: ResolvedRole, outfit: Outfit): ResolvedRole => ({
  ...role,
  look: { ...role.look, outfit },
  looks: Object.assign(
    Object.create(null),
    Object.fromEntries(Object.entries(role.looks).map(([faction, look]) => [faction, { ...look, outfit }])),
  ),
});
