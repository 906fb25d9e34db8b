// Services for all characters in the round, players and NPCs alike.
import { DEFAULT_SHIRT_COLOR } from '#content/stock/palette.ts';
import { isColor, isWithin } from '#core/checks.ts';
import { yawFromDir } from '#core/math.ts';
import { cloneData } from '#core/plainData.ts';
import type { ScriptData, ScriptValue } from '#core/scriptValue.ts';
import { V } from '#core/vector.ts';
import { abilityOf, equipRole, isRole } from '#game/roles/kit.ts';
import { emptyData } from '#game/world/participant.ts';
import type { Character, CharacterOptions } from '#simulation/characterEntity/character.ts';
import { feetOf } from '#simulation/inventory/feet.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';
import type { ActorHandle, ActorRef } from './actorHandles.ts';

interface ActorFilter {
  /** Only living characters. */
  readonly alive?: boolean;
  readonly team?: string;
}

interface NearbyFilter {
  readonly team?: string;
  /** Excludes this team. */
  readonly enemyOf?: string;
  /** Only characters on the ground. */
  readonly grounded?: boolean;
  /** Maximum vertical distance in metres. */
  readonly maxHeight?: number;
  readonly exclude?: ActorRef;
}

/** Queries and operations on characters. */
export interface ActorServices {
  /** Returns a handle that is valid for the round. */
  reference(actor: ActorRef): ActorHandle;
  references(filter?: ActorFilter): ActorHandle[];
  /** The position of the feet, also aboard a boat. */
  position(actor: ActorRef): V;
  inspect(actor: ActorRef): ActorFacts;
  /** Creates a character without a kit or controller. */
  create(options?: Partial<CharacterOptions>): Character;
  remove(actor: ActorRef): void;
  /** The living player characters. */
  observers(): Character[];
  /** The character's last attacker. */
  attacker(actor: ActorRef): Character | undefined;
  weaponName(actor: ActorRef): string;
  /** The abbreviation of the character's class; empty without one. */
  classLabel(actor: ActorRef): string;
  /** Turns the character; radians, 0 looks along −Z. A server's players turn only as they spawn: their view is their own. */
  face(actor: ActorRef, yaw: number, options?: { readonly pitch?: number }): void;
  /** Whether the value is a character in this world. */
  has(actor: unknown): boolean;
  all(filter?: ActorFilter): Character[];
  /** The living characters less than `radius` metres from a position. */
  near(place: Spot, radius: number, filter?: NearbyFilter): Character[];
  ability(actor: ActorRef, name: string): boolean;
  abilitySettings(actor: ActorRef, name: string): ScriptValue;
  /** Whether the character has the role, or one derived from it. */
  isRole(actor: ActorRef, id: string): boolean;
  /** Adds a role's kit to what the character has. Returns the role id. */
  equipRole(actor: ActorRef, id: string, options?: { readonly rng?: () => number }): string;
  /** The mode's own data for the character. */
  data(actor: ActorRef): ScriptData;
  eye(actor: ActorRef): V;
  direction(actor: ActorRef): V;
  /** Moves a living character on foot to the ground at the position. */
  teleport(actor: ActorRef, place: Spot): void;
  /** Moves any character to the position, out of its vehicle if necessary. `face` is a point to turn to. */
  place(actor: ActorRef, place: Spot, options?: { readonly face?: Pick<Spot, 'x' | 'z'> }): Character;
}

interface ActorFacts {
  readonly id: number | undefined;
  readonly name: string;
  readonly team: string;
  readonly role: string | undefined;
  readonly alive: boolean;
  readonly position: Spot;
  readonly health: number;
  readonly maxHealth: number;
  readonly stance: Character['stance'];
}

