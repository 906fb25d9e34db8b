import type { NpcBrainOptions } from '#game/npcs/npcOperations.ts';
import type { NpcSpawnOptions } from '#game/npcs/spawnNpc.ts';
import type { RoleProvenance } from '#game/roles/roleProvenance.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { BrainInspection } from '#simulation/npc/brain/brain.ts';
import type { NpcPolicy } from '#simulation/npc/brain/policyController.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { Spot } from '../spot.ts';
import type { AttachOptions } from './attachOptions.ts';
import type { NpcAgent } from './npcAgent.ts';
import type { NpcControl } from './npcControl.ts';

interface SoundOptions {
  /** Metres beyond which it isn't heard. */
  readonly range?: number;
  /** The side in metres of the square within which the NPC misplaces it. */
  readonly scatter?: number;
  readonly rng?: () => number;
}

/** Creates and directs computer-controlled characters. A refused call leaves the NPC as it was. */
export interface NpcServices {
  /** The agent of the NPC's controller; throws if it has none. */
  agent(actor: ActorRef): NpcAgent;
  /** Creates a character with a role's kit and brain. */
  spawn(options?: NpcSpawnOptions<NpcBrainOptions>): Character;
  /** The ids of all roles. */
  roles(): string[];
  /** Makes the NPC look for a target in its next step. Returns false if it has no controller. */
  rescan(actor: ActorRef): boolean;
  /** The NPC's target, if that is in line of sight. */
  visibleTarget(actor: ActorRef): Character | undefined;
  /** Like `attach`, and replaces everything that the NPC has with the role's kit. */
  assign(actor: ActorRef, role: string, options?: AttachOptions): NpcControl;
  /** Describes the last decision of a role brain. */
  inspect(actor: ActorRef): BrainInspection | undefined;
  /** Returns which package set which fields of the role. */
  roleInfo(role: string): RoleProvenance;
  hasRole(role: string): boolean;
  /** Whether the NPC is afraid, and whether it is open for business. */
  state(actor: ActorRef): { readonly afraid: boolean; readonly open: boolean };
  /** Stops the NPC's controller for good. */
  release(actor: ActorRef): void;
  /**
   * Hands the NPC to a policy of the mode, which the factory returns. With `combat`, the built-in fighting runs against
   * those whom the mode's `findTarget` chooses.
   */
  control(
    actor: ActorRef,
    factory: (agent: NpcAgent) => NpcPolicy,
    options?: { readonly combat?: boolean },
  ): NpcControl;
  /** Gives the NPC a role's brain, extended by the mode's behaviours and hooks. */
  attach(actor: ActorRef, role: string, options?: AttachOptions): NpcControl;
  /** Sets or clears a follower's leader. Returns false if the NPC has no role brain. */
  follow(actor: ActorRef, leader?: ActorRef | null): boolean;
  /** NPCs that share a squad object patrol together. Returns false if the character has no AI controller. */
  setSquad(actor: ActorRef, squad: object): boolean;
  /** Sends an NPC without a target to investigate a position. Returns whether it took note. */
  reportSound(actor: ActorRef, place: Spot, options?: SoundOptions): boolean;
}
