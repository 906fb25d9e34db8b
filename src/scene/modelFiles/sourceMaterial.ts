// The materials of a model file as far as the game keeps them: a name, a colour and a texture.
import { decodeBase64 } from '#core/base64.ts';
import { Color, LinearSRGBColorSpace, type Texture } from '#scene/three.ts';
import type { GltfFile, GltfSampler } from './gltfFile.ts';

export interface SourceTexture {
  /** The image's address. An image inside a model file has the file's address, "#image" and its number. */
  source: string;
  /** The image itself, where it is stored in the model's file. */
  bytes?: Uint8Array;
  mimeType?: string;
  sampler: GltfSampler;
  /** The texture itself, where it took the general loader to unpack it. */
  loaded?: Texture;
}

export interface SourceMaterial {
  name: string;
  color: Color;
  texture?: SourceTexture;
}

export const colorTextureOf = ({ description }: GltfFile, materialNumber = -1) =>
  description.materials?.[materialNumber]?.pbrMetallicRoughness?.baseColorTexture;

export function materialOf(
  file: GltfFile,
  materialNumber: number | undefined,
  address: string,
): SourceMaterial {
  const { materials, textures, images, samplers, bufferViews } = file.description;
  const { name = '', pbrMetallicRoughness } = materials?.[materialNumber ?? -1] ?? {};
  const [r, g, b] = pbrMetallicRoughness?.baseColorFactor ?? [1, 1, 1];
  const material: SourceMaterial = { name, color: new Color().setRGB(r, g, b, LinearSRGBColorSpace) };

  const texture = colorTextureOf(file, materialNumber);
  const { source, sampler: samplerNumber = -1, extensions } = textures?.[texture?.index ?? -1] ?? {};
  const imageNumber = extensions?.KHR_texture_basisu?.source ?? source;
  const image = images?.[imageNumber ?? -1];
  if (!image) return material;
  const { uri, bufferView, mimeType } = image;
  const sampler = samplers?.[samplerNumber] ?? {};
  const data = uri === undefined ? undefined : dataOf(uri);
  if (uri !== undefined && !data) {
    material.texture = { source: addressBeside(address, uri), sampler };
    return material;
  }
  const view = bufferViews?.[bufferView ?? -1];
  const start = view?.byteOffset ?? 0;
  material.texture = {
    source: `${address}#image${imageNumber}`,
    sampler,
    mimeType: data?.mimeType ?? mimeType,
    bytes: data?.bytes ?? (view && file.buffers[view.buffer]?.subarray(start, start + view.byteLength)),
  };
  return material;
}

const ROOT = 'content://root/';

/** The address of what a file names relative to itself. */
export function addressBeside(address: string, uri: string): string {
  const { href } = new URL(uri, new URL(address, ROOT));
  return href.startsWith(ROOT) ? decodeURI(href.slice(ROOT.length)) : href;
}

/** The content of a `data:` address; none for any other. */
export function dataOf(uri: string): { bytes: Uint8Array; mimeType: string } | undefined {
  const match = /^data:([^;,]*)[^,]*;base64,/.exec(uri);
  return match ? { bytes: decodeBase64(uri.slice(match[0].length)), mimeType: match[1] ?? '' } : undefined;
}
