/**
 * What a folder's `maker.ts` exports by default: files below `assets/`, each with the function that makes its
 * bytes. A function gives the same bytes each time; files are made side by side, in no order.
 */
export type Maker = Readonly<Record<string, () => Uint8Array | Promise<Uint8Array>>>;
