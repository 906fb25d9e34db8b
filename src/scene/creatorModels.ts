// The drawn side of the models that maps, doors and objects can be furnished with.
import { type CreatorAsset, creatorAsset } from '#content/documents/creatorProps.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { shade } from './materials.ts';
import { Group, Mesh, ModelLoader, type Object3D, SkeletonUtils } from './three.ts';

/** A record that shows an installed model in a box of its size. */
export type PropShaped = Pick<MapObject, 'asset' | 'size' | 'assetYaw'>;

/** Loads each model once for whoever shares this. Its copies share geometry and materials: they are freed together. */
export class CreatorModels {
  readonly #models = new Map<string, Promise<Object3D>>();

  /** Begins to load a model that will soon be needed. */
  prepare({ url }: CreatorAsset): void {
    // Whoever asks for a copy hears of a failure.
    this.#load(url).catch(() => {});
  }

  async copy({ url }: CreatorAsset): Promise<Object3D> {
    return SkeletonUtils.clone(await this.#load(url));
  }

  #load(url: string): Promise<Object3D> {
    let model = this.#models.get(url);
    if (!model) {
      model = new ModelLoader().loadAsync(url).then(({ scene }) => scene);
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
