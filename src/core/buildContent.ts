/** The digest and count of the files in a build. The build regenerates this module. */
export const BUILD_CONTENT: { readonly sha256: string; readonly files: number } = Object.freeze({
  sha256: '0'.repeat(64),
  files: 0,
});
