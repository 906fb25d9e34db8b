import type { LightingSettings } from '#content/stock/lighting.ts';
import type { ReplicatedWorld } from '#session/replication/replicatedWorld.ts';
import type { ReplicationState } from '#session/replication/replicationState.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Ordnance } from '#simulation/combat/ordnance/ordnance.ts';
import type { Projectiles } from '#simulation/combat/projectiles/projectiles.ts';
import type { Corpses } from '#simulation/corpses/corpses.ts';
import type { DoorSystem } from '#simulation/doors/doorSystem.ts';
import type { Pickups } from '#simulation/inventory/pickups/pickups.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { ObjectSystem } from '#simulation/objects/objectSystem.ts';
import type { PropRecord } from '#simulation/physics/physicsState.ts';
import type { Rope } from '#simulation/physics/rope.ts';
import type { SmokeField } from '#simulation/smoke/smokeField.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';

export interface LabelHooks {
  /**
   * The name tag above a character, per viewer: undefined for the default, null for none. A recipient without a
   * character passes no viewer.
   */
  tag(character: Character, viewer: object | undefined): unknown;
}

export interface MatchHooks {
  /** The public match state: remaining seconds and team scores. */
  matchState(): { readonly remaining?: number | null; readonly teams?: readonly object[] };
}

/** The parts of a world that are replicated. */
export interface ReplicationSource extends ReplicatedWorld {
  readonly replication: ReplicationState<ReplicationSource, Character>;
  readonly mode?: Partial<LabelHooks & MatchHooks> | undefined;
  readonly characters: readonly Character[];
  readonly vehicles: readonly Vehicle[];
  readonly boats: readonly Boat[];
  readonly ropes: readonly Rope[];
  readonly corpses: Pick<Corpses, 'all'>;
  readonly objects: Pick<ObjectSystem, 'records'>;
  readonly pickups: Pick<Pickups, 'list'>;
  readonly projectiles: Pick<Projectiles, 'list'>;
  readonly ordnance: Pick<Ordnance, 'list'>;
  readonly smoke: Pick<SmokeField, 'clouds'>;
  readonly doors: Pick<DoorSystem, 'list'>;
  /** Undefined if physics did not start. */
  readonly physics?: { readonly props: readonly PropRecord[]; readonly acc: number };

  readonly map: BuiltMap;
  readonly lighting: { readonly value: LightingSettings };
  readonly daylight: { readonly running: boolean; readonly hour: number };
  readonly factions: { definitions(): Readonly<Record<string, object>> };
  readonly state: string;
  readonly modeId: string | undefined;
  /** Null while the round is undecided. */
  readonly result: string | null;
  /** Defined by the mode: a team, or an entity with an `id`. */
  readonly winner: unknown;
}
