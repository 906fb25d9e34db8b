// The materials of a map's authored meshes.
import type { MapData } from '#content/documents/mapDocument.ts';
import type { EmbeddedImage, MapMaterial } from '#content/documents/meshGeometry.ts';
import { decodeBase64 } from '#core/base64.ts';
import { runAll } from '#core/disposal.ts';
import {
  BackSide,
  DoubleSide,
  MeshStandardMaterial,
  type MeshStandardMaterialParameters,
  RepeatWrapping,
  SRGBColorSpace,
  Texture,
} from './three.ts';

/** A shader define: the surfaces may have no thickness, which the shadow filter must allow for. */
export const THIN_WALLED = 'THIN_WALLED';

/**
 * Double-sided, since the winding of authored triangles is unreliable. Only back faces cast shadows, as on every other
 * solid: lit faces that cast would shadow themselves in stripes (shadow acne).
 */
const authoredMaterial = (parameters: MeshStandardMaterialParameters): MeshStandardMaterial =>
  thinWalled(new MeshStandardMaterial({ ...parameters, side: DoubleSide, shadowSide: BackSide }));

function thinWalled(material: MeshStandardMaterial): MeshStandardMaterial {
  material.defines = { ...material.defines, [THIN_WALLED]: '' };
  return material;
}

/** Copies an authored material. `clone` alone resets the shader defines. */
export const copyMaterial = (material: MeshStandardMaterial): MeshStandardMaterial =>
  thinWalled(material.clone());

export const plainMaterial = (color: number): MeshStandardMaterial =>
  authoredMaterial({ color, roughness: 0.9 });

/** Creates materials lazily and decodes each image once. */
export class MeshMaterials {
  readonly definitions: ReadonlyMap<string, MapMaterial>;
  readonly images: ReadonlyMap<string, EmbeddedImage>;
  readonly materials = new Map<string, MeshStandardMaterial>();
  readonly textures = new Map<string, Texture>();
  /** One promise per image decode that has started. */
  readonly pending: Promise<void>[] = [];
  #isDisposed = false;

  constructor({ materials = {}, images = {} }: Pick<MapData, 'materials' | 'images'> = {}) {
    this.definitions = new Map(Object.entries(materials));
    this.images = new Map(Object.entries(images));
  }

  /** The map's material, or a new one with the colour `fallback` if the id is unknown. */
  get(id: string, fallback: number): MeshStandardMaterial {
    const known = this.materials.get(id);
    if (known) return known;
    const definition = this.definitions.get(id);
    if (!definition) return plainMaterial(fallback);
    const { color, texture, opacity = 1, alphaTest = 0, roughness = 0.9 } = definition;
    const material = authoredMaterial({
      color,
      map: texture === undefined ? null : this.#texture(texture),
      opacity,
      transparent: opacity < 1,
      depthWrite: opacity >= 1,
      alphaTest,
      roughness,
    });
    this.materials.set(id, material);
    return material;
  }

  /** Waits for all images requested so far. */
  async ready(): Promise<void> {
    await Promise.all(this.pending);
  }

  dispose(): void {
    this.#isDisposed = true;
    runAll([
      ...Array.from(this.materials.values(), (material) => () => material.dispose()),
      ...Array.from(this.textures.values(), (texture) => () => {
        texture.dispose();
        // Each bitmap holds up to 16 MB that the garbage collector doesn't account for.
        (texture.image as ImageBitmap | null)?.close();
      }),
    ]);
  }

  #texture(id: string): Texture | null {
    const known = this.textures.get(id);
    if (known) return known;
    const image = this.images.get(id);
    if (!image) return null;
    const texture = new Texture();
    texture.wrapS = RepeatWrapping;
    texture.wrapT = RepeatWrapping;
    texture.colorSpace = SRGBColorSpace;
    texture.anisotropy = 4;
    // Flipped while decoding, since three.js can't flip an ImageBitmap.
    texture.flipY = false;
    this.textures.set(id, texture);
    const decoded = decode(image).then((pixels) => {
      if (this.#isDisposed) {
        pixels.close();
        return;
      }
      texture.image = pixels;
      texture.needsUpdate = true;
    });
    this.pending.push(decoded);
    // `ready` reports failures; this prevents an unhandled rejection for textures requested after it.
    decoded.catch(() => {});
    return texture;
  }
}

async function decode({ mime, data }: EmbeddedImage): Promise<ImageBitmap> {
  try {
    return await createImageBitmap(new Blob([new Uint8Array(decodeBase64(data))], { type: mime }), {
      imageOrientation: 'flipY',
      premultiplyAlpha: 'none',
      colorSpaceConversion: 'none',
    });
  } catch (cause) {
    throw new Error('Map texture failed to decode', { cause });
  }
}
