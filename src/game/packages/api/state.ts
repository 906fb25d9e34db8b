import { freezeData } from '#core/plainData.ts';
import type { ScriptValue } from '#core/scriptValue.ts';
import type { ReplicationSource } from '#game/replication/replicationSource.ts';
import type { StateSchema } from '#session/replication/stateType.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { PackageScope } from '../packageScope.ts';

export type StateDefinition<Entity extends object = ScriptValue> = StateSchema<
  Entity,
  ReplicationSource,
  Character
>;

/** Replication of a package's own entities. */
export interface StateApi {
  has(type: string): boolean;
  /**
   * Declares an entity type's replicated fields and their visibility. The type must start with the package id and a
   * dot.
   */
  define<Entity extends object = ScriptValue>(type: string, schema: StateDefinition<Entity>): void;
  /** Starts replicating an entity; returns its network id. */
  track(type: string, entity: object): number;
  /** Stops replicating an entity permanently; returns false if it wasn't tracked. */
  untrack(entity: object): false | undefined;
  /** The network id of a tracked entity. */
  id(entity: object): number | undefined;
}

export function createStateApi({ host, id: owner }: PackageScope): StateApi {
  const { replication } = host.world;
  return freezeData<StateApi>({
    has: (type) => replication.types.has(type),
    define(type, schema) {
      host.claim(owner, 'state', type);
      if (!type.startsWith(`${owner}.`)) {
        throw new Error(`Package ${owner} state types must begin with ${owner}.`);
      }
      replication.define(type, schema);
    },
    track(type, entity) {
      if (host.owns(owner, 'state', type)) return replication.track(type, entity);
      throw new Error(`Package ${owner} does not own state type ${type}`);
    },
    untrack(entity) {
      const id = replication.id(entity);
      const tracked = id === undefined ? undefined : replication.records.get(id);
      if (!tracked) return false;
      if (!host.owns(owner, 'state', tracked.type.id)) {
        throw new Error(`Package ${owner} does not own this state entity`);
      }
      replication.untrack(entity);
      return undefined;
    },
    id: (entity) => replication.id(entity),
  });
}
