// Converts a model's materials to glTF materials, and their base textures to PNG images.
import { assert } from '#core/checks.ts';
import { clamp } from '#core/math.ts';
import { pngFile, pngScanlines, type RawImage } from '#core/png.ts';
import type { MaterialProperties } from '../sourceMaterial.ts';
import { decodeSourceVtf } from '../textures/sourceVtf.ts';
import type { SourceMaterialRef } from './modelMaterials.ts';

export interface ModelImage {
  /** The VTF's path in the archive. */
  readonly name: string;
  /** A PNG file. */
  readonly bytes: Uint8Array;
}

const MAX_TEXTURE_PIXELS = 512;
const DEFAULT_ALPHA_CUTOFF = 0.5;
/**
 * A material with one of these keys still converts, but the effect is dropped with a warning.
 */
const UNSUPPORTED_SHADING = ['$bumpmap', '$phong', '$envmap'];

/** A material's texture index is the index of its image. Materials with the same texture share one image. */
export async function gltfMaterials(refs: readonly SourceMaterialRef[], read: (path: string) => Uint8Array) {
  // The three lists are filled together: a material refers to its image by position, so entries
  // are only ever appended.
  const materials: object[] = [];
  const images: ModelImage[] = [];
  const warnings: string[] = [];

  // Returns the position of a texture's image and decodes the texture on first use. The loop below
  // awaits each call before the next, so a shared texture is already listed when another material
  // asks for it, and its size warning appears once.
  async function imageIndex(path: string): Promise<number> {
    const known = images.findIndex(({ name }) => name === path);
    if (known >= 0) return known;
    const texture = decodeSourceVtf(read(path), { maxSize: MAX_TEXTURE_PIXELS });
    const [full, kept] = [
      `${texture.sourceWidth}×${texture.sourceHeight}`,
      `${texture.width}×${texture.height}`,
    ];
    if (kept !== full) warnings.push(`${path}: texture reduced from ${full} to ${kept}.`);
    // `push` returns the new length, so the new image's index is one less.
    return images.push({ name: path, bytes: await sourceTexturePng(texture) }) - 1;
  }

  for (const { name, path, properties, texture, error } of refs) {
    // Inspection reports a material's error as a warning; here it ends the conversion.
    assert(error === null, `Cannot import material ${path}: ${error}`);
    materials.push({
      name,
      pbrMetallicRoughness: {
        metallicFactor: 0,
        roughnessFactor: 0.85,
        ...(texture !== null && { baseColorTexture: { index: await imageIndex(texture) } }),
      },
      ...transparency(properties),
      ...(properties.$nocull === '1' && { doubleSided: true }),
    });
    // Values are strings, so "0" counts as set.
    if (UNSUPPORTED_SHADING.some((key) => properties[key])) {
      warnings.push(`${name}: Source-specific lighting/normal shaders use a standard material fallback.`);
    }
  }
  return { materials, images, warnings };
}

function transparency({ $alphatest, $alphatestreference, $translucent }: MaterialProperties): object {
  // With neither key set to 1 the result is empty, which leaves glTF's default, opaque.
  if ($alphatest !== '1') return $translucent === '1' ? { alphaMode: 'BLEND' } : {};
  // A block in place of a number becomes NaN and, like unreadable text, falls back to the default
  // cutoff. A readable value is clamped: 2 gives 1.
  const cutoff = typeof $alphatestreference === 'string' ? Number($alphatestreference) : Number.NaN;
  return {
    alphaMode: 'MASK',
    alphaCutoff: Number.isFinite(cutoff) ? clamp(cutoff, 0, 1) : DEFAULT_ALPHA_CUTOFF,
  };
}

async function sourceTexturePng(image: RawImage): Promise<Uint8Array> {
  // "deflate" is the zlib format, with header and checksum, that PNG requires; "deflate-raw" would
  // yield an unreadable image.
  const deflated = new Blob([pngScanlines(image)]).stream().pipeThrough(new CompressionStream('deflate'));
  return pngFile(image, new Uint8Array(await new Response(deflated).arrayBuffer()));
}
