import type { CleanUp } from '#core/disposal.ts';
import type { Events } from '#core/events.ts';
import type { ScriptValue } from '#core/scriptValue.ts';
import { ServerAuthorityError } from '#core/serverAuthority.ts';
import { checkSubscription } from '../../world/eventNames.ts';
import type { PackageEvent, WorldEvents } from '../../world/worldEvents.ts';
import type { PackageScope } from '../packageScope.ts';

/** Subscribes to a world or package event; returns an unsubscribe function. */
export interface Listen {
  <Name extends keyof WorldEvents>(name: Name, handler: (event: WorldEvents[Name]) => void): CleanUp;
  (name: PackageEvent, handler: (event: ScriptValue) => void): CleanUp;
}

export interface EventApi {
  /** Subscribes for the lifetime of the world. */
  readonly on: Listen;
  /** Emits a package event. The name must start with the package id and a dot. */
  emit(name: string, event?: unknown): void;
}

/** Listeners also run in the windows of a server's players, where they end at what only the server does. */
function ignoreAuthorityErrors(listen: () => unknown): unknown {
  const rethrowOthers = (failure: unknown): void => {
    if (!(failure instanceof ServerAuthorityError)) throw failure;
  };
  try {
    const result = listen();
    return result instanceof Promise ? result.catch(rethrowOthers) : result;
  } catch (failure) {
    return rethrowOthers(failure);
  }
}

export function createEventApi({ host, id: owner }: PackageScope): EventApi {
  const { guard } = host.world;
  const events = host.world.events as Events<object> as Events<Record<string, unknown>>;
  return Object.freeze<EventApi>({
    on(name: string, handler: (event: never) => void) {
      host.requireUsable(owner);
      checkSubscription(name, handler);
      const listener = `The listener of "${name}" of package ${owner}`;
      const stop = events.on(name, (event) =>
        guard.run(listener, () => ignoreAuthorityErrors(() => handler(event as never)), undefined),
      );
      host.undoable(stop);
      return stop;
    },
    emit(name, event) {
      if (!String(name).startsWith(`${owner}.`)) {
        throw new Error(`Package ${owner} can only emit its own events ("${owner}.${name}")`);
      }
      events.emit(name, event);
    },
  });
}
