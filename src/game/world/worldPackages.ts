import type { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import type { ControlRegistry } from '#simulation/controls/controlRegistry.ts';
import type { ResolvedRole, RoleSpec } from '#simulation/roles/role.ts';
import type { Participant } from './participant.ts';
import type { ModeRules } from './rounds/modeClass.ts';
import type { RoundOptions } from './rounds/runningMode.ts';

export interface RoleLookup {
  has(id: string): boolean;
  resolve(id: string): ResolvedRole;
}

/** What a world needs of its package manager. */
export interface WorldPackages {
  /** Starts the systems that the mode and the options request; throws if one is missing. */
  startRound(modeClass: ModeRules, options: RoundOptions): void;
  /** Stops all systems, even if some throw. */
  stopRound(): void;
  /** Called every step while the round is playing. */
  update(dt: number): void;
  /** Returns a mode's package API. */
  modeApi(modeId?: string): object;
  /** Returns a system running in this round. */
  system(id: string): object | undefined;
  /** All installed modes, including those that aren't playable in this world. */
  readonly modes: Readonly<Record<string, { readonly roles?: Readonly<Record<string, object>> } | undefined>>;
  readonly bodies: Pick<BodyRegistry, 'list' | 'get'>;
  readonly roles: RoleLookup & {
    list(): string[];
    /** Like `resolve`, but also throws if the role refers to content that is not installed. */
    validateRole(id: string): ResolvedRole;
    /** Returns a copy of the registry with that mode's roles instead of the running mode's. */
    preview(modeId: string, roles?: Readonly<Record<string, object>>): RoleLookup;
    /** Replaces the previous mode's roles with this mode's. */
    useModeRoles(modeId: string, roles: Readonly<Record<string, RoleSpec>>): void;
  };
  readonly controls: Pick<ControlRegistry, 'get' | 'describe' | 'list'>;
  /** The HUDs of packages and modes. */
  readonly huds: {
    /** Whether any presenter or overlay is registered. */
    readonly inUse: boolean;
    /** The entries currently shown to a viewer. */
    status(viewer: Participant | undefined): object;
    /** Handles a press, dismiss or pick command. */
    command(participant: Participant, name: string, args: readonly unknown[]): unknown;
  };
}
