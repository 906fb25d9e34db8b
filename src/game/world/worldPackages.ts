import type { CharacterWorld } from '#simulation/characters/characterWorld.ts';
import type { ControlRegistry } from '#simulation/controls/controlRegistry.ts';
import type { RoleSpec } from '#simulation/npc/role.ts';
import type { ModeRules } from './modeClass.ts';
import type { Participant } from './participant.ts';
import type { RoundOptions } from './runningMode.ts';

/** What packages do in every round. */
export interface RoundPackages {
  /** Starts the systems that the mode and the options ask for; throws when one is missing. */
  startRound(modeClass: ModeRules, options: RoundOptions): void;
  /** Ends them all, whatever fails on the way. */
  stopRound(): void;
  /** Every step, while the round is played. */
  update(dt: number): void;
  /** What a mode may register, as packages do. */
  modeApi(modeId?: string): object;
  /** A system that runs in this round. */
  system(id: string): object | undefined;
  readonly roles: {
    /** Puts the roles of the mode in the place of those of the one before. */
    useModeRoles(modeId: string, roles: Readonly<Record<string, RoleSpec>>): void;
  };
  readonly controls: Pick<ControlRegistry, 'get' | 'describe'>;
  /** What packages and modes put on the screens of players. */
  readonly huds: {
    /** Somebody may be shown something. */
    readonly inUse: boolean;
    /** What a viewer's screen shows of them. */
    status(viewer: Participant | undefined): object;
    /** A player pressed, dismissed or picked something there. */
    command(participant: Participant, name: string, args: readonly unknown[]): unknown;
  };
}

/** What is installed in a world. It lacks what no package has anything to do with yet. */
export type WorldPackages = NonNullable<CharacterWorld['packages']> & Partial<RoundPackages>;
