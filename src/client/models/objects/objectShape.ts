import { BLACK, GUNMETAL, STEEL, shadeHex } from '#client/models/meshBuilder/colors.ts';
import { block } from '#client/models/meshBuilder/solids.ts';
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { ItemMeshBuilder } from '../meshBuilder/itemMeshBuilder.ts';

/** In millimetres. */
type Size = readonly [width: number, height: number, depth: number];
type Shape = (size: Size, color: number) => ItemMeshBuilder;

/** A plank box with a frame. `cut` is the bevel as a fraction of a board; use 0 where many crates are rendered. */
export function crateShape([width, height, depth]: Size, color: number, cut = 0.15): ItemMeshBuilder {
  const board = Math.min(width, height, depth) * 0.13;
  const inner = board * 0.4;
  const frame = shadeHex(color, 0.85);
  const piece = new ItemMeshBuilder().add(block(width - inner, height - inner, depth - inner, 0), color);
  const bevel = board * cut;
  for (const y of [-1, 1]) {
    for (const z of [-1, 1]) {
      const [up, back] = [(y * (height - board)) / 2, (z * (depth - board)) / 2];
      piece.add(block(width, board, board, bevel), frame, 0, up, back);
    }
    for (const x of [-1, 1]) {
      const [right, up] = [(x * (width - board)) / 2, (y * (height - board)) / 2];
      piece.add(block(board, board, depth - board * 2, bevel), frame, right, up);
    }
  }
  for (const x of [-1, 1]) {
    for (const z of [-1, 1]) {
      const [right, back] = [(x * (width - board)) / 2, (z * (depth - board)) / 2];
      piece.add(block(board, height - board * 2, board, bevel), frame, right, 0, back);
    }
  }
  // The gaps between the planks.
  for (const fraction of [-0.2, 0, 0.2]) {
    piece.add(
      block(width - inner * 0.8, inner * 0.25, depth - inner * 0.8, 0),
      shadeHex(color, 0.4),
      0,
      height * fraction,
    );
  }
  return piece;
}

/** A plate with a push button on both sides: spawned things face away from the player who spawns them. */
const button: Shape = ([width, height, depth], color) =>
  new ItemMeshBuilder()
    .add(block(width, height, depth * 0.5), GUNMETAL)
    .add(block(width * 0.62, height * 0.62, depth * 0.7, depth * 0.1), BLACK)
    .add(block(width * 0.5, height * 0.5, depth, depth * 0.12), color);

/** The size of a lantern's glass and its offset below the centre, as fractions of the lantern's size. */
export const LANTERN_GLASS = [0.74, 0.62, 0.74] as const;
export const GLASS_OFFSET = 0.04;

/** A lantern, whose glass glows while it is on. */
const lantern: Shape = ([width, height, depth], color) => {
  const bar = Math.min(width, depth) * 0.09;
  const piece = new ItemMeshBuilder()
    .add(block(width, height * 0.14, depth), GUNMETAL, 0, -height * 0.43)
    .add(block(width, height * 0.1, depth), GUNMETAL, 0, height * 0.33)
    .add(block(width * 0.6, height * 0.12, depth * 0.6), GUNMETAL, 0, height * 0.44)
    .add(block(width * 0.72, height * 0.66, depth * 0.72, width * 0.06), color, 0, -height * GLASS_OFFSET);
  for (const x of [-1, 1]) {
    for (const z of [-1, 1]) {
      const [right, back] = [(x * (width - bar)) / 2, (z * (depth - bar)) / 2];
      piece.add(block(bar, height * 0.7, bar, 0), STEEL, right, -height * GLASS_OFFSET, back);
    }
  }
  return piece;
};

const plain: Shape = ([width, height, depth], color) =>
  new ItemMeshBuilder().add(
    block(width, height, depth, Math.min(20, width / 8, height / 8, depth / 8)),
    color,
  );

/** The default shape of an object without a model, chosen to show what its components do. */
export function objectShape({ size, color, components, physics }: ObjectDefinition): ItemMeshBuilder {
  const shape = components.light
    ? lantern
    : components.switch
      ? button
      : components.health && physics.mode === 'dynamic'
        ? crateShape
        : plain;
  const [width, height, depth] = size;
  return shape([width * 1000, height * 1000, depth * 1000], color);
}
