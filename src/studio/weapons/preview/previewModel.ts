import { acceleratedRaycast, MeshBVH } from 'three-mesh-bvh';
import { buildItemModel } from '#client/models/items/itemModels.ts';
import { readEmbeddedModel } from '#content/projects/embeddedModel.ts';
import {
  modelPlacement,
  type WeaponEntry,
  type WeaponModelRef,
} from '#content/projects/weapons/weaponProject.ts';
import { parseOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import { Group, Mesh, type Object3D, SkinnedMesh } from '#scene/three.ts';
import { numberOf, tupleOf } from '#studio/shared/project/draftValues.ts';

interface LoadedModel {
  readonly object: Object3D;
  dispose(): void;
}

/** Identifies a mesh: its embedded file, else its built-in key. */
const sourceOf = ({ data, builtin }: WeaponModelRef): string => data || `builtin:${builtin}`;

/** For built-in models, whose materials are shared. */
export function disposeGeometries(object: Object3D): void {
  object.traverse((node) => node instanceof Mesh && node.geometry.dispose());
}

async function loadModel(model: WeaponModelRef): Promise<LoadedModel> {
  if (!model.data) {
    const object = buildItemModel(String(model.builtin));
    return { object, dispose: () => disposeGeometries(object) };
  }
  const { scene } = await parseOutsideModel(readEmbeddedModel(model, 'Invalid embedded GLB').bytes.buffer);
  scene.traverse((node) => {
    if (!(node instanceof Mesh) || node instanceof SkinnedMesh || !node.geometry.hasAttribute('position'))
      return;
    // Without a BVH, a click on a dense model would stall the page.
    node.geometry.boundsTree ??= new MeshBVH(node.geometry, { indirect: true });
    node.raycast = acceleratedRaycast;
  });
  return { object: scene, dispose: () => releaseVisual(scene, { textures: true }) };
}

/** The selected weapon's mesh in gun space. Each mesh is loaded once, and kept while a weapon of the pack uses it. */
export class PreviewModel {
  readonly root = new Group();
  readonly #loads = new Map<string, Promise<LoadedModel>>();
  #wanted: WeaponModelRef = {};
  #shown: string | undefined;

  /** Loads a mesh without showing it. Rejects if it is damaged. */
  load(model: WeaponModelRef): Promise<LoadedModel> {
    const source = sourceOf(model);
    const load = this.#loads.get(source) ?? loadModel(model);
    this.#loads.set(source, load);
    return load;
  }

  /** Shows a model, unless a later call overtakes this one. After a failure the previous model stays. */
  async show(model: WeaponModelRef, pack: readonly WeaponEntry[]): Promise<void> {
    const source = sourceOf(model);
    this.#wanted = model;
    // A mesh that is shown already moves at once, in the same frame as its markers.
    if (source !== this.#shown) {
      const isOvertaken = (): boolean => sourceOf(this.#wanted) !== source;
      const loaded = await this.load(model).catch((failure: unknown) => {
        if (!isOvertaken()) throw failure;
      });
      if (!loaded || isOvertaken()) return;
      this.#shown = source;
      this.root.clear().add(loaded.object);
      this.#keepOnly(new Set([source, ...pack.map((entry) => sourceOf(entry.model))]));
    }
    const { root } = this;
    const { scale, rotation, offset } = modelPlacement(this.#wanted);
    root.scale.setScalar(numberOf(scale) || 1);
    root.rotation.set(...tupleOf(rotation));
    root.position.set(...tupleOf(offset));
    root.updateMatrixWorld();
  }

  #keepOnly(sources: ReadonlySet<string>): void {
    for (const [source, load] of this.#loads) {
      if (sources.has(source)) continue;
      this.#loads.delete(source);
      load.then(({ dispose }) => dispose()).catch(() => {});
    }
  }
}
