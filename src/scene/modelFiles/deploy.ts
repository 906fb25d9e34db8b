import { decodeBase64 } from '#core/base64.ts';
import { readAsset } from './assetFiles.ts';

/**
 * How a host delivers model files. A host that doesn't serve them individually names a pack instead: a JSON record of
 * base64 strings.
 */
export const DEPLOY: {
  /** Static models, by model id. */
  modelPack?: string;
  /** Characters, by model URL. */
  characterPack?: string;
} = {};

/** Reads a pack. A missing or broken one counts as empty, so every model is loaded from its own file. */
export async function readModelPack(
  url: string | undefined,
): Promise<(key: string) => Uint8Array | undefined> {
  if (url === undefined) return () => undefined;
  let pack: unknown;
  try {
    pack = JSON.parse(new TextDecoder().decode(await readAsset(url)));
  } catch {
    return () => undefined;
  }
  const models = new Map<string, unknown>(Object.entries(pack ?? {}));
  return (key) => {
    const text = models.get(key);
    return typeof text === 'string' ? decodeBase64(text) : undefined;
  };
}
