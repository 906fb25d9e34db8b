import { reasonOf } from '#core/reasonOf.ts';
import { readAsset } from '#scene/modelFiles/assetFiles.ts';
import { DEPLOY, readModelPack } from '#scene/modelFiles/deploy.ts';
import { readModelMeshes } from '#scene/modelFiles/modelMeshes.ts';
import type { SourceMaterial, SourceTexture } from '#scene/modelFiles/sourceMaterial.ts';
import { imageOf, textureOf } from '#scene/modelFiles/textures.ts';
import {
  type Material,
  MeshStandardMaterial,
  NearestFilter,
  NoColorSpace,
  SRGBColorSpace,
  type Texture,
} from '#scene/three.ts';
import { lightWindows } from '#scene/windowLight.ts';
import { extractModel } from './extractModel.ts';
import { type ModelTable, modelSettings, type ResolvedModelSettings } from './modelSettings.ts';
import type { StaticModel } from './staticModel.ts';

/** The palette texture of the stock models, including the windows that light up at night. */
const PALETTE = 'assets/models/palette.png';

/** The static models of a map: each file read once, ready to be placed many times. */
export class ModelLibrary {
  readonly models = new Map<string, StaticModel>();
  /** Deduplicated by texture, name and colour, so that whole streets batch into few draw calls. */
  readonly materials = new Map<string, Material>();
  readonly #textures = new Map<string, Texture>();
  /** Pending texture image loads. */
  readonly #images: Promise<void>[] = [];

  static async load(models: ModelTable, ids: Iterable<string>): Promise<ModelLibrary> {
    const library = new ModelLibrary();
    await library.loadAll(models, ids);
    return library;
  }

  settings(models: ModelTable, id: string): ResolvedModelSettings {
    return modelSettings(models, id);
  }

  /** Loads every model of the list, all at once; fails with the first that fails. */
  async loadAll(models: ModelTable, ids: Iterable<string>): Promise<void> {
    const wanted = Array.from(new Set(ids), (id) => ({ id, settings: this.settings(models, id) }));
    const packed = await readModelPack(DEPLOY.modelPack);
    const load = async (id: string, settings: ResolvedModelSettings): Promise<void> => {
      const { file } = settings;
      try {
        const source = await readModelMeshes(packed(id) ?? (await readAsset(file)), file, readAsset);
        this.models.set(
          id,
          extractModel(id, source, settings, (material) => this.material(material)),
        );
      } catch (error) {
        throw new Error(`Could not load model ${file}: ${reasonOf(error)}`, { cause: error });
      }
    };
    await Promise.all(wanted.map(({ id, settings }) => load(id, settings)));
    await Promise.all(this.#images.splice(0));
  }

  get(id: string): StaticModel {
    const model = this.models.get(id);
    if (!model) throw new Error(`Model "${id}" was not loaded (add it to a set in MODELS)`);
    return model;
  }

  has(id: string): boolean {
    return this.models.has(id);
  }

  /** The shared material for this texture, name and colour. */
  material({ name: given, color, texture }: SourceMaterial): Material {
    // A city's lamps and levers can't be switched, so they share the material of the parts around them.
    const name = given === 'bulb' || given === 'lever' ? 'matte' : given;
    const key = texture ? `${texture.source}|${name}|` : `none|${name}|${color.getHexString()}`;
    let material = this.materials.get(key);
    if (!material) {
      const made = new MeshStandardMaterial({
        name,
        color: texture ? 0xffffff : color,
        map: texture ? this.#texture(texture) : null,
        roughness: /specular|glass|window/i.test(name) ? 0.35 : 0.85,
        metalness: 0,
      });
      if (name === 'window' && texture?.source === PALETTE) lightWindows(made);
      material = made;
      this.materials.set(key, material);
    }
    return material;
  }

  #texture(from: SourceTexture): Texture {
    let texture = this.#textures.get(from.source);
    if (!texture) {
      texture = textureOf(from);
      // The stock palette is sRGB; the images of other kits are sampled as linear values.
      texture.colorSpace = from.source === PALETTE ? SRGBColorSpace : NoColorSpace;
      texture.magFilter = NearestFilter;
      texture.anisotropy = 4;
      this.#textures.set(from.source, texture);
      this.#images.push(this.#fill(texture, from));
    }
    return texture;
  }

  async #fill(texture: Texture, from: SourceTexture): Promise<void> {
    const image = await imageOf(from);
    if (!image) return;
    texture.image = image;
    texture.needsUpdate = true;
  }
}
