import { STEEL, shadeHex } from '#client/models/items/colors.ts';
import { block } from '#client/models/items/solids.ts';
import { Workpiece } from '#client/models/items/workpiece.ts';
import type { DoorDefinition } from '#simulation/doors/doorRecord.ts';

/** Millimetres: the boards around the panels, and the height of the handle over the floor. */
const BOARD = 110;
const HANDLE = 1020;
/** What is smaller is a flap or a lid, and has neither. */
const SMALLEST = [500, 1300] as const;

/** A leaf around its own middle, with panels on both sides and a handle away from the hinge. */
export function doorLeaf({ size, color, properties }: DoorDefinition): Workpiece {
  const [width = 0, height = 0, depth = 0] = size.map((metres) => metres * 1000);
  const leaf = new Workpiece();
  if (width < SMALLEST[0] || height < SMALLEST[1]) return leaf.add(block(width, height, depth), color);

  const bevel = Math.min(5, depth / 4);
  for (const x of [-1, 1]) leaf.add(block(BOARD, height, depth, bevel), color, (x * (width - BOARD)) / 2);
  const between = width - BOARD * 2;
  const rails = [-height / 2 + BOARD, HANDLE - height / 2 - 60, (height - BOARD) / 2];
  const high = [BOARD * 2, BOARD, BOARD];
  rails.forEach((y, i) => {
    leaf.add(block(between + 4, high[i] ?? BOARD, depth, bevel), color, 0, y);
  });
  // The panels lie deeper, with a raised middle.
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
  const way = hinge === 'right' ? -1 : 1;
  const x = way * (width / 2 - BOARD / 2);
  const y = HANDLE - height / 2;
  for (const side of [-1, 1]) {
    leaf
      .add(block(44, 150, 8, 2), STEEL, x, y - 20, side * (depth / 2 + 3))
      .add(block(20, 20, 46, 4), STEEL, x, y, side * (depth / 2 + 26))
      .add(block(120, 20, 16, 5), STEEL, x - way * 48, y, side * (depth / 2 + 46));
  }
  return leaf;
}
