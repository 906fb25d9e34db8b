// The one loader for untrusted models: they are of limited size, and self-contained unless loaded as linked models.
import { type GltfJson, inspectGlb, inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { safeRelativePath } from '#content/packages/packagePaths.ts';
import { decodeBase64 } from '#core/base64.ts';
import { isRecord } from '#core/plainData.ts';
import { type AnimationClip, type Group, LoadingManager, ModelLoader } from '../three.ts';

export const MAX_MODEL_BYTES = 40 * 1024 * 1024;

/** The caller's error messages. */
export interface ModelProblems {
  readonly unavailable: string;
  readonly noStream: string;
  readonly tooLarge: string;
  /** For a file on disk; defaults to `tooLarge`. */
  readonly fileTooLarge?: string;
}

/** A package's model that could not be loaded. */
export interface ModelFailure {
  readonly owner: string | undefined;
  readonly url: string;
  readonly error: unknown;
}

interface OutsideModel {
  readonly scene: Group;
  /** The file's JSON. It has the original node names, which the loader sanitises in the scene. */
  readonly description: GltfJson;
}

/** Reads a model from disk; returns undefined for a URL that must be fetched. */
export type ReadLocalModel = (url: string, problems: ModelProblems) => Promise<ArrayBuffer> | undefined;

let readLocal: ReadLocalModel | undefined;

/** Gives the loader file access, on hosts that have it. Returns the callback that restores the previous reader. */
export function readLocalModelsWith(read: ReadLocalModel): () => void {
  const previous = readLocal;
  readLocal = read;
  return () => {
    readLocal = previous;
  };
}

/** Reads and validates a model without parsing its scene. `inspect` may throw to refuse it. */
export async function inspectOutsideModel(
  url: string,
  problems: ModelProblems,
  inspect?: (description: GltfJson) => void,
): Promise<{ file: ArrayBuffer; description: GltfJson }> {
  const file = await readModelFile(url, problems);
  const description = inspectSelfContainedGlb(file);
  inspect?.(description);
  return { file, description };
}

/** Loads a model from a package, the Studio or a player. `inspect` may throw to refuse it before it is parsed. */
export async function loadOutsideModel(
  url: string,
  problems: ModelProblems,
  inspect?: (description: GltfJson) => void,
): Promise<OutsideModel> {
  const { file, description } = await inspectOutsideModel(url, problems, inspect);
  return { scene: (await parseModel(file)).scene, description };
}

/** Checks and parses a self-contained GLB file that is already in memory. */
export async function parseOutsideModel(file: ArrayBuffer): Promise<AnimatedScene> {
  inspectSelfContainedGlb(file);
  try {
    return await parseModel(file);
  } catch (cause) {
    // The loader trusts a file's indices and lengths; its errors about them mean nothing to a user.
    const isDamaged = cause instanceof TypeError || cause instanceof RangeError;
    throw isDamaged ? new Error('The model file is damaged. Export it again as a GLB.', { cause }) : cause;
  }
}

export interface AnimatedScene {
  readonly scene: Group;
  readonly animations: AnimationClip[];
}

/**
 * Loads a model with its clips. It may refer to textures and buffers in its own folder or below, but to nothing else.
 * @param packed the file's bytes, if the caller already has them
 */
export async function loadLinkedModel(
  url: string,
  problems: ModelProblems,
  packed?: Uint8Array,
): Promise<AnimatedScene> {
  const file = packed ? new Uint8Array(packed).buffer : await readModelFile(url, problems);
  const { images, buffers } = inspectGlb(file);
  const folder = folderOf(url);
  const linked = new Map<string, Blob>();
  let size = file.byteLength;
  for (const entry of [images, buffers].flat()) {
    const uri = isRecord(entry) ? entry.uri : undefined;
    if (typeof uri !== 'string' || uri.startsWith('data:') || linked.has(uri)) continue;
    const path = decodeURIComponent(uri).replace(/^\.\//, '');
    if (!safeRelativePath(path))
      throw new Error(`A model may not load files from outside its folder: ${uri}`);
    const bytes = await readModelFile(folder + path.split('/').map(encodeURIComponent).join('/'), problems);
    size += bytes.byteLength;
    if (size > MAX_MODEL_BYTES) throw new Error(problems.tooLarge);
    linked.set(uri, new Blob([bytes]));
  }
  return parseModel(file, linked);
}

/** Loads a model of the base content or an asset pack, whose files may share textures across folders. */
export async function loadInstalledModel(url: string): Promise<AnimatedScene> {
  const file = await readModelFile(url, {
    unavailable: `Could not load model: ${url}`,
    noStream: `Model stream is unavailable: ${url}`,
    tooLarge: `Model exceeds 40 MiB: ${url}`,
  });
  return new ModelLoader().parseAsync(file, folderOf(url));
}

const folderOf = (url: string): string => url.slice(0, url.lastIndexOf('/') + 1);

const readModelFile = (url: string, problems: ModelProblems): Promise<ArrayBuffer> =>
  readLocal?.(url, problems) ?? fetchModelFile(url, problems);

/** Streams a file and aborts as soon as it is too large, whatever its headers claim. */
async function fetchModelFile(url: string, problems: ModelProblems): Promise<ArrayBuffer> {
  const response = await fetch(url);
  if (!response.ok) throw new Error(problems.unavailable);
  if (!response.body) throw new Error(problems.noStream);
  const reader = response.body.getReader();
  const pieces: Uint8Array[] = [];
  let size = 0;
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) {
      size += next.value.length;
      if (size > MAX_MODEL_BYTES) throw new Error(problems.tooLarge);
      pieces.push(next.value);
    }
  } catch (failure) {
    await reader.cancel().catch(() => {});
    throw failure;
  } finally {
    reader.releaseLock();
  }
  const file = new Uint8Array(size);
  let at = 0;
  for (const piece of pieces) {
    file.set(piece, at);
    at += piece.length;
  }
  return file.buffer;
}

/** Parses an inspected file. Its `data:` URLs and linked files become `blob:` URLs, which the pages' content policy allows. */
async function parseModel(file: ArrayBuffer, linked?: ReadonlyMap<string, Blob>): Promise<AnimatedScene> {
  const addresses = new Map<string, string>();
  const manager = new LoadingManager().setURLModifier((url) => {
    if (url.startsWith('blob:')) return url;
    const linkedFile = linked?.get(url);
    if (!linkedFile && !url.startsWith('data:'))
      throw new Error('A model from outside may not load other files');
    const known = addresses.get(url) ?? URL.createObjectURL(linkedFile ?? embeddedFile(url));
    addresses.set(url, known);
    return known;
  });
  try {
    const model: Partial<AnimatedScene> = await new ModelLoader(manager).parseAsync(file, '');
    // A file that is only a library of meshes is valid.
    if (!model.scene) throw new TypeError('The model file has no scene');
    return model as AnimatedScene;
  } finally {
    for (const address of addresses.values()) URL.revokeObjectURL(address);
  }
}

function embeddedFile(url: string): Blob {
  const comma = url.indexOf(',');
  if (comma < 0) throw new Error('Invalid embedded model resource');
  const header = url.slice('data:'.length, comma);
  const text = url.slice(comma + 1);
  const bytes = header.endsWith(';base64')
    ? decodeBase64(text)
    : new TextEncoder().encode(decodeURIComponent(text));
  const [type = ''] = header.split(';');
  return new Blob([new Uint8Array(bytes)], { type: type || 'application/octet-stream' });
}
