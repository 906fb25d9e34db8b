import { bytesOfBase64, readAsset } from './assetFiles.ts';

/**
 * How a host delivers model files. One that will not serve them names a pack instead: a JSON record of base64
 * texts.
 */
export const DEPLOY: {
  /** Static models, by model id. */
  modelPack?: string;
  /** Characters, by the address of their model. */
  characterPack?: string;
} = {};

/** Reads a pack. One that is missing or broken counts as empty: every model then comes from its own file. */
export async function readModelPack(
  address: string | undefined,
): Promise<(key: string) => Uint8Array | undefined> {
  if (address === undefined) return () => undefined;
  let pack: unknown;
  try {
    pack = JSON.parse(new TextDecoder().decode(await readAsset(address)));
  } catch {
    return () => undefined;
  }
  const models = new Map<string, unknown>(Object.entries(pack ?? {}));
  return (key) => {
    const text = models.get(key);
    return typeof text === 'string' ? bytesOfBase64(text) : undefined;
  };
}
