// The one way in for models that the program did not make: they come whole, in limited size, and may not send the
// loader anywhere else.
import { type GltfJson, inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { type Group, LoadingManager, ModelLoader } from '../three.ts';
import { decodeBase64 } from './assetFiles.ts';

const LARGEST = 40 * 1024 * 1024;

/** What to say when a file can't be had. */
export interface ModelProblems {
  readonly unavailable: string;
  readonly noStream: string;
  readonly tooLarge: string;
}

export interface OutsideModel {
  readonly scene: Group;
  /** What the file describes, for whoever compares names with it: the scene has them changed. */
  readonly description: GltfJson;
}

/** Loads a model that a package, the Studio or a player brings. `inspect` may refuse what the file describes. */
export async function loadOutsideModel(
  url: string,
  problems: ModelProblems,
  inspect?: (description: GltfJson) => void,
): Promise<OutsideModel> {
  const file = await readModelFile(url, problems);
  const description = inspectSelfContainedGlb(file);
  inspect?.(description);
  return { scene: await parseModel(file), description };
}

/** Reads a file and gives up as soon as it is too large, whatever its sender says of its size. */
export async function readModelFile(url: string, problems: ModelProblems): Promise<ArrayBuffer> {
  const response = await fetch(url);
  if (!response.ok) throw new Error(problems.unavailable);
  if (!response.body) throw new Error(problems.noStream);
  const reader = response.body.getReader();
  const pieces: Uint8Array[] = [];
  let size = 0;
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) {
      size += next.value.length;
      if (size > LARGEST) throw new Error(problems.tooLarge);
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

/** Parses a file that was inspected. What is written into it as text is read without asking anybody for it. */
async function parseModel(file: ArrayBuffer): Promise<Group> {
  const addresses = new Map<string, string>();
  const manager = new LoadingManager().setURLModifier((url) => {
    if (url.startsWith('blob:')) return url;
    if (!url.startsWith('data:')) throw new Error('A model from outside may not load other files');
    const known = addresses.get(url) ?? URL.createObjectURL(embeddedFile(url));
    addresses.set(url, known);
    return known;
  });
  try {
    return (await new ModelLoader(manager).parseAsync(file, '')).scene;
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
