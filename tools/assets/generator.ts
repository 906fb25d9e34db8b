/**
 * The default export of a folder's `generator.ts`: paths under `assets/`, each with the function that generates its
 * bytes. The functions must be deterministic; they run in parallel, in any order.
 */
export type AssetGenerator = Readonly<Record<string, () => Uint8Array | Promise<Uint8Array>>>;
