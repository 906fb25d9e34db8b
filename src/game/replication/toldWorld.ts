import type { ReplicatedWorld } from '#session/replication/replicatedWorld.ts';
import type { ReplicationState } from '#session/replication/replicationState.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { DoorSystem } from '#simulation/doors/doorSystem.ts';
import type { Pickups } from '#simulation/inventory/pickups/pickups.ts';
import type { ObjectSystem } from '#simulation/objects/objectSystem.ts';
import type { PropRecord } from '#simulation/physics/physicsState.ts';

export interface LabelHooks {
  /**
   * What stands over somebody's head for whoever looks: the usual label without an answer, none for null. A recipient
   * without a body has no participant to ask for.
   */
  tag(character: Character, viewer: object | undefined): unknown;
}

/** What players on other machines are told of, when it exists. Most of it is made after the replication. */
export interface ToldWorld extends ReplicatedWorld {
  readonly replication: ReplicationState<ToldWorld, Character>;
  readonly mode?: Partial<LabelHooks> | undefined;
  readonly characters: readonly Character[];
  readonly objects?: Pick<ObjectSystem, 'records'>;
  readonly pickups?: Pick<Pickups, 'list'>;
  readonly doors?: Pick<DoorSystem, 'list'>;
  /** Missing where physics did not start. */
  readonly physics?: { readonly props: readonly PropRecord[] };
}
