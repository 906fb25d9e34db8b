import { isRecord } from '#core/plainData.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';

/** An opaque handle to a character. It expires with the round. */
export interface ActorHandle {
  /** The character's network id. */
  readonly id: number | undefined;
}

/** Services accept either a character or its handle. */
export type ActorRef = Character | ActorHandle;

export interface ActorHandles {
  /** Returns the character's unique handle for this round. */
  reference(value: unknown): ActorHandle;
  /** Resolves a handle to its character, if that still exists. Other values pass through. */
  resolve(value: unknown): unknown;
}

/** Handles are matched by identity: a record with the same id is not a handle. */
const issued = new WeakMap<object, { readonly by: ActorHandles; readonly actor: WeakRef<Character> }>();

interface Round {
  readonly world: World;
  /** Both throw once the round is over. */
  active(): void;
  actor(value: unknown): Character;
}

/** Creates the actor handles of one round. */
export function actorHandles({ world, active, actor }: Round): ActorHandles {
  const known = new WeakMap<Character, ActorHandle>();
  const handles: ActorHandles = {
    reference(value) {
      const character = actor(handles.resolve(value));
      let handle = known.get(character);
      if (!handle) {
        handle = Object.freeze({ id: world.replication.id(character) });
        known.set(character, handle);
        issued.set(handle, { by: handles, actor: new WeakRef(character) });
      }
      return handle;
    },
    resolve(value) {
      const issue = isRecord(value) ? issued.get(value) : undefined;
      if (!issue) return value;
      active();
      if (issue.by !== handles) throw new Error('Actor handle belongs to a different round');
      return issue.actor.deref();
    },
  };
  return handles;
}

/** What happens with the arguments of one service call, which is named like "vehicles.create". */
type Preparation = (call: string) => (given: readonly unknown[]) => readonly unknown[];

/** Wraps the services so that the arguments of all calls are prepared. */
export function facade<Services extends object>(
  services: Services,
  prepare: Preparation,
  path = '',
): Services {
  const descriptors = Object.getOwnPropertyDescriptors<Record<string, unknown>>(
    services as Record<string, unknown>,
  );
  for (const [name, property] of Object.entries(descriptors)) {
    const { value } = property;
    if (typeof value === 'function') {
      const prepared = prepare(path + name);
      property.value = (...given: unknown[]): unknown => value.apply(services, prepared(given));
    } else if (isRecord(value)) {
      property.value = facade(value, prepare, `${path}${name}.`);
    }
  }
  return Object.freeze(Object.defineProperties({}, descriptors)) as Services;
}
