import { reportMisspelling } from '#content/packages/reportMistake.ts';
import { requireAuthority } from '#core/serverAuthority.ts';
import type { ModeServices } from '#game/services/modeServices.ts';
import { chatForWorld } from '#game/world/chat/chatForWorld.ts';
import { createChatServices } from '#game/world/chat/chatServices.ts';
import type { World } from '#game/world/world.ts';
import { CONSOLE_FIELDS } from '#session/console/consoleDefinition.ts';
import { createBodyApi, createNpcApi } from './api/characters.ts';
import { createContentApi } from './api/content.ts';
import { createControlApi } from './api/controls.ts';
import { createEventApi } from './api/events.ts';
import { createLogicApi } from './api/logic.ts';
import { createAssemblyApi, createObjectApi, createObjectModelApi } from './api/objects.ts';
import { createStateApi } from './api/state.ts';
import { createUIApi } from './api/ui.ts';
import { createVehicleServices } from './api/vehicles.ts';
import { createWorldView } from './api/worldView.ts';
import type { BehaviorContext, PackageApi } from './packageApi.ts';
import type { PackageManifest } from './packageManifest.ts';
import type { PackageHost, PackageScope } from './packageScope.ts';
import type { PackageSystem, SystemDefinition } from './roundSystems.ts';

/** A package host that also manages systems. */
export interface SystemHost extends PackageHost {
  defineSystem(packageId: string, id: string, definition: SystemDefinition<PackageApi>): void;
  system(id: string): PackageSystem | undefined;
  has(id: string): boolean;
}

/** Creates the API object for one package of a world. */
export function createApi(
  host: SystemHost,
  { id, version, label, provides, core = false }: PackageManifest,
): PackageApi {
  const { world } = host;
  const scope: PackageScope = {
    host,
    id,
    core,
    provides,
    spawnSource: { source: id, sourceLabel: String(label || id) },
  };
  const gameplay = () => world.mode?.game as ModeServices | undefined;
  const api: PackageApi = Object.freeze<PackageApi>({
    chat: createChatServices(chatForWorld(world), { owner: id }),
    vehicles: createVehicleServices(scope),
    logic: createLogicApi(scope),
    objectModels: createObjectModelApi(scope),
    assemblies: createAssemblyApi(scope),
    objects: createObjectApi(scope),
    id,
    version,
    console: Object.freeze<PackageApi['console']>({
      define(command, definition) {
        host.claim(id, 'consoleCommands', command);
        reportMisspelling(`The command "${command}"`, definition, CONSOLE_FIELDS);
        return host.console.define(command, definition, id);
      },
    }),
    content: createContentApi(scope),
    state: createStateApi(scope),
    ui: createUIApi(scope),
    controls: createControlApi(scope),
    bodies: createBodyApi(scope),
    npc: createNpcApi(scope, () => behaviorContext),
    get factions() {
      return started(world, gameplay()?.factions, 'Factions');
    },
    get gameplay() {
      return started(world, gameplay(), 'Gameplay services');
    },
    get resources() {
      return started(world, gameplay()?.resources, 'Script resources');
    },
    systems: Object.freeze<PackageApi['systems']>({
      define: (system, definition) => host.defineSystem(id, system, definition),
      get: (system) => host.system(system),
      running: (system) => host.has(system),
    }),
    events: createEventApi(scope),
    world: createWorldView(world),
  });
  const behaviorContext: BehaviorContext = Object.freeze({ world: api.world, api });
  return api;
}

function started<Services>(world: World, services: Services | undefined, what: string): Services {
  if (services) return services;
  requireAuthority(world, what);
  throw new Error(`${what} are available once the game starts.`);
}
