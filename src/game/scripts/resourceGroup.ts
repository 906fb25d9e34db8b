import type { CleanUp } from '#core/disposal.ts';
import type { Events } from '#core/events.ts';
import { checkSubscription } from '#game/world/eventNames.ts';
import type { World } from '#game/world/world.ts';
import type { WorldEvents } from '#game/world/worldEvents.ts';
import { emitGuarded } from '#simulation/emitGuarded.ts';
import { isScriptName } from './scriptName.ts';
import { ScriptTimers } from './scriptTimers.ts';
import { ScriptValues } from './scriptValues.ts';

/** Timers, values, listeners and entities that are disposed together, at the latest when the round ends. */
export interface ScriptGroup {
  readonly values: Pick<ScriptValues, 'define' | 'get' | 'set' | 'add'>;
  /** Calls back once after `delay` simulated seconds. Replaces a timer of the same name. */
  after(name: string, delay: number, callback: () => void): void;
  /** Like `after`, but repeats. */
  every(name: string, delay: number, callback: () => void): void;
  /** Cancels a timer; returns whether it existed. */
  cancel(name: string): boolean;
  /** A timer's remaining seconds, or undefined if it doesn't exist. */
  remaining(name: string): number | undefined;
  /** Registers a clean-up callback. Returns a function that unregisters it. */
  own(callback: () => void): CleanUp;
  /** Removes the entity from the world when the group is disposed. Participants are never removed. */
  track<Entity>(entity: Entity): Entity;
  /** Subscribes to a world event; returns an unsubscribe function. */
  listen<Name extends keyof WorldEvents>(event: Name, callback: (event: WorldEvents[Name]) => void): CleanUp;
  listen(event: string, callback: (event: unknown) => void): CleanUp;
  /** Runs all clean-ups, newest first, then throws any failures. */
  dispose(): void;
}

/** The script runtime that owns the group. */
interface Scripts {
  readonly world: World;
  active(): void;
  resolve(value: unknown): object;
  reference(value: unknown): object;
  track(group: ResourceGroup, entity: unknown): void;
  removeGroup(group: ResourceGroup): void;
}

const MAX_CLEAN_UPS = 4096;

export class ResourceGroup {
  readonly label: string;
  readonly timers: ScriptTimers;
  readonly values: ScriptValues;
  /** The group's public API, handed to the script. */
  readonly handle: ScriptGroup;
  closed = false;
  readonly #scripts: Scripts;
  readonly #cleanUps = new Set<CleanUp>();

  constructor(scripts: Scripts, label: string) {
    const { world } = scripts;
    this.#scripts = scripts;
    this.label = label;
    this.timers = new ScriptTimers(world.guard, `the resource group "${label}"`);
    this.values = new ScriptValues({
      active: () => this.active(),
      resolve: (value) => scripts.resolve(value),
      reference: (value) => scripts.reference(value),
      valueChanged: (name) => emitGuarded(world, 'script.valueChanged', { scope: label, name }),
    });
    this.handle = handleOf(this, scripts);
  }

  active(): void {
    this.#scripts.active();
    if (this.closed) throw new Error('Resource group has been disposed');
  }

  get isFull(): boolean {
    return this.#cleanUps.size >= MAX_CLEAN_UPS;
  }

  own(callback: CleanUp): CleanUp {
    this.active();
    if (typeof callback !== 'function' || this.isFull) throw new Error('Invalid resource cleanup');
    return this.hold(callback);
  }

  /** Like `own`, without validation. */
  hold(callback: CleanUp): CleanUp {
    this.#cleanUps.add(callback);
    return () => {
      this.#cleanUps.delete(callback);
    };
  }

  listen(event: string, callback: (event: unknown) => void): CleanUp {
    this.active();
    if (!isScriptName(event) || typeof callback !== 'function') {
      throw new Error('Invalid script subscription');
    }
    checkSubscription(event, callback);
    const { events, guard } = this.#scripts.world;
    const listener = `A listener of "${event}" in the resource group "${this.label}"`;
    const bus = events as Events<object> as Events<Record<string, unknown>>;
    const stop = bus.on(event, (data) => guard.run(listener, () => callback(data), undefined));
    try {
      const withdraw = this.own(stop);
      return () => {
        stop();
        withdraw();
      };
    } catch (failure) {
      stop();
      throw failure;
    }
  }

  /** Releases everything that the group holds; returns the errors thrown. */
  close(): unknown[] {
    if (this.closed) return [];
    this.closed = true;
    this.timers.clear();
    this.#scripts.removeGroup(this);
    const failures: unknown[] = [];
    const { guard } = this.#scripts.world;
    for (const cleanUp of [...this.#cleanUps].reverse()) {
      // An earlier clean-up may have unregistered this one.
      if (!this.#cleanUps.delete(cleanUp)) continue;
      const attempt = () => {
        try {
          return cleanUp();
        } catch (failure) {
          failures.push(failure);
        }
      };
      // The guard catches a later rejection of an async clean-up.
      guard.run(`A clean-up of the resource group "${this.label}"`, attempt, undefined);
    }
    this.values.clear();
    return failures;
  }
}

function handleOf(group: ResourceGroup, scripts: Scripts): ScriptGroup {
  const { values } = group;
  const timers = (): ScriptTimers => {
    group.active();
    return group.timers;
  };
  return Object.freeze<ScriptGroup>({
    values: Object.freeze<ScriptGroup['values']>({
      define: (name, options) => values.define(name, options),
      get: (name, entity) => values.get(name, entity),
      set: (name, value, entity) => values.set(name, value, entity),
      add: (name, amount, entity) => values.add(name, amount, entity),
    }),
    after: (name, delay, callback) => timers().start(name, delay, callback),
    every: (name, delay, callback) => timers().start(name, delay, callback, true),
    cancel: (name) => timers().cancel(name),
    remaining: (name) => timers().remaining(name),
    own: (callback) => group.own(callback),
    track(entity) {
      group.active();
      scripts.track(group, entity);
      return entity;
    },
    listen: (event: string, callback: (event: never) => void) =>
      group.listen(event, callback as (event: unknown) => void),
    dispose() {
      const failures = group.close();
      if (failures.length > 0) throw new AggregateError(failures, 'Resource cleanup failed');
    },
  });
}
