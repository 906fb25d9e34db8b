import type { CharacterWorld } from '#simulation/characters/characterWorld.ts';
import type { ControlRegistry } from '#simulation/controls/controlRegistry.ts';
import type { RoleSpec } from '#simulation/roles/role.ts';
import type { Participant } from './participant.ts';
import type { ModeRules } from './rounds/modeClass.ts';
import type { RoundOptions } from './rounds/runningMode.ts';

/** The package manager's part in a round. */
export interface RoundPackages {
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
  readonly roles: {
    /** Replaces the previous mode's roles with this mode's. */
    useModeRoles(modeId: string, roles: Readonly<Record<string, RoleSpec>>): void;
  };
  readonly controls: Pick<ControlRegistry, 'get' | 'describe'>;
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

/** The packages installed in a world. The round-related members are optional. */
export type WorldPackages = NonNullable<CharacterWorld['packages']> & Partial<RoundPackages>;
