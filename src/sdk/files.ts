// The SDK module for packages that read their own files, in a window or on a server.
import { parseDocument } from '#content/documents/documentText.ts';
import { withInstalledVersions } from '#content/documents/installedVersions.ts';
import type { ContentEnvelope } from '#content/documents/mapDocument.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { readAsset } from '#scene/modelFiles/assetFiles.ts';

/** Reads and validates a saved document by its path below the content folder, such as "maps/house/house.zbm". */
export async function readDocument(path: string): Promise<ContentEnvelope> {
  const text = new TextDecoder().decode(await readAsset(path));
  try {
    return withInstalledVersions(parseDocument(text));
  } catch (error) {
    throw new Error(`${path}: ${reasonOf(error)}`, { cause: error });
  }
}
