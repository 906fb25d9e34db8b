const HEADER = 20;
const SPACE = 0x20;

/** The same binary glTF file with another description of its content. */
export function editGlb(glb: Uint8Array, edit: (description: Record<string, unknown>) => void): Uint8Array {
  const before = new DataView(glb.buffer, glb.byteOffset).getUint32(12, true);
  const description = JSON.parse(new TextDecoder().decode(glb.subarray(HEADER, HEADER + before)));
  edit(description);
  const text = new TextEncoder().encode(JSON.stringify(description));
  const length = Math.ceil(text.length / 4) * 4;
  const edited = new Uint8Array(glb.length - before + length);
  edited.set(glb.subarray(0, HEADER));
  edited.fill(SPACE, HEADER, HEADER + length);
  edited.set(text, HEADER);
  edited.set(glb.subarray(HEADER + before), HEADER + length);
  const header = new DataView(edited.buffer);
  header.setUint32(8, edited.length, true);
  header.setUint32(12, length, true);
  return edited;
}
