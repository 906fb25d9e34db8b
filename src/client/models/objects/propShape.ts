// Meshes of loose props, centred on and contained in their physics bodies. Each is instanced hundreds of times.
import { BRIGHT, STEEL, shadeHex } from '#client/models/meshBuilder/colors.ts';
import { block, type Solid } from '#client/models/meshBuilder/solids.ts';
import type { PropDefinition, StockPropId } from '#content/stock/props.ts';
import { ConeGeometry, IcosahedronGeometry } from '#scene/three.ts';
import { ItemMeshBuilder } from '../meshBuilder/itemMeshBuilder.ts';
import { crateShape } from './objectShape.ts';

type Shape = (def: PropDefinition) => ItemMeshBuilder;

const sizeOf = ({ size = [1, 1, 1] }: PropDefinition) => {
  const [width, height, depth] = size;
  return [width * 1000, height * 1000, depth * 1000] as const;
};
/**
 * The second value is half the height, because the profiles run from −half to half around the
 * body's centre: a height of 1 gives 500.
 */
const roundOf = ({ radius = 0.5, height = 1 }: PropDefinition) => [radius * 1000, height * 500] as const;

/**
 * Without a bevel the edge and corner faces collapse and are skipped, leaving 12 triangles instead
 * of 44.
 */
const bare = (width: number, height: number, depth: number): Solid => block(width, height, depth, 0);

/**
 * A cut of 0 keeps the 16 blocks of a crate at 192 triangles.
 */
const crate: Shape = (def) => crateShape(sizeOf(def), def.color, 0);

const pallet: Shape = (def) => {
  const [width, height, depth] = sizeOf(def);
  const plank = height * 0.17;
  const piece = new ItemMeshBuilder();
  for (const slot of [-2, -1, 0, 1, 2]) {
    // −1 % 2 is −1, which is truthy, so slots −1 and 1 are the darker ones.
    const tone = slot % 2 ? shadeHex(def.color, 0.9) : def.color;
    // The outermost plank is centred at 0.415 of the depth and reaches 0.085 further, ending
    // exactly at the edge, 0.5.
    piece.add(bare(width, plank, depth * 0.17), tone, 0, (height - plank) / 2, slot * depth * 0.2075);
  }
  for (const slot of [-1, 0, 1]) {
    const x = (slot * (width - 110)) / 2;
    piece.add(bare(110, height - plank * 2, depth), shadeHex(def.color, 0.75), x);
    piece.add(bare(110, plank, depth), shadeHex(def.color, 0.85), x, (plank - height) / 2);
  }
  return piece;
};

const bin: Shape = (def) => {
  const [width, height, depth] = sizeOf(def);
  const lid = height * 0.09;
  const dark = shadeHex(def.color, 0.6);
  const [back, front, top] = [depth / 2, -depth / 2, height / 2 - lid];
  // The axle is 70 from the back. With 8 sides, the flats of a wheel of radius 75 lie about 69
  // from the axle, so it stays within the depth.
  return new ItemMeshBuilder()
    .plate(def.color, width * 0.9, 20, [
      front + 70,
      -height / 2,
      back - 60,
      -height / 2,
      back - 20,
      top,
      front + 20,
      top,
    ])
    .plate(dark, width, 14, [
      front,
      top,
      back,
      top,
      back,
      top + lid * 0.7,
      front + 30,
      height / 2,
      front,
      top + lid * 0.4,
    ])
    .add(bare(width * 0.5, 22, 22), BRIGHT, 0, top - 60, front + 14)
    .across(
      0x26282c,
      back - 70,
      -height / 2 + 75,
      [-width / 2, 0, -width / 2, 75, width / 2, 75, width / 2, 0],
      8,
    );
};

const barrel: Shape = (def) => {
  const [radius, half] = roundOf(def);
  const slim = radius * 0.95;
  // A ridge 60 tall. The profile must keep rising, so half has to exceed 105; below that the ribs
  // would run into the 40 mm rims.
  const rib = (at: number) => [at - 30, slim, at, radius, at + 30, slim];
  // The top surface is sunk by 20, so the steel cap, 12 high, stays below the rim.
  return new ItemMeshBuilder()
    .upright(
      def.color,
      [
        ...[-half, 0, -half, radius, -half + 40, slim, ...rib(-half / 3), ...rib(half / 3)],
        ...[half - 40, slim, half, radius, half - 20, radius * 0.9, half - 20, 0],
      ],
      10,
    )
    .upright(STEEL, [half - 20, 42, half - 8, 42, half - 8, 0], 6, radius * 0.5);
};

