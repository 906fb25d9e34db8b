// The adapter between logic values and the host's gameplay operations.
import { assert } from '#core/checks.ts';
import type { Actions, Places, SpawnKind } from '../language/services.ts';
import {
  CharacterReference,
  ObjectReference,
  PlayerReference,
  Position,
  ZoneReference,
} from '../language/values.ts';
import type { Dispatch, HostCharacter, HostGameplay } from './host.ts';
import type { References } from './references.ts';
import { insideOf, type Located, locateAll, type NamedZone, namedZones, pollZones } from './zoneOccupancy.ts';

const MAX_NAME_LENGTH = 128;

interface LogicGameplay {
  readonly places: Places;
  readonly actions: Actions;
  /** Polls the zones, which are read from the map once. */
  update(): void;
}

export function logicGameplay(host: HostGameplay, references: References, dispatch: Dispatch): LogicGameplay {
  const zones = namedZones(host);
  const lastPlaces = new Map<HostCharacter, Located>();
  const spawnedKinds = new WeakMap<object, SpawnKind>();

  const zoneOf = (value: unknown): NamedZone => {
    const zone = value instanceof ZoneReference && zones.get(value.name);
    assert(zone, 'Choose a named zone on the current map.');
    return zone;
  };
  const objectOf = (value: unknown): { object: object; kind: SpawnKind } | undefined => {
    const object = value instanceof ObjectReference ? references.entity(value) : undefined;
    const kind = (object && spawnedKinds.get(object)) ?? 'object';
    return object && host.hasObject(object, kind) ? { object, kind } : undefined;
  };
  const position = (value: unknown): Position => {
    if (value instanceof Position) return value;
    if (value instanceof ZoneReference) return new Position(zoneOf(value).position);
    const found = objectOf(value);
    if (found) return new Position(host.objectPosition(found.object, found.kind));
    const body = references.body(references.characterOf(value) ?? value);
    assert(body, 'Choose an existing subject or position.');
    return new Position(host.position(body));
  };
  const bodyOf = (value: unknown): HostCharacter => references.requireBody(value);

  const places: Places = {
    position,
    point(name) {
      const point = host.point(name);
      assert(point, `No point named "${name}" on this map.`);
      return new Position(point);
    },
    zone(name) {
      const zone = zones.get(name);
      assert(zone, `No zone named "${name}" on this map.`);
      return zone.reference;
    },
    contents: (zone) => insideOf(zoneOf(zone), locateAll(host)).map((body) => references.character(body)),
  };

  const actions: Actions = {
    spawn(kind, name, at) {
      assert(
        typeof name === 'string' && name.length <= MAX_NAME_LENGTH && name.trim(),
        'Enter a name or installed content ID.',
      );
      const spawned = host.spawn(kind, name.trim(), position(at));
      if (kind === 'character') return references.character(spawned as HostCharacter);
      spawnedKinds.set(spawned, kind);
      return references.object(spawned);
    },
    respawn(player, at, isInLoop = false) {
      const participant = references.participant(player);
      assert(participant, 'Choose a connected player.');
      const isBack = host.respawn(participant, at === undefined ? undefined : position(at));
      // A loop that brings everybody back must not end at the first who is alive or has yet to continue.
      assert(isBack || isInLoop, 'This player cannot respawn yet.');
    },
    setHealth: (character, points) => host.setHealth(bodyOf(character), points),
    heal: (character, points) => host.heal(bodyOf(character), points),
    protect: (character, isProtected) => host.protect(bodyOf(character), isProtected),
    damage: (character, amount, attacker) =>
      host.damage(bodyOf(character), amount, attacker === undefined ? undefined : bodyOf(attacker)),
    teleport(character, at) {
      const body = bodyOf(character);
      const place = position(at);
      // A loop that moves everybody must not end at the first who is dead.
      if (!body.alive) return;
      host.teleport(body, place);
      lastPlaces.delete(body);
    },
    equipment(method, character, item) {
      const body = bodyOf(character);
      assert(typeof item === 'string' && item.trim(), 'Enter an installed item or loadout ID.');
      host.equipment[method](body, item);
    },
    characters: () => host.characters().map((body) => references.character(body)),
    exists(value) {
      if (value instanceof ObjectReference) return objectOf(value) !== undefined;
      const isEntity = value instanceof CharacterReference || value instanceof PlayerReference;
      return (isEntity ? references.entity(value) : value) !== undefined;
    },
    remove(value, isInLoop = false) {
      // A loop that clears away the last round's vehicles must not end at the first that was destroyed.
      if (isInLoop && !actions.exists(value)) return;
      const found =
        value instanceof CharacterReference
          ? { kind: 'character' as const, object: bodyOf(value) }
          : objectOf(value);
      assert(found, 'Choose an existing character or object.');
      assert(!references.playerOf(value), 'Use Kill for a player character.');
      host.remove(found.kind, found.object);
    },
  };
  return { places, actions, update: () => pollZones(host, zones.values(), dispatch, lastPlaces) };
}
