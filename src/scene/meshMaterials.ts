// The materials that a map brings for its own triangles.
import type { MapData } from '#content/documents/mapDocument.ts';
import type { EmbeddedImage, MapMaterial } from '#content/documents/meshGeometry.ts';
import { runAll } from '#core/disposal.ts';
import { bytesOfBase64 } from './modelFiles/assetFiles.ts';
import { DoubleSide, MeshStandardMaterial, RepeatWrapping, SRGBColorSpace, Texture } from './three.ts';

/** Authored triangles are seen from both sides: nobody can tell which one their maker meant. */
export const plainMaterial = (color: number): MeshStandardMaterial =>
  new MeshStandardMaterial({ color, side: DoubleSide, roughness: 0.9 });

/** Makes each material when it is first asked for, and decodes each image once for all that show it. */
export class MeshMaterials {
  readonly definitions: ReadonlyMap<string, MapMaterial>;
  readonly images: ReadonlyMap<string, EmbeddedImage>;
  readonly materials = new Map<string, MeshStandardMaterial>();
  readonly textures = new Map<string, Texture>();
  /** One for each image whose decoding was begun. */
  readonly pending: Promise<void>[] = [];

  constructor({ materials = {}, images = {} }: Pick<MapData, 'materials' | 'images'> = {}) {
    this.definitions = new Map(Object.entries(materials));
    this.images = new Map(Object.entries(images));
  }

  /** The map's material, or a new one of the colour `fallback` where the map has none of this name. */
  get(id: string, fallback: number): MeshStandardMaterial {
    const known = this.materials.get(id);
    if (known) return known;
    const definition = this.definitions.get(id);
    if (!definition) return plainMaterial(fallback);
    const { color, texture, opacity = 1, alphaTest = 0, roughness = 0.9 } = definition;
    const material = new MeshStandardMaterial({
      color,
      map: texture === undefined ? null : this.#texture(texture),
      side: DoubleSide,
      opacity,
      transparent: opacity < 1,
      depthWrite: opacity >= 1,
      alphaTest,
      roughness,
    });
    this.materials.set(id, material);
    return material;
  }

  /** Waits for every image that was asked for so far. */
  async ready(): Promise<void> {
    await Promise.all(this.pending);
  }

  dispose(): void {
    runAll([
      ...Array.from(this.materials.values(), (material) => () => material.dispose()),
      ...Array.from(this.textures.values(), (texture) => () => {
        texture.dispose();
        // Up to 16 MB of pixels each, of which the garbage collector sees nothing.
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
    // The decoder turns the image over, as the drawing library can't do it with decoded ones.
    texture.flipY = false;
    this.textures.set(id, texture);
    const decoded = decode(image).then((pixels) => {
      texture.image = pixels;
      texture.needsUpdate = true;
    });
    this.pending.push(decoded);
    // Whoever waits hears of a failure; what is first drawn later has nobody who waits.
    decoded.catch(() => {});
    return texture;
  }
}

async function decode({ mime, data }: EmbeddedImage): Promise<ImageBitmap> {
  try {
    return await createImageBitmap(new Blob([new Uint8Array(bytesOfBase64(data))], { type: mime }), {
      imageOrientation: 'flipY',
      premultiplyAlpha: 'none',
      colorSpaceConversion: 'none',
    });
  } catch (cause) {
    throw new Error('Map texture failed to decode', { cause });
  }
}
