/** What a build ships: a digest over its files and their number. The build writes this module anew. */
export const BUILD_CONTENT: { readonly sha256: string; readonly files: number } = Object.freeze({
  sha256: '0'.repeat(64),
  files: 0,
});
