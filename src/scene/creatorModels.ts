// The drawn side of the models that maps, doors and objects can be furnished with.
import { type CreatorAsset, creatorAsset } from '#content/documents/creatorProps.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { shade } from './materials.ts';
import { releaseVisual } from './releaseVisual.ts';
import { Group, Mesh, ModelLoader, type Object3D, SkeletonUtils } from './three.ts';

/** A record that shows an installed model in a box of its size. */
export type PropShaped = Pick<MapObject, 'asset' | 'size' | 'assetYaw'>;

interface SharedModel {
  readonly original: Promise<Object3D>;
  copies: number;
}

const loadModel = async (url: string): Promise<Object3D> => (await new ModelLoader().loadAsync(url)).scene;

/** Loads each model once for whoever shares this. Its copies share geometry, materials and textures. */
export class CreatorModels {
  readonly #models = new Map<string, SharedModel>();
  readonly #addresses = new WeakMap<Object3D, string>();
  readonly #load: (url: string) => Promise<Object3D>;

  constructor(load: (url: string) => Promise<Object3D> = loadModel) {
    this.#load = load;
  }

  /** Begins to load a model that will soon be needed. */
  prepare({ url }: CreatorAsset): void {
    // Whoever asks for a copy hears of a failure.
    this.#model(url).original.catch(() => {});
  }

  async copy({ url }: CreatorAsset): Promise<Object3D> {
    const model = this.#model(url);
    // Counted before it is there: the last of the others must not take its model away meanwhile.
    model.copies++;
    try {
      const copy = SkeletonUtils.clone(await model.original);
      this.#addresses.set(copy, url);
      return copy;
    } catch (failure) {
      // The next to ask tries again.
      if (this.#models.get(url) === model) this.#models.delete(url);
      throw failure;
    }
  }

  /** Gives back the copies below a node. The last copy of a model takes along what all of them were drawn with. */
  release(visual: Object3D): void {
    visual.traverse((node) => {
      const url = this.#addresses.get(node);
      if (url === undefined) return;
      this.#addresses.delete(node);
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

/** The model of a record around the centre of its box. Whoever shows it places and turns it. */
export async function creatorPropVisual(
  { asset: id = '', size, assetYaw = 0 }: PropShaped,
  models = new CreatorModels(),
): Promise<Group> {
  const asset = creatorAsset(id);
  const [width, height, depth] = size;
  // A model that is turned a quarter inside its box fills the width with its depth.
  const isTurned = Math.abs(Math.sin(assetYaw)) > 0.5;
  const model = await fittedModel(asset, isTurned ? [depth, height, width] : size, models);
  model.position.y -= height / 2;
  const turned = new Group().add(model);
  turned.rotation.y = assetYaw;
  return new Group().add(turned);
}

/** A copy of the asset's model that fills a box of the given size, the middle of whose bottom is the origin. */
export async function fittedModel(
  asset: CreatorAsset,
  size: readonly [number, number, number],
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
