import { freezeData } from '#core/plainData.ts';
import type { StateSchema } from '#session/replication/stateType.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { ToldWorld } from '../../replication/toldWorld.ts';
import type { PackageScope } from '../packageScope.ts';

/** What players on other machines are told of the things of a package. */
export interface StateFamily {
  has(type: string): boolean;
  /** Declares what is told of things of a type, and to whom. The type begins with the id of the package and a dot. */
  define<Entity extends object>(type: string, schema: StateSchema<Entity, ToldWorld, Character>): void;
  /** Starts to tell of a thing; answers its id on the network. */
  track(type: string, entity: object): number;
  /** Ends it for good; false for what nobody was told of. */
  untrack(entity: object): false | undefined;
  /** The id of a thing on the network, while it is told of. */
  id(entity: object): number | undefined;
}

export function stateFamily({ host, id: owner }: PackageScope): StateFamily {
  const { replication } = host.world;
  return freezeData<StateFamily>({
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
