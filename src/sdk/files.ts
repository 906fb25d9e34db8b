// The SDK module for packages that read their own files, in a window or on a server.
import { parseDocument } from '#content/documents/documentText.ts';
import type { ContentEnvelope } from '#content/documents/mapDocument.ts';
import { readAsset } from '#scene/modelFiles/assetFiles.ts';

/** Reads and validates a saved document by its path below the content folder, such as "maps/house/house.zbm". */
export const readDocument = async (path: string): Promise<ContentEnvelope> =>
  parseDocument(new TextDecoder().decode(await readAsset(path)));