const tire: Shape = (def) => {
  const [radius, half] = roundOf(def);
  const [shoulder, bead] = [radius * 0.9, radius * 0.56];
  // The outer profile is open at the bead. The second one runs downward, which turns its faces
  // towards the axis and closes the ring.
  return new ItemMeshBuilder()
    .upright(
      def.color,
      [
        -half * 0.7,
        bead,
        -half,
        shoulder,
        -half * 0.55,
        radius,
        half * 0.55,
        radius,
        half,
        shoulder,
        half * 0.7,
        bead,
      ],
      12,
    )
    .upright(0x17181a, [half * 0.7, bead, -half * 0.7, bead], 12);
};

const cone: Shape = (def) => {
  const [radius, half] = roundOf(def);
  const foot = -half + 34;
  // Height and radius at a fraction of the way up, narrowing from 0.74 of the radius to 18.
  // Neighbouring bands reuse the same point, so they meet without a gap or a kink.
  const at = (fraction: number) => [
    foot + (half - foot) * fraction,
    radius * 0.74 * (1 - fraction) + 18 * fraction,
  ];
  return new ItemMeshBuilder()
    .add(bare(radius * 1.7, 34, radius * 1.7), shadeHex(def.color, 0.7), 0, -half + 17)
    .upright(def.color, [...at(0), ...at(0.36)], 10)
    .upright(0xf1efe8, [...at(0.36), ...at(0.62)], 10)
    .upright(def.color, [...at(0.62), ...at(1), half, 0], 10);
};

const bag: Shape = (def) => {
  const radius = def.radius ?? 0.3;
  // In metres, since add does not scale faces. Flattened and lowered, the lump ends at about 0.76
  // of the radius, which leaves room for the knot above.
  const lump = new IcosahedronGeometry(radius, 1).scale(1, 0.86, 1).translate(0, -radius * 0.1, 0);
  const corners = lump.getAttribute('position');
  for (let i = 0; i < corners.count; i++) {
    const [x, y, z] = [corners.getX(i), corners.getY(i), corners.getZ(i)];
    // Displace by position, so that coincident vertices move together and the mesh stays closed.
    const crease = 1 + 0.07 * Math.sin(x * 31 + z * 17) * Math.cos(y * 23 - z * 29);
    // Creases only pull inward, so the bag never grows beyond its radius.
    corners.setXYZ(i, Math.min(1, crease) * x, y, Math.min(1, crease) * z);
  }
  const top = radius * 1000;
  // mapChannels does not clamp, so with a factor of 1.5 each channel of the colour has to be at
  // most 170 to stay within 255.
  return new ItemMeshBuilder()
    .add({ faces: lump }, def.color)
    .upright(shadeHex(def.color, 1.5), [top * 0.7, 44, top * 0.8, 22, top, 58, top, 0], 6);
};

const STOCK_SHAPES: Readonly<Record<StockPropId, Shape>> = {
  crate,
  pallet,
  bin,
  barrel,
  tire,
  cone,
  trashBag: bag,
};
const STOCK: ReadonlyMap<string, Shape> = new Map(Object.entries(STOCK_SHAPES));

/** Props from packages get plain bevelled shapes. */
const PLAIN: ReadonlyMap<string, Shape> = new Map<string, Shape>([
  [
    'ball',
    ({ radius = 0.5, color }) =>
      new ItemMeshBuilder().add({ faces: new IcosahedronGeometry(radius, 1) }, color),
  ],
  [
    'cylinder',
    (def) => {
      const [radius, half] = roundOf(def);
      const cut = Math.min(radius, half) * 0.08;
      const profile = [
        -half,
        0,
        -half,
        radius - cut,
        cut - half,
        radius,
        half - cut,
        radius,
        half,
        radius - cut,
        half,
        0,
      ];
      return new ItemMeshBuilder().upright(def.color, profile, 12);
    },
  ],
  [
    'cone',
    ({ radius = 0.5, height = 1, color }) =>
      new ItemMeshBuilder().add({ faces: new ConeGeometry(radius, height, 10) }, color),
  ],
]);

export function propShape(type: string, def: PropDefinition): ItemMeshBuilder {
  // A stock type wins over def.shape. 'box' has no entry in PLAIN, so it falls through to the
  // block below, as does any unknown shape.
  const shape = STOCK.get(type) ?? PLAIN.get(def.shape ?? 'box');
  if (shape) return shape(def);
  const [width, height, depth] = sizeOf(def);
  return new ItemMeshBuilder().add(
    block(width, height, depth, Math.min(width, height, depth) * 0.04),
    def.color,
  );
}
