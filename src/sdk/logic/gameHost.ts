// A logic runtime's host in the game, over the services of the running round.
import type { LogicProject } from '#content/projects/logic/logicProject.ts';
import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { assert } from '#core/checks.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { HostGameplay, LogicProblem, LogicRuntimeHost } from '#game/logic/runtime/host.ts';
import type { PackageApi } from '#game/packages/packageApi.ts';
import type { ModeServices } from '#game/services/modeServices.ts';
import type { Participant } from '#game/world/participant.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ObjectHandle } from '#simulation/objects/state/objectRecord.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { besideVehicles } from './besideVehicles.ts';

const MAX_LOGGED_PROBLEMS = 20;
const SPAWN_OFFSET_METRES = 0.005;

/** A package's API lasts as long as its world, and so do these. */
const serverVariables = new WeakMap<PackageApi, Map<unknown, unknown>>();

export function gameHost({ id, kind }: LogicProject, api: PackageApi, settings: unknown): LogicRuntimeHost {
  const { factions, gameplay: game } = api;
  if (!serverVariables.has(api)) serverVariables.set(api, new Map());
  return {
    serverVariables: serverVariables.get(api),
    settings,
    gameplay: { ...gameplayOver(game), ...spawningOver(api, kind) },
    players: () => game.players.list(),
    random: () => game.random(),
    createTimers: (label) => game.resources.create(label),
    createTeam(declaration, label) {
      const team = `${kind}.${id}.team.${declaration}`;
      assert(!factions.has(team), 'Team ID is already in use.');
      factions.define(team, { label });
      return team;
    },
    listTeams: () => factions.list(),
    hasTeam: (team) => factions.has(team),
    teamOf(character: Character) {
      const team = factions.of(character);
      return team !== undefined && factions.has(team) ? team : undefined;
    },
    assignTeam: (character: Character, team) => factions.set(character, team),
    setRelationship: (left, right, relation) => factions.setRelationship(left, right, relation),
    report: problemLog(id),
  };
}

/** Logs each distinct problem once. */
function problemLog(project: string): (problem: LogicProblem) => void {
  const logged = new Set<string>();
  return ({ script, block, event, message }) => {
    const key = `${script}\n${block}\n${message}`;
    if (logged.has(key) || logged.size >= MAX_LOGGED_PROBLEMS) return;
    logged.add(key);
    console.warn(`Logic script ${project}, "${script}" (on ${event}, block ${block}): ${message}`);
  };
}

const gameplayOver = ({
  map,
  actors,
  objects,
  vehicles,
  vitals,
  equipment,
}: ModeServices): Omit<HostGameplay, 'spawn' | 'respawn'> => ({
  zones: () => map.zones(),
  point: (name) => map.places(name)[0],
  characters: () => actors.all({ alive: true }),
  position: (actor: Character) => actors.position(actor),
  hasObject: (object, kind) =>
    kind === 'vehicle' ? vehicles.all().includes(object as Vehicle) : objects.has(object as ObjectHandle),
  objectPosition(object, kind) {
    if (kind === 'vehicle') return vehicles.inspect(object as Vehicle).position;
    const [x, y, z] = objects.inspect(object as ObjectHandle).position;
    return { x, y, z };
  },
  setHealth: (actor: Character, points) => vitals.setHealth(actor, points),
  heal: (actor: Character, points) => vitals.heal(actor, points),
  protect: (actor: Character, isProtected) => vitals.protect(actor, isProtected),
  damage: (actor: Character, amount, attacker: Character | undefined) =>
    vitals.damage(actor, amount, { attacker }),
  teleport: (actor: Character, at) => actors.place(actor, at),
  equipment: {
    give(actor: Character, id) {
      if (equipment.give(actor, id)) return;
      // A block can't tell that it didn't fit, and may have taken a price for it. So a gun's spare rounds arrive anyway.
      const { ammo = '', startReserve = 0 } = ITEMS[id] as Partial<GunDefinition>;
      if (ITEMS[ammo]) equipment.carry(actor, ammo, startReserve);
      // But a mode that refills everybody's grenades again and again must not cover the ground with them.
      if (!equipment.has(actor, id)) equipment.give(actor, id, { reserve: 0, drop: true });
    },
    take: (actor: Character, id) => equipment.take(actor, id),
    role: (actor: Character, id) => actors.equipRole(actor, id),
  },
  remove(kind, value) {
    if (kind === 'vehicle') vehicles.remove(value as Vehicle);
    else if (kind === 'object') objects.remove(value as ObjectHandle);
    else actors.remove(value as Character);
  },
});

function spawningOver(api: PackageApi, kind: LogicProject['kind']): Pick<HostGameplay, 'spawn' | 'respawn'> {
  const { gameplay, objects: definitions, world } = api;
  const { actors, objects, vehicles, players, spawn } = gameplay;
  /** The height of the place, raised if the lower part of something, `extent` metres, would be in the ground. */
  const aboveGround = ({ x, y, z }: Vector3Like, extent = 0): number =>
    Math.max(y, world.groundHeight(x, z, y) + extent);

  /** A free place on the floor. The middle of a zone hangs above it, as high as the tables beside it. */
  function openSpot(at: Vector3Like): Vector3Like {
    const { x, y, z } = at;
    return spawn.open(world.nav.walkable(x, z, y) ? at : { x, y: world.groundHeight(x, z, y), z });
  }

  function spawnVehicle(type: string, at: Vector3Like): object {
    const place = besideVehicles(api, type, { x: at.x, y: aboveGround(at), z: at.z });
    const craft = vehicles.create(type, { at: place });
    // Stock vehicles only admit their own team, but nobody is in this one's.
    if ('openToAll' in craft) craft.openToAll = true;
    return craft;
  }

  function spawnObject(id: string, at: Vector3Like): object {
    const [, height] = definitions.get(id).size;
    return objects.create(id, { position: [at.x, aboveGround(at, height / 2), at.z] });
  }

  function spawnCharacter(name: string, at: Vector3Like): object {
    const actor = actors.create({ name });
    try {
      const { x, y, z } = openSpot(at);
      // From exactly the same point, several would be pushed apart in a single row.
      const [dx, dz] = [Math.cos(actor.id), Math.sin(actor.id)];
      return actors.place(actor, { x: x + SPAWN_OFFSET_METRES * dx, y, z: z + SPAWN_OFFSET_METRES * dz });
    } catch (failure) {
      actors.remove(actor);
      throw failure;
    }
  }

  /** For a player who hasn't clicked yet. Returns whether that brought them back: the mode may do so, or another stack. */
  function continueDeath(player: Participant): boolean {
    const death = gameplay.death.state(player);
    if (!death?.ready || death.continued) return false;
    gameplay.death.continue(player, death.id);
    return player.alive;
  }

  const spawners = { vehicle: spawnVehicle, object: spawnObject, character: spawnCharacter };
  return {
    spawn: (what, name, at) => spawners[what](name, at),
    respawn(player: Participant, at) {
      const place = at && openSpot(at);
      const isBack = continueDeath(player);
      // Only `join` gives players the side and the equipment of the mode that an addon runs in.
      if (isBack || ((kind === 'addon' || !place) && players.respawn(player))) {
        if (place && player.character) actors.place(player.character, place);
        return true;
      }
      // A mode's `join` may skip a player who still has a body, even if it is a corpse.
      const spot = place ?? (player.alive ? undefined : players.spot(player));
      return spot !== undefined && players.respawn(player, spot);
    },
  };
}
