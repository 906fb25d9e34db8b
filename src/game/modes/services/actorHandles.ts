import { isRecord } from '#core/plainData.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { World } from '../../world/world.ts';

/** Stands for a character in what a mode asks for. It leads to nobody once the round is over. */
export interface ActorHandle {
  /** The character's id on the network. */
  readonly id: number | undefined;
}

/** Modes name people as they like. */
export type Somebody = Character | ActorHandle;

export interface ActorHandles {
  /** The character's one handle in this round. */
  reference(value: unknown): ActorHandle;
  /** The character behind a handle, if there still is one. Anything else stands for itself. */
  resolve(value: unknown): unknown;
}

/** Handles are known by being themselves: a record with the same id is none. */
const issued = new WeakMap<object, { readonly by: ActorHandles; readonly actor: WeakRef<Character> }>();

interface Round {
  readonly world: World;
  /** Both throw once the round is over. */
  active(): void;
  actor(value: unknown): Character;
}

/** The handles of one round of a mode. */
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

/** The services as a mode has them: every argument is resolved before it is used, though not what is within it. */
export function facade<Services extends object>(
  services: Services,
  resolve: (value: unknown) => unknown,
): Services {
  const shown = Object.getOwnPropertyDescriptors<Record<string, unknown>>(
    services as Record<string, unknown>,
  );
  for (const property of Object.values(shown)) {
    const { value } = property;
    if (typeof value === 'function') {
      property.value = (...args: unknown[]): unknown => value.apply(services, args.map(resolve));
    } else if (isRecord(value)) {
      property.value = facade(value, resolve);
    }
  }
  return Object.freeze(Object.defineProperties({}, shown)) as Services;
}
