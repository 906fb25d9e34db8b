// Visuals for the installed models used by map props, doors and objects.
import {
  type CreatorAsset,
  creatorAsset,
  modelSize,
  type PropShaped,
} from '#content/documents/creatorProps.ts';
import { STOCK_MODEL_FOLDER } from '#content/packages/assetTable.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { shade } from './materials.ts';
import { loadInstalledModel } from './modelFiles/outsideModel.ts';
import { releaseVisual } from './releaseVisual.ts';
import { Group, Mesh, type Object3D, SkeletonUtils } from './three.ts';
import { lightWindows } from './windowLight.ts';

interface SharedModel {
  readonly original: Promise<Object3D>;
  copies: number;
}

async function loadModel(url: string): Promise<Object3D> {
  const { scene } = await loadInstalledModel(url);
  if (!url.startsWith(STOCK_MODEL_FOLDER)) return scene;
  // Stock buildings light their windows at night, as they do in the city.
  scene.traverse((node) => {
    if (node instanceof Mesh && node.material.name === 'window') lightWindows(node.material);
  });
  return scene;
}

/** A reference-counted model cache. Copies share geometry, materials and textures. */
export class CreatorModels {
  readonly #models = new Map<string, SharedModel>();
  readonly #urls = new WeakMap<Object3D, string>();
  readonly #load: (url: string) => Promise<Object3D>;

  constructor(load: (url: string) => Promise<Object3D> = loadModel) {
    this.#load = load;
  }

  /** Starts preloading a model. */
  prepare({ url }: CreatorAsset): void {
    // A failure is reported by `copy`.
    this.#model(url).original.catch(() => {});
  }

  async copy({ url }: CreatorAsset): Promise<Object3D> {
    const model = this.#model(url);
    // Counted before the await, so that releasing the last other copy can't dispose the model meanwhile.
    model.copies++;
    try {
      const copy = SkeletonUtils.clone(await model.original);
      this.#urls.set(copy, url);
      return copy;
    } catch (failure) {
      // Evict it so that the next request retries.
      if (this.#models.get(url) === model) this.#models.delete(url);
      throw failure;
    }
  }

  /** Releases the copies under a node. Releasing a model's last copy disposes its shared GPU resources. */
  release(visual: Object3D): void {
    visual.traverse((node) => {
      const url = this.#urls.get(node);
      if (url === undefined) return;
      this.#urls.delete(node);
      const model = this.#models.get(url);
      if (!model || --model.copies > 0) return;
      this.#models.delete(url);
      releaseVisual(node, { textures: true });
    });
  }

  #model(url: string): SharedModel {
    let model = this.#models.get(url);
    if (!model) {
      model = { original: this.#load(url), copies: 0 };
      this.#models.set(url, model);
    }
    return model;
  }
}

/** An object's model, centred on its box. The caller positions and rotates it. */
export async function creatorPropVisual(record: PropShaped, models = new CreatorModels()): Promise<Group> {
  const { asset = '', size, assetYaw = 0 } = record;
  const model = await fittedModel(creatorAsset(asset), modelSize(record), models);
  model.position.y -= size[1] / 2;
  const rotated = new Group().add(model);
  rotated.rotation.y = assetYaw;
  return new Group().add(rotated);
}

/** A copy of the asset's model scaled to a box of the given size, with the origin at its bottom centre. */
export async function fittedModel(
  asset: CreatorAsset,
  size: Vector3Tuple,
  models: CreatorModels,
): Promise<Group> {
  const { size: natural, offset } = asset.creator;
  const fitted = new Group().add(await models.copy(asset));
  fitted.scale.set(size[0] / natural[0], size[1] / natural[1], size[2] / natural[2]);
  fitted.position.set(-offset[0], -offset[1], -offset[2]).multiply(fitted.scale);
  fitted.traverse((node) => {
    if (node instanceof Mesh) shade(node as Mesh);
  });
  return fitted;
}
