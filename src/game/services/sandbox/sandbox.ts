import { assert } from '#core/checks.ts';
import { runAll } from '#core/disposal.ts';
import { followLeader } from '#game/npcs/npcOperations.ts';
import type { SpawnMenu } from '#game/presentation/presentation.ts';
import type { SpawnEntry, SpawnKind } from '#game/sandbox/catalog/spawnEntry.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import { copyOfEntry } from '#game/sandbox/tools/copyOfEntry.ts';
import type { SandboxMode, SpawnOptions } from '#game/sandbox/tools/sandboxHooks.ts';
import { SandboxTools } from '#game/sandbox/tools/sandboxTools.ts';
import type { Participant } from '#game/world/participant.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { MAX_LIGHTS, MAX_OBJECTS } from '#simulation/objects/lifecycle/createObject.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';
import { type NpcRequest, npcSpawner } from './spawnEntryNpc.ts';
import { createThing, partsOf, removeThing } from './spawnKinds.ts';
import { createToolGun, holdsThing, type ToolGun } from './toolGun.ts';

/** Sandbox play. The mode decides who may spawn what and where; these services carry it out. */
export interface SandboxServices {
  /** How many objects and lights the world can hold, and how many NPCs it should: more of them are slow. */
  readonly limits: { readonly objects: number; readonly lights: number; readonly npcs: number };
  /** Whether any participant's tool gun holds the body. */
  holding(body: RigidBody): boolean;
  /** Copies of the spawn entries that this world can create. */
  list(filter?: {
    readonly kind?: string;
    readonly category?: string;
    readonly query?: string;
  }): SpawnEntry[];
  entry(id: string): SpawnEntry | undefined;
  /** Creates a tool gun. The mode must implement `SandboxHooks`. */
  tools(participant: Participant): ToolGun;
  /** Creates a spawn menu, for the mode's `spawnMenu` field. */
  menu(): SpawnMenu;
  /** Creates an entry's thing on a ground point, owned by the participant. */
  create(entryId: string, at: Spot, options: CreateOptions): object | undefined;
  /** Removes something that `create` made. */
  remove(kind: string, thing: object): void;
}

export interface CreateOptions {
  readonly participant: Participant;
  readonly options?: Partial<SpawnOptions>;
  /** An NPC's team; defaults to "friendly". */
  readonly faction?: string;
  /** The role whose brain an NPC gets, in place of the entry's. */
  readonly npcRole?: string;
}

/** A step with 200 NPCs in the city took 8 ms: half of the time that there is, before anything is sent to players. */
const MAX_NPCS = 128;
const OWNED_KINDS: readonly string[] = ['prop', 'vehicle', 'boat'];

export function createSandboxServices(context: ServiceContext): SandboxServices {
  const { world, mode, active, actor, point, closing } = context;
  const toolGuns = new Set<SandboxTools>();
  const menus: SpawnMenu[] = [];
  const spawns = new WeakMap<object, { readonly kind: SpawnKind; readonly participant: Participant }>();
  const spawnNpc = npcSpawner(world);
  const npcs = new Set<Character>();
  closing.add(() => {
    const owned = [...toolGuns, ...menus.splice(0)];
    toolGuns.clear();
    runAll(owned.map((each) => () => each.dispose()));
  });

  const isSpawnOf = (participant: Participant, thing: object): boolean =>
    spawns.get(thing)?.participant === participant;
  const checkParticipant = (participant: Participant): void =>
    assert(world.participants.includes(participant), 'Unknown participant');
  // The catalogue is shared by all worlds, but vehicle definitions belong to one.
  const isUsable = ({ kind, content }: SpawnEntry): boolean =>
    (kind !== 'vehicle' && kind !== 'boat') || world.vehicleDefinitions.has(content);

  function createNpc(entry: SpawnEntry, request: NpcRequest): Character {
    for (const npc of npcs) if (!npc.alive || npc.removed) npcs.delete(npc);
    const npc = spawnNpc(entry, request);
    npcs.add(npc);
    return npc;
  }

  // Followers outlive their leader's character, and follow the participant's next one.
  const bodies = new WeakMap<Participant, Character>();
  closing.add(
    world.events.on('possessed', ({ participant, character }) => {
      const last = bodies.get(participant);
      bodies.set(participant, character);
      for (const npc of npcs) if (last && npc.brain?.leader === last) followLeader(npc, character);
    }),
  );

  return Object.freeze<SandboxServices>({
    limits: Object.freeze({ objects: MAX_OBJECTS, lights: MAX_LIGHTS, npcs: MAX_NPCS }),
    holding(body) {
      active();
      for (const { held, participant } of toolGuns) {
        if (held?.body === body && world.participants.includes(participant)) return true;
      }
      return false;
    },
    list({ kind, category = '', query = '' } = {}) {
      active();
      assert(
        typeof category === 'string' && typeof query === 'string',
        'Spawn search category/query must be text',
      );
      return spawnRegistry
        .list(category, query)
        .filter((entry) => (!kind || entry.kind === kind) && isUsable(entry))
        .map(copyOfEntry);
    },
    entry(id) {
      active();
      const entry = spawnRegistry.get(id);
      return entry && isUsable(entry) ? copyOfEntry(entry) : undefined;
    },
    tools(participant) {
      active();
      checkParticipant(participant);
      return createToolGun(new SandboxTools(mode as SandboxMode, participant), context, {
        toolGuns,
        isSpawnOf,
      });
    },
    menu() {
      active();
      const menu = world.presentation.spawnMenu(mode);
      menus.push(menu);
      return menu;
    },
    create(entryId, place, request) {
      active();
      const { participant, options = {}, faction = 'friendly', npcRole } = { ...request };
      const entry = spawnRegistry.get(entryId);
      assert(entry, 'Unknown spawn entry');
      checkParticipant(participant);
      const creator = actor(participant.character);
      const at = point(place);
      let thing: unknown;
      if (entry.create)
        thing = entry.create({ world, mode, participant, position: at, options: { ...options } });
      else if (entry.kind === 'npc')
        thing = createNpc(entry, { creator, at, yaw: creator.worldYaw(), faction, npcRole, options });
      else thing = createThing(world, entry, { participant, creator, at });
      if (typeof thing !== 'object' || !thing) return undefined;
      spawns.set(thing, { kind: entry.kind, participant });
      if (OWNED_KINDS.includes(entry.kind)) Object.assign(thing, { sandboxOwner: participant.id });
      return thing;
    },
    remove(kind, thing) {
      active();
      const spawn = spawns.get(thing);
      assert(spawn && spawn.kind === kind, 'Spawn does not belong to this mode or has already been removed');
      spawns.delete(thing);
      for (const tools of toolGuns) {
        if (partsOf(kind, thing).some((part) => holdsThing(tools, part))) tools.release();
      }
      removeThing(world, spawn.kind, thing);
    },
  });
}
