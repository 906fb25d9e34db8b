// Everybody in the round, players and characters of the game alike.

import { isColor, isWithin } from '#core/checks.ts';
import { yawFromDir } from '#core/math.ts';
import { cloneData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { Character, CharacterOptions } from '#simulation/characters/character.ts';
import { equipRole, isRole } from '../../roles/kit.ts';
import { emptyData } from '../../world/participant.ts';
import type { Spot } from '../modeDefinition.ts';
import type { ActorHandle, Somebody } from './actorHandles.ts';
import type { ServiceContext } from './serviceContext.ts';

interface Which {
  /** Only the living. */
  readonly alive?: boolean;
  readonly team?: string;
}

interface Whom {
  readonly team?: string;
  /** Nobody of this team. */
  readonly enemyOf?: string;
  /** Only who stands on the ground. */
  readonly grounded?: boolean;
  /** Metres up or down. */
  readonly maxHeight?: number;
  readonly exclude?: Somebody;
}

/** What a mode may ask about somebody, and do with them. */
export interface ActorServices {
  /** Stands for somebody as long as the round lasts. */
  reference(actor: Somebody): ActorHandle;
  references(which?: Which): ActorHandle[];
  /** The feet. */
  position(actor: Somebody): V;
  inspect(actor: Somebody): ActorFacts;
  /** Makes somebody without a kit, whom nothing leads. */
  create(options?: Partial<CharacterOptions>): Character;
  remove(actor: Somebody): void;
  /** The living characters of players. */
  observers(): Character[];
  /** Who hurt them last. */
  attacker(actor: Somebody): Character | undefined;
  weaponName(actor: Somebody): string;
  /** A few letters for their class, if they have one. */
  classLabel(actor: Somebody): string;
  /** Radians. */
  face(actor: Somebody, yaw: number, options?: { readonly pitch?: number }): void;
  /** Whether that is somebody in this world. */
  has(actor: unknown): boolean;
  all(which?: Which): Character[];
  /** The living less than `radius` metres from a place. */
  near(place: Spot, radius: number, whom?: Whom): Character[];
  ability(actor: Somebody, name: string): boolean;
  abilitySettings(actor: Somebody, name: string): unknown;
  /** Whether they are in the role, or in one that is built on it. */
  isRole(actor: Somebody, id: string): boolean;
  /** Gives them the kit of a role on top of what they have. Answers the id of the role. */
  equipRole(actor: Somebody, id: string, options?: { readonly rng?: () => number }): string;
  /** What the mode keeps of them. */
  data(actor: Somebody): Record<string, unknown>;
  eye(actor: Somebody): V;
  direction(actor: Somebody): V;
  /** Puts who is alive and on foot on the ground at the place. */
  teleport(actor: Somebody, place: Spot): void;
  /** Puts anybody there, out of whatever they sit in. */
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

/** 0xRRGGBB: of whoever is made without a colour. */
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
    equipRole(who, id, { rng = Math.random } = {}) {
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

/** All machines are told these: what is no text or colour would keep them from hearing of anybody. */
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
