import type { BodyRegistry } from '#content/definitions/bodies.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { ConsoleRegistry } from '#session/console/consoleRegistry.ts';
import type { ControlRegistry } from '#simulation/controls/controlRegistry.ts';
import type { NpcBehavior } from '#simulation/npc/behavior.ts';
import type { RoleRegistry } from '../roles/roleRegistry.ts';
import type { HudDocuments } from '../ui/hudDocuments.ts';
import type { UIRegistry } from '../ui/uiRegistry.ts';
import type { World } from '../world/world.ts';
import type { ClaimKind } from './claimKind.ts';

/** The world of a package, as what it may do is made from it. */
export interface PackageHost {
  readonly world: World;
  readonly console: ConsoleRegistry;
  readonly bodies: BodyRegistry;
  readonly ui: UIRegistry;
  readonly huds: HudDocuments;
  readonly controls: ControlRegistry;
  readonly roles: RoleRegistry;
  /** Throws once the package can't be used. */
  requireUsable(packageId: string): void;
  /** Gives a name to the package that registers it; throws when it may not have it. */
  claim(packageId: string, kind: ClaimKind, name: string): void;
  /** Whether the name is the package's own. */
  owns(packageId: string, kind: ClaimKind, name: string): boolean;
  defineBehavior(packageId: string, behavior: unknown): NpcBehavior;
  behavior(id: string): NpcBehavior;
  /** Takes a step back when the running installation fails. */
  undoable(step: CleanUp): void;
  /** Has something end with the round, or sooner when the answer is called. */
  untilRoundEnds(end: CleanUp): CleanUp;
}

/** One package in its world. */
export interface PackageScope {
  readonly host: PackageHost;
  /** Of the package, or "mode." and that of a mode. */
  readonly id: string;
}
