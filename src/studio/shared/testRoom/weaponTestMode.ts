// The test room of the Weapon and NPC Workshops: a flat range with a backstop and a practice dummy.
import type { MapDocument } from '#content/documents/mapDocument.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { clamp } from '#core/math.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import { MODES } from '#game/modes/modeCatalogue.ts';
import type { ModeServices } from '#game/services/modeServices.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';

export const WEAPON_TEST_MODE = 'weaponWorkshopTest';
export const WEAPON_TEST_SPAWN = Object.freeze({ x: 0, y: 2, z: 6 });
/** Metres from the spawn. */
export const DEFAULT_DUMMY_DISTANCE = 10;
export const DUMMY_DISTANCE_RANGE = [3, 25] as const;
/** With pockets and a pack, because reloading takes rounds from the inventory. */
const WEAPON_TEST_OUTFIT = ['tshirt', 'cargoPants', 'sneakers', 'daypack'];

export function weaponTestRoomDocument(): MapDocument {
  const room = newMap({ id: 'weapon-test-room', label: 'Weapon test room', size: 64 });
  const { data } = room;
  const { x, y, z } = WEAPON_TEST_SPAWN;
  if (data.terrain) data.terrain.origin = [-32, y, -32];
  data.spawn = [x, y, z];
  data.objects.push({
    id: 'backstop',
    type: 'block',
    position: [0, 4, -28],
    size: [30, 4, 1],
    yaw: 0,
    color: 0x7a8a9c,
    properties: {},
  });
  return room;
}

/** Replaces the previous dummy with a new one, straight ahead of the spawn and facing it. */
function placeDummy({ actors }: ModeServices, distance: unknown, previous?: Character): Character {
  if (previous && actors.has(previous)) actors.remove(previous);
  const dummy = actors.create({ team: 'dummy', shirt: 0xb78661, name: 'Test dummy' });
  const metres = clamp(Number(distance) || DEFAULT_DUMMY_DISTANCE, ...DUMMY_DISTANCE_RANGE);
  actors.place(dummy, { ...WEAPON_TEST_SPAWN, z: WEAPON_TEST_SPAWN.z - metres });
  actors.face(dummy, Math.PI);
  return dummy;
}

export class WeaponTestMode extends GameMode {
  static override readonly id = WEAPON_TEST_MODE;
  static override readonly label = 'Weapon test room';

  dummy: Character | undefined;

  override setup(): void {
    this.game.rules.friendlyFire(true);
    this.resetDummy();
  }

  override join(participant: Participant): void {
    super.join(participant);
    const { character } = participant;
    if (!character) return;
    const { actors, equipment } = this.game;
    actors.place(character, WEAPON_TEST_SPAWN);
    actors.face(character, 0);
    equipment.outfit(character, WEAPON_TEST_OUTFIT);
  }

  override onDeathContinue(participant: Participant): void {
    this.spawnParticipant(participant, this.participantSpot(participant));
    this.join(participant);
  }

  /** `distance` is in metres, as typed. */
  resetDummy(distance?: number | string): Character {
    this.dummy = placeDummy(this.game, distance, this.dummy);
    return this.dummy;
  }
}

/** Adds the mode to this window's catalogue. Call it after the installed modes are loaded. */
export function registerWeaponTestMode(): void {
  MODES[WEAPON_TEST_MODE] = WeaponTestMode;
}

export function weaponTestMode({ mode }: World): WeaponTestMode {
  if (!(mode instanceof WeaponTestMode)) throw new Error('The test room is not running');
  return mode;
}
