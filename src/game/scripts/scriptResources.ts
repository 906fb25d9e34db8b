import type { CleanUp } from '#core/disposal.ts';
import { isRecord } from '#core/plainData.ts';
import type { World } from '#game/world/world.ts';
import type { WorldMode } from '#game/world/worldEvents.ts';
import { ResourceGroup, type ScriptGroup } from './resourceGroup.ts';
import { isScriptName } from './scriptName.ts';

/** A weak handle to a non-character entity of the round. */
interface ScriptReference {
  readonly id: number | undefined;
}

/** The script runtime's access to the round, supplied by the mode services. */
interface RoundAccess {
  /** Resolves a value to an entity of the round; throws if there is none. */
  resolve(value: unknown): object;
  /** A character's actor handle; undefined for other entities. */
  reference(entity: object): object | undefined;
  /** Removes the entity from the world, if it is still there. */
  remove(entity: object): void;
}

interface Ownership {
  readonly group: ResourceGroup;
  /** Cancels the group's pending removal of the entity. */
  readonly release: CleanUp;
}

const MAX_GROUPS = 256;
const MAX_DEFERRED = 256;

/** References are matched by identity, and hold their entity weakly so that they don't retain the round. */
const issued = new WeakMap<object, { readonly by: object; readonly entity: WeakRef<object> }>();

const inactive = (): never => {
  throw new Error('Script runtime is inactive');
};

/** The script runtime of one round: resource groups and deferred callbacks. */
export class ScriptResources {
  readonly world: World;
  readonly mode: WorldMode;
  /** In creation order. Copy-on-write, so that it can change during iteration. */
  groups: readonly ResourceGroup[] = [];
  #round: RoundAccess = { resolve: inactive, reference: inactive, remove: inactive };
  #owned = new WeakMap<object, Ownership>();
  #deferred: (() => void)[] = [];
  readonly #references = new WeakMap<object, ScriptReference>();
  /** Distinguishes this runtime's references from those of other rounds. */
  readonly #identity = {};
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
    if (!isScriptName(label) || this.groups.length >= MAX_GROUPS) throw new Error('Invalid group label');
    const group = new ResourceGroup(this, label);
    this.groups = [...this.groups, group];
    return group.handle;
  }

  /** Defers a callback to the end of the step. */
  defer(callback: () => void): void {
    this.active();
    if (typeof callback !== 'function' || this.#deferred.length >= MAX_DEFERRED) {
      throw new Error('Invalid deferred operation');
    }
    this.#deferred.push(callback);
  }

  /** Advances the timers, at the start of every step. */
  update(dt: number): void {
    // A timer that another group's timer starts mustn't count this step.
    for (const { timers } of this.groups) timers.advance(dt);
    for (const { timers } of this.groups) timers.fire();
  }

  /** Runs the deferred callbacks. Those deferred meanwhile wait for the next flush. */
  flush(): void {
    if (this.#deferred.length === 0) return;
    const deferred = this.#deferred;
    this.#deferred = [];
    for (const callback of deferred) {
      if (this.#state !== 'open') return;
      this.world.guard.run('A deferred callback', callback, undefined);
    }
  }

  /** Makes the group remove the entity from the world on dispose. */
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

  /** Assigns a spawned entity to the group of the first tracked source; the group calls `remove` on dispose. */
  inherit(source: object | readonly (object | undefined)[], entity: object, remove: () => void): void {
    const group = this.#firstOwnerOf(source);
    if (!group || this.#ownerOf(entity)) return;
    if (group.isFull) {
      const problem = `The resource group "${group.label}" is full`;
      this.world.guard.log(problem, 'what its entities spawn or drop is not removed with it');
      return;
    }
    const release = group.hold(() => {
      this.forget(entity);
      remove();
    });
    this.#owned.set(entity, { group, release });
  }

  /** Stops tracking an entity that is already gone. */
  forget(entity: object): void {
    this.#owned.get(entity)?.release();
    this.#owned.delete(entity);
  }

  #ownerOf(entity: object | undefined): ResourceGroup | undefined {
    const group = entity && this.#owned.get(entity)?.group;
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

  /** Resolves a script reference to its entity. Other values pass through. */
  unwrap(value: unknown): unknown {
    const issue = isRecord(value) ? issued.get(value) : undefined;
    if (!issue) return value;
    // References still resolve while closing, for the clean-ups.
    if (this.#state === 'closed' || this.world.mode !== this.mode) inactive();
    if (issue.by !== this.#identity) throw new Error('Reference belongs to another script runtime');
    return this.#round.resolve(issue.entity.deref());
  }

  /** Resolves an entity, handle or reference to the entity in this round. */
  resolve(value: unknown): object {
    this.active();
    return this.#round.resolve(this.unwrap(value));
  }

  /** Returns the entity's handle, which scripts may store. The same entity always has the same handle. */
  reference(value: unknown): object {
    const entity = this.resolve(value);
    const known = this.#round.reference(entity) ?? this.#references.get(entity);
    if (known) return known;
    const { id = this.world.replication.id(entity) } = entity as Partial<ScriptReference>;
    const reference = Object.freeze<ScriptReference>({ id });
    this.#references.set(entity, reference);
    issued.set(reference, { by: this.#identity, entity: new WeakRef(entity) });
    return reference;
  }

  removeGroup(group: ResourceGroup): void {
    this.groups = this.groups.filter((other) => other !== group);
  }

  /** Disposes every group, then throws any failures. */
  dispose(): void {
    if (this.#state !== 'open') return;
    this.#state = 'closing';
    this.#deferred = [];
    const failed: Error[] = [];
    for (const group of this.groups) {
      const failures = group.close();
      // The round reports only one aggregate error, so log each failure here, where its group is known.
      const owner = `A clean-up of the resource group "${group.label}"`;
      for (const failure of failures) this.world.guard.report(owner, failure);
      if (failures.length > 0) failed.push(new AggregateError(failures, 'Resource cleanup failed'));
    }
    this.#state = 'closed';
    if (failed.length > 0) throw new AggregateError(failed, 'Script cleanup failed');
  }
}
