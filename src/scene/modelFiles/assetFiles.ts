/** Reads a file of the program by its address from the content root, such as "assets/models/roads/cone.glb". */
export type ReadAsset = (address: string) => Promise<Uint8Array>;

async function fetchAsset(address: string): Promise<Uint8Array> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`${response.status} ${response.statusText}`.trim());
  return new Uint8Array(await response.arrayBuffer());
}

let source: ReadAsset = fetchAsset;

export const readAsset: ReadAsset = (address) => source(address);

/** Lets a host without a page say where the program's files lie. Answers what puts the old source back. */
export function readAssetsWith(read: ReadAsset): () => void {
  const previous = source;
  source = read;
  return () => {
    source = previous;
  };
}

/** The bytes behind a base64 text, as model packs and `data:` addresses carry them. */
export function bytesOfBase64(text: string): Uint8Array {
  const characters = atob(text);
  const bytes = new Uint8Array(characters.length);
  for (let at = 0; at < bytes.length; at++) bytes[at] = characters.charCodeAt(at);
  return bytes;
}
