import type { CleanUp } from '#core/disposal.ts';
import type { Events } from '#core/events.ts';
import type { World } from '../../world/world.ts';
import type { WorldEvents } from '../../world/worldEvents.ts';
import { isScriptName } from './scriptName.ts';
import { ScriptTimers } from './scriptTimers.ts';
import { ScriptValues } from './scriptValues.ts';

/**
 * Whatever a script wants to end together, at the latest with the round: timers, values, listeners, and things in the
 * world.
 */
export interface ScriptGroup {
  readonly values: Pick<ScriptValues, 'define' | 'get' | 'set' | 'add'>;
  /** Calls back once, after some seconds that are played or shown; a timer of the same name makes way. */
  after(name: string, delay: number, callback: () => void): void;
  /** The same again and again. */
  every(name: string, delay: number, callback: () => void): void;
  /** Stops a timer; answers whether there was one. */
  cancel(name: string): boolean;
  /** The seconds that a timer has left, if there is one. */
  remaining(name: string): number | undefined;
  /** Is called when the group ends, unless the answer is called before. */
  own(callback: () => void): CleanUp;
  /** Takes the thing out of the world when the group ends. Players stay. */
  track<Entity>(entity: Entity): Entity;
  /** Listens to the world; the answer ends it. */
  listen<Name extends keyof WorldEvents>(event: Name, callback: (event: WorldEvents[Name]) => void): CleanUp;
  listen(event: string, callback: (event: unknown) => void): CleanUp;
  /** Ends everything, newest first and to the end; then throws what failed. */
  dispose(): void;
}

/** The scripts that the group is one of. */
interface Scripts {
  readonly world: World;
  active(): void;
  resolve(value: unknown): object;
  reference(value: unknown): object;
  track(group: ResourceGroup, entity: unknown): void;
  dropped(group: ResourceGroup): void;
}

const MOST_CLEAN_UPS = 4096;

export class ResourceGroup {
  readonly label: string;
  readonly timers: ScriptTimers;
  readonly values: ScriptValues;
  /** What the script holds. */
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
      valueChanged: (name) => {
        const tell = () => world.events.emit('script.valueChanged', { scope: label, name });
        world.guard.run('A listener of "script.valueChanged"', tell, undefined);
      },
    });
    this.handle = handleOf(this, scripts);
  }

  active(): void {
    this.#scripts.active();
    if (this.closed) throw new Error('Resource group has been disposed');
  }

  get isFull(): boolean {
    return this.#cleanUps.size >= MOST_CLEAN_UPS;
  }

  own(callback: CleanUp): CleanUp {
    this.active();
    if (typeof callback !== 'function' || this.isFull) throw new Error('Invalid resource cleanup');
    return this.hold(callback);
  }

  /** The same without any questions. */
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

  /** Ends everything that the group holds; answers what failed. */
  close(): unknown[] {
    if (this.closed) return [];
    this.closed = true;
    this.timers.clear();
    this.#scripts.dropped(this);
    const failures: unknown[] = [];
    const { guard } = this.#scripts.world;
    for (const cleanUp of [...this.#cleanUps].reverse()) {
      // One clean-up may settle another.
      if (!this.#cleanUps.delete(cleanUp)) continue;
      const attempt = () => {
        try {
          return cleanUp();
        } catch (failure) {
          failures.push(failure);
        }
      };
      // What an asynchronous one fails at later is nobody else's concern.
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
