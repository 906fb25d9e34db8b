import type { LightingSettings } from '#content/stock/lighting.ts';
import type { ReplicatedWorld } from '#session/replication/replicatedWorld.ts';
import type { ReplicationState } from '#session/replication/replicationState.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { DoorSystem } from '#simulation/doors/doorSystem.ts';
import type { Pickups } from '#simulation/inventory/pickups/pickups.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { ObjectSystem } from '#simulation/objects/objectSystem.ts';
import type { PropRecord } from '#simulation/physics/physicsState.ts';

export interface LabelHooks {
  /**
   * What stands over somebody's head for whoever looks: the usual label without an answer, none for null. A recipient
   * without a body has no participant to ask for.
   */
  tag(character: Character, viewer: object | undefined): unknown;
}

export interface MatchHooks {
  readonly dayNight: boolean;
  /** How much of the round remains, in seconds, and the scores of its sides, for everybody to see. */
  matchState(): { readonly remaining?: number | null; readonly teams?: readonly object[] };
}

/** What players on other machines are told of, when it exists. Most of it is made after the replication. */
export interface ToldWorld extends ReplicatedWorld {
  readonly replication: ReplicationState<ToldWorld, Character>;
  readonly mode?: Partial<LabelHooks & MatchHooks> | undefined;
  readonly characters: readonly Character[];
  readonly objects?: Pick<ObjectSystem, 'records'>;
  readonly pickups?: Pick<Pickups, 'list'>;
  readonly doors?: Pick<DoorSystem, 'list'>;
  /** Missing where physics did not start. */
  readonly physics?: { readonly props: readonly PropRecord[] };

  readonly map: BuiltMap;
  readonly lighting: { readonly value: LightingSettings };
  /** Made later than the replication too. */
  readonly daylight: { readonly hour: number };
  readonly state: string;
  readonly modeId?: string | undefined;
  /** Null as long as the round is undecided. */
  readonly result: string | null;
  /** In the words of the mode: a side, or somebody with an `id`. */
  readonly winner: unknown;
}
