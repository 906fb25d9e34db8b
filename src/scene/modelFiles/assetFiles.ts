/** Reads an asset by its URL relative to the content root, such as "assets/models/roads/cone.glb". */
type ReadAsset = (url: string) => Promise<Uint8Array>;

async function fetchAsset(url: string): Promise<Uint8Array> {
  // File names may contain # and %, as in "house #1.zbm"; escapes such as "%20" stay. Some scripts pass a `URL`.
  const response = await fetch(String(url).replace(/#|%(?![\da-f]{2})/gi, encodeURIComponent));
  if (response.status === 404) throw new Error(`There is no file "${url}"`);
  if (!response.ok) throw new Error(`${url} could not be read (${response.status})`);
  return new Uint8Array(await response.arrayBuffer());
}

let source: ReadAsset = fetchAsset;

export const readAsset: ReadAsset = (url) => source(url);

/** Overrides the asset reader, for headless hosts. Returns the callback that restores the previous one. */
export function readAssetsWith(read: ReadAsset): () => void {
  const previous = source;
  source = read;
  return () => {
    source = previous;
  };
}
