import type { CleanUp } from '#core/disposal.ts';
import { isRecord } from '#core/plainData.ts';
import type { World } from '../../world/world.ts';
import type { WorldMode } from '../../world/worldEvents.ts';
import { ResourceGroup, type ScriptGroup } from './resourceGroup.ts';
import { isScriptName } from './scriptName.ts';

/** Stands for something in the round that is no character. It keeps nothing alive. */
export interface ScriptReference {
  readonly id: number | undefined;
}

/** What the scripts of a mode know of its round through its services. */
interface RoundAccess {
  /** What the value names in the round; throws when there is no such thing. */
  resolve(value: unknown): object;
  /** What stands for somebody; nothing for what is no character. */
  reference(entity: object): object | undefined;
  /** Takes it out of the world, if it is still there. */
  remove(entity: object): void;
}

interface Ownership {
  readonly group: ResourceGroup;
  /** The group doesn't have to remove it any more. */
  readonly release: CleanUp;
}

const MOST_GROUPS = 256;
const MOST_DEFERRED = 256;

/** References are known by being themselves. Whoever keeps one keeps none of its round. */
const issued = new WeakMap<object, { readonly by: object; readonly entity: WeakRef<object> }>();

const inactive = (): never => {
  throw new Error('Script runtime is inactive');
};

/** What the scripts of one round of a mode made, and what they put off: it ends with the round. */
export class ScriptResources {
  readonly world: World;
  readonly mode: WorldMode;
  /** In the order in which they were made. Replaced when it changes, so that a walk over it goes on. */
  groups: readonly ResourceGroup[] = [];
  #round: RoundAccess = { resolve: inactive, reference: inactive, remove: inactive };
  #owned = new WeakMap<object, Ownership>();
  #deferred: (() => void)[] = [];
  readonly #references = new WeakMap<object, ScriptReference>();
  /** Tells its references from those of other rounds. */
  readonly #seal = {};
  #state: 'open' | 'closing' | 'closed' = 'open';

  constructor(world: World, mode: WorldMode) {
    this.world = world;
    this.mode = mode;
  }

  configure(round: RoundAccess): void {
    this.#round = round;
  }

  active(): void {
    if (this.#state !== 'open' || this.world.mode !== this.mode) inactive();
  }

  create(label = 'resources'): ScriptGroup {
    this.active();
    if (!isScriptName(label) || this.groups.length >= MOST_GROUPS) throw new Error('Invalid group label');
    const group = new ResourceGroup(this, label);
    this.groups = [...this.groups, group];
    return group.handle;
  }

  /** Puts something off until everything has moved. */
  defer(callback: () => void): void {
    this.active();
    if (typeof callback !== 'function' || this.#deferred.length >= MOST_DEFERRED) {
      throw new Error('Invalid deferred operation');
    }
    this.#deferred.push(callback);
  }

  /** Runs down the timers, at the beginning of every step. */
  update(dt: number): void {
    for (const { closed, timers } of this.groups) if (!closed) timers.update(dt);
  }

  /** Runs what was put off. What is put off meanwhile waits for the next time. */
  flush(): void {
    if (this.#deferred.length === 0) return;
    const deferred = this.#deferred;
    this.#deferred = [];
    for (const callback of deferred) {
      if (this.#state !== 'open') return;
      this.world.guard.run('What a script put off', callback, undefined);
    }
  }

  /** The group removes the thing from the world when it ends. */
  track(group: ResourceGroup, value: unknown): void {
    const entity = this.resolve(value);
    const owner = this.#ownerOf(entity);
    if (owner === group) return;
    if (owner) throw new Error('Resource already belongs to another group');
    const release = group.own(() => {
      this.forget(entity);
      this.#round.remove(entity);
    });
    this.#owned.set(entity, { group, release });
  }

  /** A thing that others made belongs to whichever of the sources is owned here, and ends with it by `remove`. */
  inherit(source: object | readonly (object | undefined)[], thing: object, remove: () => void): void {
    const group = this.#firstOwnerOf(source);
    if (!group || this.#ownerOf(thing)) return;
    if (group.isFull) {
      const problem = `The resource group "${group.label}" is full`;
      this.world.guard.log(problem, 'what its people and things leave behind is not removed with it');
      return;
    }
    const release = group.hold(() => {
      this.forget(thing);
      remove();
    });
    this.#owned.set(thing, { group, release });
  }

  /** The thing is gone already. */
  forget(thing: object): void {
    this.#owned.get(thing)?.release();
    this.#owned.delete(thing);
  }

  #ownerOf(thing: object | undefined): ResourceGroup | undefined {
    const group = thing && this.#owned.get(thing)?.group;
    return group?.closed ? undefined : group;
  }

  #firstOwnerOf(source: object | readonly (object | undefined)[]): ResourceGroup | undefined {
    if (!Array.isArray(source)) return this.#ownerOf(source);
    for (const one of source as readonly (object | undefined)[]) {
      const owner = this.#ownerOf(one);
      if (owner) return owner;
    }
    return undefined;
  }

  /** What a reference stands for. Anything else stands for itself. */
  unwrap(value: unknown): unknown {
    const issue = isRecord(value) ? issued.get(value) : undefined;
    if (!issue) return value;
    // Clean-ups still use what they were given.
    if (this.#state === 'closed' || this.world.mode !== this.mode) inactive();
    if (issue.by !== this.#seal) throw new Error('Reference belongs to another script runtime');
    return this.#round.resolve(issue.entity.deref());
  }

  /** The thing in the round that the value is or stands for. */
  resolve(value: unknown): object {
    this.active();
    return this.#round.resolve(this.unwrap(value));
  }

  /** What scripts may keep of a thing. It is always the same for the same thing. */
  reference(value: unknown): object {
    const entity = this.resolve(value);
    const known = this.#round.reference(entity) ?? this.#references.get(entity);
    if (known) return known;
    const { id = this.world.replication.id(entity) } = entity as Partial<ScriptReference>;
    const reference = Object.freeze<ScriptReference>({ id });
    this.#references.set(entity, reference);
    issued.set(reference, { by: this.#seal, entity: new WeakRef(entity) });
    return reference;
  }

  dropped(group: ResourceGroup): void {
    this.groups = this.groups.filter((other) => other !== group);
  }

  /** Ends every group, to the end whatever fails; then throws what failed. */
  dispose(): void {
    if (this.#state !== 'open') return;
    this.#state = 'closing';
    this.#deferred = [];
    const failed: Error[] = [];
    for (const group of this.groups) {
      const failures = group.close();
      // The end of a round is only told as a whole: here it is still known who failed at what.
      const owner = `A clean-up of the resource group "${group.label}"`;
      for (const failure of failures) this.world.guard.report(owner, failure);
      if (failures.length > 0) failed.push(new AggregateError(failures, 'Resource cleanup failed'));
    }
    this.#state = 'closed';
    if (failed.length > 0) throw new AggregateError(failed, 'Script cleanup failed');
  }
}
