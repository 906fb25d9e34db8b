// Services for all characters in the round, players and NPCs alike.

import { isColor, isWithin } from '#core/checks.ts';
import { yawFromDir } from '#core/math.ts';
import { cloneData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { equipRole, isRole } from '#game/roles/kit.ts';
import { emptyData } from '#game/world/participant.ts';
import type { Character, CharacterOptions } from '#simulation/characterEntity/character.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';
import type { ActorHandle, Somebody } from './actorHandles.ts';

interface Which {
  /** Only living characters. */
  readonly alive?: boolean;
  readonly team?: string;
}

interface Whom {
  readonly team?: string;
  /** Excludes this team. */
  readonly enemyOf?: string;
  /** Only characters on the ground. */
  readonly grounded?: boolean;
  /** Maximum vertical distance in metres. */
  readonly maxHeight?: number;
  readonly exclude?: Somebody;
}

/** Queries and operations on characters. */
export interface ActorServices {
  /** Returns a handle that is valid for the round. */
  reference(actor: Somebody): ActorHandle;
  references(which?: Which): ActorHandle[];
  /** The position of the feet. */
  position(actor: Somebody): V;
  inspect(actor: Somebody): ActorFacts;
  /** Creates a character without a kit or controller. */
  create(options?: Partial<CharacterOptions>): Character;
  remove(actor: Somebody): void;
  /** The living player characters. */
  observers(): Character[];
  /** The character's last attacker. */
  attacker(actor: Somebody): Character | undefined;
  weaponName(actor: Somebody): string;
  /** The abbreviation of the character's class; empty without one. */
  classLabel(actor: Somebody): string;
  /** Radians. */
  face(actor: Somebody, yaw: number, options?: { readonly pitch?: number }): void;
  /** Whether the value is a character in this world. */
  has(actor: unknown): boolean;
  all(which?: Which): Character[];
  /** The living characters less than `radius` metres from a position. */
  near(place: Spot, radius: number, whom?: Whom): Character[];
  ability(actor: Somebody, name: string): boolean;
  abilitySettings(actor: Somebody, name: string): unknown;
  /** Whether the character has the role, or one derived from it. */
  isRole(actor: Somebody, id: string): boolean;
  /** Adds a role's kit to what the character has. Returns the role id. */
  equipRole(actor: Somebody, id: string, options?: { readonly rng?: () => number }): string;
  /** The mode's own data for the character. */
  data(actor: Somebody): Record<string, unknown>;
  eye(actor: Somebody): V;
  direction(actor: Somebody): V;
  /** Moves a living character on foot to the ground at the position. */
  teleport(actor: Somebody, place: Spot): void;
  /** Moves any character to the position, out of its vehicle if necessary. */
  place(actor: Somebody, place: Spot, options?: { readonly face?: Pick<Spot, 'x' | 'z'> }): Character;
}

export interface ActorFacts {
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

/** Default shirt colour, 0xRRGGBB. */
const PLAIN_SHIRT = 0x6c7d8a;

export function actorFamily(context: ServiceContext): ActorServices {
  const { world, active, actor, handles } = context;
  const memories = new WeakMap<Character, Record<string, unknown>>();

  const all = ({ alive = false, team }: Which = {}): Character[] => {
    active();
    return world.characters.filter(
      (person) => !person.removed && (!alive || person.alive) && (team === undefined || person.team === team),
    );
  };
  const settingsOf = (value: unknown, ability: string): unknown => {
    const { abilities = {} } = actor(value).roleDef ?? {};
    return Object.hasOwn(abilities, ability) ? abilities[ability] : undefined;
  };

  return Object.freeze<ActorServices>({
    reference: handles.reference,
    references: (which) => all(which).map(handles.reference),
    position: (who) => actor(who).pos.clone(),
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
      const person = actor(who);
      if (!Number.isFinite(yaw)) throw new Error('Invalid heading');
      if (pitch !== undefined && !isWithin(pitch, -Math.PI / 2, Math.PI / 2)) {
        throw new Error('Invalid look pitch');
      }
      person.yaw = yaw;
      person.pitch = pitch ?? person.pitch;
    },
    has(value) {
      active();
      const person = value as Character | undefined;
      return world.hasCharacter(person) && !person?.removed;
    },
    all,
    near: (place, radius, whom) => near(context, place, radius, whom),
    ability: (who, name) => Boolean(settingsOf(who, name)),
    abilitySettings: (who, name) => cloneData(settingsOf(who, name)),
    isRole: (who, id) => isRole(actor(who), id),
    equipRole(who, id, { rng = world.random } = {}) {
      const person = actor(who);
      if (typeof rng !== 'function') throw new Error('Role randomness must be a function');
      return equipRole(person, String(id), rng).id;
    },
    data(who) {
      const person = actor(who);
      const data = memories.get(person) ?? emptyData();
      memories.set(person, data);
      return data;
    },
    eye: (who) => actor(who).eyeWorld(new V()),
    direction: (who) => actor(who).lookDir(new V()),
    teleport(who, place) {
      const person = actor(who);
      if (!person.alive || person.inVehicle || person.aboard) {
        throw new Error('Choose a living character on foot.');
      }
      person.placeOnGround(context.point(place));
    },
    place(who, place, { face } = {}) {
      const person = actor(who);
      const point = context.point(place);
      if (face !== undefined && !(Number.isFinite(face?.x) && Number.isFinite(face?.z))) {
        throw new Error('Invalid facing point');
      }
      person.placeOnGround(point);
      if (face) person.yaw = yawFromDir(face.x - person.pos.x, face.z - person.pos.z);
      return person;
    },
  });
}

const factsOf = (person: Character, id: number | undefined): ActorFacts => ({
  id,
  name: person.name,
  team: person.team,
  role: person.role,
  alive: person.alive,
  position: { x: person.pos.x, y: person.pos.y, z: person.pos.z },
  health: person.health,
  maxHealth: person.maxHealth,
  stance: person.stance,
});

/** These fields are replicated, so they are validated: a wrong type would break replication of all characters. */
function createActor({ world }: ServiceContext, options: Partial<CharacterOptions> = {}): Character {
  const { team = '', shirt = PLAIN_SHIRT, name = '', role } = options;
  const texts: unknown[] = [team, name, role ?? ''];
  if (!texts.every((text) => typeof text === 'string') || !isColor(shirt)) {
    throw new Error('Invalid actor team, name, role or shirt color');
  }
  const person = world.addCharacter({ ...options, team, shirt, name });
  person.role = role;
  return person;
}

function near(context: ServiceContext, place: Spot, radius: number, whom: Whom = {}): Character[] {
  const { world, active, point, duration, handles } = context;
  const { team, enemyOf, grounded = false, maxHeight = Infinity } = whom;
  active();
  const center = point(place);
  const reach = duration(radius);
  const excluded = handles.resolve(whom.exclude);
  return world.characters.filter(
    (person) =>
      person.alive &&
      !person.removed &&
      person !== excluded &&
      (team === undefined || person.team === team) &&
      (enemyOf === undefined || person.team !== enemyOf) &&
      (!grounded || person.state === 'ground') &&
      Math.abs(person.pos.y - center.y) < maxHeight &&
      person.pos.distanceTo(center) < reach,
  );
}
