/**
 * Rewrites the JSON inside a GLB: the chunk is decoded, changed in place by `edit`, encoded again
 * and put back in front of the chunks that follow it. Both stored lengths are then corrected.
 */
const HEADER_BYTES = 20;
const SPACE = 0x20;

/** Returns a copy of a GLB file with its JSON chunk edited. */
export function editGlb(glb: Uint8Array, edit: (description: Record<string, unknown>) => void): Uint8Array {
  const before = new DataView(glb.buffer, glb.byteOffset).getUint32(12, true);
  const description = JSON.parse(new TextDecoder().decode(glb.subarray(HEADER_BYTES, HEADER_BYTES + before)));
  edit(description);
  const text = new TextEncoder().encode(JSON.stringify(description));
  // Chunks must end on a multiple of four bytes: 101 bytes of text take 104, and the rest stays
  // filled with spaces, which JSON ignores.
  const length = Math.ceil(text.length / 4) * 4;
  const edited = new Uint8Array(glb.length - before + length);
  edited.set(glb.subarray(0, HEADER_BYTES));
  edited.fill(SPACE, HEADER_BYTES, HEADER_BYTES + length);
  edited.set(text, HEADER_BYTES);
  edited.set(glb.subarray(HEADER_BYTES + before), HEADER_BYTES + length);
  const header = new DataView(edited.buffer);
  header.setUint32(8, edited.length, true);
  header.setUint32(12, length, true);
  return edited;
}
