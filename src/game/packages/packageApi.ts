import type { ScriptData } from '#core/scriptValue.ts';
import type { ModeServices } from '#game/services/modeServices.ts';
import type { ChatServices } from '#game/world/chat/chatServices.ts';
import type { Participant } from '#game/world/participant.ts';
import type { HandlerContext } from '#session/console/consoleContext.ts';
import type { ConsoleDefinition } from '#session/console/consoleDefinition.ts';
import type { BodyApi, NpcApi } from './api/characters.ts';
import type { ContentApi } from './api/content.ts';
import type { ControlApi } from './api/controls.ts';
import type { EventApi } from './api/events.ts';
import type { LogicApi } from './api/logic.ts';
import type { AssemblyApi, ObjectApi, ObjectModelApi } from './api/objects.ts';
import type { StateApi } from './api/state.ts';
import type { UIApi } from './api/ui.ts';
import type { VehicleFamily } from './api/vehicles.ts';
import type { WorldView } from './api/worldView.ts';
import type { PackageSystem, SystemDefinition } from './roundSystems.ts';

/** What behaviours receive beside the brain. It belongs to the package that created the brain. */
export interface BehaviorContext {
  readonly world: WorldView;
  readonly api: PackageApi;
}

/** What the handler of a package's console command receives. */
export interface CommandContext extends Omit<HandlerContext, 'game' | 'participant' | 'host'> {
  /** The running mode's services; undefined outside a round. */
  readonly game: ModeServices | undefined;
  /** Who ran the command; undefined for the console of a server. */
  readonly participant: Participant | undefined;
}

export type CommandDefinition = ConsoleDefinition<CommandContext>;

/**
 * A package's entire access to its world. It may register only names that its manifest lists under `provides`, and each
 * name has one owner.
 */
export interface PackageApi {
  readonly chat: ChatServices;
  readonly vehicles: VehicleFamily;
  readonly logic: LogicApi;
  readonly objectModels: ObjectModelApi;
  readonly assemblies: AssemblyApi;
  readonly objects: ObjectApi;
  /** The package id, or "mode." plus a mode id. */
  readonly id: string;
  readonly version: string;
  readonly console: {
    /** Defines a console command; returns its id, which contains a dot. */
    define(id: string, definition: CommandDefinition): string;
  };
  readonly content: ContentApi;
  readonly state: StateApi;
  readonly ui: UIApi;
  readonly controls: ControlApi;
  readonly bodies: BodyApi;
  readonly npc: NpcApi<BehaviorContext>;
  /** These three belong to the running mode, and throw when there is none. */
  readonly factions: ModeServices['factions'];
  readonly gameplay: ModeServices;
  readonly resources: ModeServices['resources'];
  readonly systems: {
    /** Defines a system that runs during rounds. */
    define(id: string, definition: SystemDefinition<PackageApi>): void;
    /** Returns a system running in this round, from any package. */
    get(id: string): (PackageSystem & ScriptData) | undefined;
    running(id: string): boolean;
  };
  readonly events: EventApi;
  readonly world: WorldView;
}
