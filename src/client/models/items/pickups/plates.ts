/*
 * Stacks a thick slab, a smaller and darker one, and raised level bars in a single builder, which
 * is returned unbuilt.
 */
import { shadeHex } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { block, type Outline, plate } from '../../meshBuilder/solids.ts';

/** An armour plate lying flat, its upper corners cut off for the shoulders. */
export function armorPlate(color: number, level: number): ItemMeshBuilder {
  const slab = (inset: number): Outline => {
    const [wide, deep, cut] = [130 - inset, 160 - inset, 75];
    return [
      ...[-deep, -wide + cut, -deep + cut, -wide, deep, -wide],
      ...[deep, wide, -deep + cut, wide, -deep, wide - cut],
    ];
  };
  // plate extrudes along x; the quarter turn about z makes the thickness point up.
  const lay = (piece: ItemMeshBuilder, inset: number, thickness: number, paint: number, y: number) =>
    piece.add(plate(slab(inset), thickness, Math.min(7, thickness / 3)), paint, 0, y, 0, 0, 0, Math.PI / 2);
  // The base reaches y = 15 and the upper slab starts at 14, so no gap shows.
  const piece = lay(lay(new ItemMeshBuilder(), 0, 30, color, 0), 20, 12, shadeHex(color, 0.75), 20);
  // One bar per armour level.
  for (let bar = 0; bar < level; bar++) {
    // Centred on x = 0: level 3 gives −24, 0 and 24.
    piece.add(block(12, 3, 60, 0), 0xe8e4da, (bar - (level - 1) / 2) * 24, 26, 40);
  }
  return piece;
}
