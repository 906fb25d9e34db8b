import type { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { ConsoleRegistry } from '#session/console/consoleRegistry.ts';
import type { ControlRegistry } from '#simulation/controls/controlRegistry.ts';
import type { NpcBehavior } from '#simulation/roles/behavior.ts';
import type { RoleRegistry } from '../roles/roleRegistry.ts';
import type { SpawnSource } from '../sandbox/catalog/spawnEntry.ts';
import type { HudDocuments } from '../ui/hudDocuments.ts';
import type { UIRegistry } from '../ui/uiRegistry.ts';
import type { World } from '../world/world.ts';
import type { ClaimKind, ProvidedNames } from './claimKind.ts';

/** What the package API needs from the package manager. */
export interface PackageHost {
  readonly world: World;
  readonly console: ConsoleRegistry;
  readonly bodies: BodyRegistry;
  readonly ui: UIRegistry;
  readonly huds: HudDocuments;
  readonly controls: ControlRegistry;
  readonly roles: RoleRegistry;
  /** Throws if the package has failed. */
  requireUsable(packageId: string): void;
  /** Makes the package the owner of a name; throws if the name is undeclared or taken. */
  claim(packageId: string, kind: ClaimKind, name: string): void;
  /** Whether the package owns the name. */
  owns(packageId: string, kind: ClaimKind, name: string): boolean;
  /** The id of the addon that declares the name; it may not be installed yet. */
  providerOf(kind: ClaimKind, name: string): string | undefined;
  defineBehavior(packageId: string, behavior: unknown): NpcBehavior;
  behavior(id: string): NpcBehavior;
  /** Registers an undo step for the running installation. */
  undoable(step: CleanUp): void;
  /** Registers a clean-up for the end of the round. Returns a function that runs it early. */
  untilRoundEnds(end: CleanUp): CleanUp;
}

/** One package within its world. */
export interface PackageScope {
  readonly host: PackageHost;
  /** The package id, or "mode." plus a mode id. */
  readonly id: string;
  /** The pack under which the spawn menu lists the package's content. */
  readonly spawnSource: SpawnSource;
  /** All names that the package will register. */
  readonly provides: ProvidedNames | undefined;
  /** Whether the package is base content. */
  readonly core: boolean;
}
