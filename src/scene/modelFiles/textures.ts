import {
  ClampToEdgeWrapping,
  LinearFilter,
  LinearMipmapLinearFilter,
  LinearMipmapNearestFilter,
  type MinificationTextureFilter,
  MirroredRepeatWrapping,
  NearestFilter,
  NearestMipmapLinearFilter,
  NearestMipmapNearestFilter,
  RepeatWrapping,
  Texture,
  type Wrapping,
} from '#scene/three.ts';
import { readAsset } from './assetFiles.ts';
import type { SourceTexture } from './sourceMaterial.ts';

const minFilters = new Map<number, MinificationTextureFilter>([
  [9728, NearestFilter],
  [9729, LinearFilter],
  [9984, NearestMipmapNearestFilter],
  [9985, LinearMipmapNearestFilter],
  [9986, NearestMipmapLinearFilter],
  [9987, LinearMipmapLinearFilter],
]);
const wrappings = new Map<number, Wrapping>([
  [10497, RepeatWrapping],
  [33071, ClampToEdgeWrapping],
  [33648, MirroredRepeatWrapping],
]);

/** A model's texture, sampled as its file says, without its image. */
export function textureOf({ sampler, loaded }: SourceTexture): Texture {
  if (loaded) return loaded;
  const texture = new Texture();
  texture.flipY = false;
  texture.minFilter = minFilters.get(sampler.minFilter ?? 9987) ?? LinearMipmapLinearFilter;
  texture.wrapS = wrappings.get(sampler.wrapS ?? 10497) ?? RepeatWrapping;
  texture.wrapT = wrappings.get(sampler.wrapT ?? 10497) ?? RepeatWrapping;
  return texture;
}

/** Every image is fetched and decoded once for the whole process. */
const images = new Map<string, Promise<ImageBitmap>>();

/** The image of a texture; none on a headless host. */
export async function imageOf({
  source,
  bytes,
  mimeType,
  loaded,
}: SourceTexture): Promise<ImageBitmap | undefined> {
  if (loaded || typeof createImageBitmap !== 'function') return undefined;
  const known = images.get(source);
  if (known) return known;
  const image = decode(bytes ?? readAsset(source), mimeType);
  images.set(source, image);
  // A file that could not be fetched may be there the next time.
  image.catch(() => images.delete(source));
  return image;
}

async function decode(bytes: Uint8Array | Promise<Uint8Array>, type?: string): Promise<ImageBitmap> {
  const blob = new Blob([new Uint8Array(await bytes)], { type });
  return createImageBitmap(blob, { premultiplyAlpha: 'none', colorSpaceConversion: 'none' });
}
