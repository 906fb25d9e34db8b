import type { ConsoleDefinition } from '#session/console/consoleDefinition.ts';
import type { ChatServices } from '../chat/chatServices.ts';
import type { ModeServices } from '../modes/services/modeServices.ts';
import type { ContentFamily } from './api/content.ts';
import type { ControlFamily } from './api/controls.ts';
import type { EventFamily } from './api/events.ts';
import type { BodyFamily, NpcFamily } from './api/people.ts';
import type { StateFamily } from './api/state.ts';
import type { AssemblyFamily, ObjectFamily, ObjectModelFamily } from './api/things.ts';
import type { UIFamily } from './api/ui.ts';
import type { WorldView } from './api/worldView.ts';
import type { PackageSystem, SystemDefinition } from './roundSystems.ts';

/**
 * All that a package can reach in its world. It may register only names that its manifest lists under `provides`, and
 * each of them belongs to one package.
 */
export interface PackageApi {
  readonly chat: ChatServices;
  readonly objectModels: ObjectModelFamily;
  readonly assemblies: AssemblyFamily;
  readonly objects: ObjectFamily;
  /** Of the package, or "mode." and that of a mode. */
  readonly id: string;
  readonly version: string;
  readonly console: {
    /** Adds a command; answers its id, which has a dot in it. */
    define(id: string, definition: ConsoleDefinition): string;
  };
  readonly content: ContentFamily;
  readonly state: StateFamily;
  readonly ui: UIFamily;
  readonly controls: ControlFamily;
  readonly bodies: BodyFamily;
  readonly npc: NpcFamily;
  /** These three are those of the running mode, and throw while there is none. */
  readonly factions: ModeServices['factions'];
  readonly gameplay: ModeServices;
  readonly resources: ModeServices['resources'];
  readonly systems: {
    /** Adds something that runs in rounds. */
    define(id: string, definition: SystemDefinition<PackageApi>): void;
    /** A system that runs in this round, whoever brought it. */
    get(id: string): PackageSystem | undefined;
    running(id: string): boolean;
  };
  readonly events: EventFamily;
  readonly world: WorldView;
}
