import { PHYSICS } from '#content/stock/physics.ts';
import { PROPS } from '#content/stock/props.ts';
import { V } from '#core/vector.ts';
import type { Presentation } from '#game/presentation/presentation.ts';
import { Matrix4, type Quaternion } from '#scene/three.ts';
import type { PropMesh } from '#simulation/physics/physicsWorld.ts';

const ONE = new V(1, 1, 1);

export interface PropHandle {
  readonly type: string;
  index: number;
  readonly matrix: Matrix4;
}

interface Batch {
  readonly mesh: PropMesh;
  /** By instance index. */
  readonly handles: PropHandle[];
}

/** A presentation keeps its meshes until it is disposed, so sessions take over the emptied ones. */
const batchesByPresentation = new WeakMap<Presentation, Map<string, Batch>>();

/** Draws replicated props: one instanced mesh per type, with contiguous instances. */
export class PropMeshes {
  readonly #presentation: Presentation;
  readonly #batches: Map<string, Batch>;

  constructor(presentation: Presentation) {
    this.#presentation = presentation;
    this.#batches = batchesByPresentation.get(presentation) ?? new Map();
    batchesByPresentation.set(presentation, this.#batches);
  }

  /** Returns undefined for an unknown type, or when the type's mesh is full. */
  add(type: string): PropHandle | undefined {
    const def = PROPS[type];
    if (!def) return undefined;
    const batch = this.#batches.get(type) ?? {
      mesh: this.#presentation.propMesh(type, def, PHYSICS.maxPropsPerType),
      handles: [],
    };
    this.#batches.set(type, batch);
    const { mesh, handles } = batch;
    if (handles.length >= PHYSICS.maxPropsPerType) return undefined;
    // Invisible until it is placed.
    const handle = { type, index: handles.length, matrix: new Matrix4().makeScale(0, 0, 0) };
    mesh.count = handles.push(handle);
    this.#upload(handle);
    return handle;
  }

  *handles(): Generator<PropHandle> {
    for (const { handles } of this.#batches.values()) yield* handles;
  }

  set(handle: PropHandle, position: V, rotation: Quaternion): void {
    handle.matrix.compose(position, rotation, ONE);
    this.#upload(handle);
  }

  move(handle: PropHandle, position: V): void {
    handle.matrix.setPosition(position);
    this.#upload(handle);
  }

  /** The type's last instance takes the freed index. */
  remove(handle: PropHandle): void {
    const batch = this.#batches.get(handle.type);
    if (batch?.handles[handle.index] !== handle) return;
    const last = batch.handles.pop();
    batch.mesh.count = batch.handles.length;
    if (!last || last === handle) return;
    last.index = handle.index;
    batch.handles[last.index] = last;
    this.#upload(last);
  }

  #upload({ type, index, matrix }: PropHandle): void {
    const instances = this.#batches.get(type)?.mesh.instanceMatrix;
    if (instances) matrix.toArray(instances.array, index * 16);
  }
}
