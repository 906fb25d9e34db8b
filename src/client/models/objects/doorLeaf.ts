import { STEEL, shadeHex } from '#client/models/meshBuilder/colors.ts';
import { block } from '#client/models/meshBuilder/solids.ts';
import type { DoorDefinition } from '#simulation/doors/doorRecord.ts';
import { ItemMeshBuilder } from '../meshBuilder/itemMeshBuilder.ts';

/** In millimetres: the width of the frame boards, and the handle's height above the floor. */
const BOARD = 110;
const HANDLE = 1020;
/** Minimum width and height in millimetres; a smaller leaf is a plain flap without panels or handle. */
const MIN_PANELLED_SIZE = [500, 1300] as const;

/** A door leaf centred on the origin, with panels on both sides and a handle opposite the hinge. */
export function doorLeaf({
  size,
  color,
  properties,
}: Pick<DoorDefinition, 'size' | 'color' | 'properties'>): ItemMeshBuilder {
  const [width = 0, height = 0, depth = 0] = size.map((metres) => metres * 1000);
  const leaf = new ItemMeshBuilder();
  if (width < MIN_PANELLED_SIZE[0] || height < MIN_PANELLED_SIZE[1])
    return leaf.add(block(width, height, depth), color);

  const bevel = Math.min(5, depth / 4);
  for (const x of [-1, 1]) leaf.add(block(BOARD, height, depth, bevel), color, (x * (width - BOARD)) / 2);
  const between = width - BOARD * 2;
  const rails = [-height / 2 + BOARD, HANDLE - height / 2 - 60, (height - BOARD) / 2];
  const high = [BOARD * 2, BOARD, BOARD];
  rails.forEach((y, i) => {
    leaf.add(block(between + 4, high[i] ?? BOARD, depth, bevel), color, 0, y);
  });
  // Recessed panels with a raised centre.
  leaf.add(block(between, height - BOARD, depth * 0.45, 0), shadeHex(color, 0.8));
  const panels = [
    [-height / 2 + BOARD * 2, HANDLE - height / 2 - 60 - BOARD / 2],
    [HANDLE - height / 2 - 60 + BOARD / 2, height / 2 - BOARD],
  ] as const;
  for (const [low, top] of panels) {
    const tall = top - low - 90;
    if (tall > 60) leaf.add(block(between - 90, tall, depth * 0.75, bevel * 2), color, 0, (low + top) / 2);
  }

  const hinge = (properties as { hinge?: unknown } | undefined)?.hinge;
  const handleSide = hinge === 'right' ? -1 : 1;
  const x = handleSide * (width / 2 - BOARD / 2);
  const y = HANDLE - height / 2;
  for (const side of [-1, 1]) {
    leaf
      .add(block(44, 150, 8, 2), STEEL, x, y - 20, side * (depth / 2 + 3))
      .add(block(20, 20, 46, 4), STEEL, x, y, side * (depth / 2 + 26))
      .add(block(120, 20, 16, 5), STEEL, x - handleSide * 48, y, side * (depth / 2 + 46));
  }
  return leaf;
}