export function createActorServices(context: ServiceContext): ActorServices {
  const { world, active, actor, handles } = context;
  const modeData = new WeakMap<Character, ScriptData>();

  const all = ({ alive = false, team }: ActorFilter = {}): Character[] => {
    active();
    return world.characters.filter(
      (character) =>
        !character.removed && (!alive || character.alive) && (team == null || character.team === team),
    );
  };

  return Object.freeze<ActorServices>({
    reference: handles.reference,
    references: (filter) => all(filter).map(handles.reference),
    position: (who) => feetOf(actor(who), new V()),
    inspect: (who) => factsOf(actor(who), world.replication.id(actor(who))),
    create(options) {
      active();
      return createActor(context, options);
    },
    remove: (who) => world.removeCharacter(actor(who)),
    observers() {
      active();
      return world.observers;
    },
    attacker: (who) => actor(who).lastAttacker as Character | undefined,
    weaponName: (who) => actor(who).item.def.name ?? 'Unknown',
    classLabel: (who) => actor(who).cls?.short ?? '',
    face(who, yaw, { pitch } = {}) {
      const character = actor(who);
      if (!Number.isFinite(yaw)) throw new Error('Invalid heading');
      if (pitch !== undefined && !isWithin(pitch, -Math.PI / 2, Math.PI / 2)) {
        throw new Error('Invalid look pitch');
      }
      character.yaw = yaw;
      character.pitch = pitch ?? character.pitch;
    },
    has(value) {
      active();
      const character = value as Character | undefined;
      return world.hasCharacter(character) && !character?.removed;
    },
    all,
    near: (place, radius, filter) => near(context, place, radius, filter),
    ability: (who, name) => Boolean(abilityOf(actor(who), name)),
    abilitySettings: (who, name) => cloneData(abilityOf(actor(who), name)),
    isRole: (who, id) => isRole(actor(who), id),
    equipRole(who, id, { rng = world.random } = {}) {
      const character = actor(who);
      if (typeof rng !== 'function') throw new Error('Role randomness must be a function');
      return equipRole(character, String(id), rng).id;
    },
    data(who) {
      const character = actor(who);
      const data = modeData.get(character) ?? emptyData();
      modeData.set(character, data);
      return data;
    },
    eye: (who) => actor(who).eyeWorld(new V()),
    direction: (who) => actor(who).lookDir(new V()),
    teleport(who, place) {
      const character = actor(who);
      if (!character.alive || character.inVehicle || character.aboard) {
        throw new Error('Choose a living character on foot.');
      }
      character.placeOnGround(context.point(place));
    },
    place(who, place, { face } = {}) {
      const character = actor(who);
      const point = context.point(place);
      if (face !== undefined && !(Number.isFinite(face?.x) && Number.isFinite(face?.z))) {
        throw new Error('Invalid facing point');
      }
      character.placeOnGround(point);
      if (face) character.yaw = yawFromDir(face.x - character.pos.x, face.z - character.pos.z);
      return character;
    },
  });
}

function factsOf(character: Character, id: number | undefined): ActorFacts {
  const { name, team, role, alive, health, maxHealth, stance } = character;
  const { x, y, z } = feetOf(character, new V());
  return { id, name, team, role, alive, position: { x, y, z }, health, maxHealth, stance };
}

/** These fields are replicated, so they are validated: a wrong type would break replication of all characters. */
function createActor({ world }: ServiceContext, options: Partial<CharacterOptions> = {}): Character {
  const { team = '', shirt = DEFAULT_SHIRT_COLOR, name = '', role, modelId, isPlayer } = options;
  const texts: unknown[] = [team, name, role ?? '', modelId ?? ''];
  if (!texts.every((text) => typeof text === 'string') || !isColor(shirt)) {
    throw new Error('Invalid actor team, name, role, model or shirt color');
  }
  const character = world.addCharacter({ ...options, team, shirt, name, isPlayer: Boolean(isPlayer) });
  character.role = role;
  return character;
}

function near(context: ServiceContext, place: Spot, radius: number, filter: NearbyFilter = {}): Character[] {
  const { world, active, point, duration, handles } = context;
  const { team, enemyOf, grounded = false, maxHeight = Infinity } = filter;
  active();
  const center = point(place);
  const reach = duration(radius);
  const excluded = handles.resolve(filter.exclude);
  const feet = new V();
  return world.characters.filter(
    (character) =>
      character.alive &&
      !character.removed &&
      character !== excluded &&
      (team == null || character.team === team) &&
      (enemyOf == null || character.team !== enemyOf) &&
      (!grounded || character.state === 'ground') &&
      Math.abs(feetOf(character, feet).y - center.y) < maxHeight &&
      feet.distanceTo(center) < reach,
  );
}
