// Task targets: positions, and opaque references that keep engine objects out of a task's data.
import { assert } from '#core/checks.ts';
import type { Vector3Like } from '#core/vector.ts';

/** Metres, in world space. */
type TargetKind = 'actor' | 'vehicle';

/** Recognized by identity: its fields are only for display, and a copy is not a reference. */
export interface NpcTargetReference {
  readonly kind: TargetKind;
  readonly id: number | undefined;
}

export type NpcTarget = Vector3Like | NpcTargetReference;

export interface TargetInspection {
  readonly kind: TargetKind | 'position';
  readonly position: Vector3Like;
  /** The remaining fields exist for references only. */
  readonly id?: number | undefined;
  readonly alive?: boolean;
  readonly health?: number | undefined;
  readonly maxHealth?: number | undefined;
}

/** A character, vehicle or boat. */
export interface TargetEntity {
  readonly pos: Vector3Like;
  readonly alive: boolean;
  readonly removed?: boolean;
  readonly id?: number;
  readonly health?: number;
  readonly maxHealth?: number;
}

export interface TargetWorld {
  readonly disposed: boolean;
  /** Every round has a new mode instance. */
  readonly mode?: object | undefined;
  readonly vehicles: readonly object[];
  readonly boats: readonly object[];
  readonly replication: { id(entity: object): number | undefined };
  hasCharacter(character: object | undefined): boolean;
}

const links = new WeakMap<object, { readonly scope: TargetScope; readonly entity: WeakRef<TargetEntity> }>();
const scopes = new WeakMap<TargetWorld, TargetScope>();

/** Validates a position and returns a frozen copy. */
export function position(value: unknown): Vector3Like {
  const { x, y, z } = (value ?? {}) as Vector3Like;
  assert(Number.isFinite(x) && Number.isFinite(y) && Number.isFinite(z), 'Expected finite XYZ position');
  return Object.freeze({ x, y, z });
}

/** The target scope of the world's current round. */
export function targetsFor(world: TargetWorld): TargetScope {
  let scope = scopes.get(world);
  if (!scope?.isCurrent) {
    scope = new TargetScope(world);
    scopes.set(world, scope);
  }
  return scope;
}

/** Creates and resolves the target references of one round. */
export class TargetScope {
  readonly #world: TargetWorld;
  /** Weak, because the scope is kept until the next round needs one. */
  readonly #mode: WeakRef<object> | undefined;
  readonly #references = new WeakMap<TargetEntity, NpcTargetReference>();

  constructor(world: TargetWorld) {
    this.#world = world;
    this.#mode = world.mode && new WeakRef(world.mode);
  }

  /** Whether its round is still the world's. */
  get isCurrent(): boolean {
    const { mode } = this.#world;
    return mode ? mode === this.#mode?.deref() : !this.#mode;
  }

  /** Returns the entity's unique reference. */
  reference(entity: TargetEntity, kind: TargetKind = 'actor'): NpcTargetReference {
    const isKind = kind === 'actor' || kind === 'vehicle';
    assert(isKind && this.valid(entity, kind), 'Target does not belong to this round');
    let reference = this.#references.get(entity);
    if (!reference) {
      reference = Object.freeze({ kind, id: this.#world.replication.id(entity) ?? entity.id });
      this.#references.set(entity, reference);
      links.set(reference, { scope: this, entity: new WeakRef(entity) });
    }
    return reference;
  }

  valid(entity: TargetEntity | undefined, kind: TargetKind): entity is TargetEntity {
    const world = this.#world;
    if (world.disposed || !this.isCurrent || !entity || entity.removed || entity.alive === false)
      return false;
    if (kind === 'actor') return world.hasCharacter(entity);
    return world.vehicles.includes(entity) || world.boats.includes(entity);
  }

  resolve(reference: NpcTargetReference): TargetEntity {
    const link = links.get(reference);
    assert(link?.scope === this, 'Invalid, stale or foreign NPC target reference');
    const entity = link.entity.deref();
    assert(this.valid(entity, reference.kind), 'NPC target is no longer valid');
    return entity;
  }

  /** Validates a target: returns a reference unchanged, and a position as a frozen copy. */
  normalize(value: unknown): NpcTarget | undefined {
    if (value === undefined || value === null) return undefined;
    if (!this.isReference(value)) return position(value);
    this.resolve(value);
    return value;
  }

  /** The target's current position. */
  point(value: unknown): Vector3Like {
    return position(this.isReference(value) ? this.resolve(value).pos : value);
  }

  inspect(value: unknown): TargetInspection | undefined {
    if (value === undefined || value === null) return undefined;
    if (!this.isReference(value)) return { kind: 'position', position: position(value) };
    const { pos, alive, health, maxHealth } = this.resolve(value);
    return { kind: value.kind, id: value.id, position: position(pos), alive, health, maxHealth };
  }

  equal(a: NpcTarget | undefined, b: NpcTarget | undefined): boolean {
    if (a === b) return true;
    if (!a || !b || this.isReference(a) || this.isReference(b)) return false;
    return a.x === b.x && a.y === b.y && a.z === b.z;
  }

  /** Whether the value is a reference of any scope. */
  isReference(value: unknown): value is NpcTargetReference {
    return links.has(value as object);
  }
}
