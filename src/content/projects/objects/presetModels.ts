// The presets' models: boxes and frustums, written as ordinary GLB files.
import { GlbBuilder } from '#content/source/models/glbBuilder.ts';
import { assert } from '#core/checks.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { embedModel } from '../embeddedModel.ts';
import type { EmbeddedObjectModel } from './objectModel.ts';

type Vertex = readonly [position: Vector3Tuple, normal: Vector3Tuple];
/** The vertices are separate triangles, counter-clockwise; the colour is sRGB. */
type Part = readonly [vertices: readonly Vertex[], centre: Vector3Tuple, color: number];

/**
 * Has to be a multiple of 4. Only then do corners lie exactly on the x and z axes, so that a round
 * part reaches its full radius there and the model fills its box.
 */
const FRUSTUM_SEGMENTS = 16;
/** Two triangles, as corners of the square from (−1, −1) to (1, 1). */
const QUAD = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, -1],
  [1, 1],
  [-1, 1],
] as const;

/**
 * Builds six faces of two triangles, 36 vertices. Corners aren't shared, because each face needs
 * its own flat normal.
 */
function box(width: number, height: number, depth: number): Vertex[] {
  return [0, 1, 2].flatMap((axis) => {
    // Cycles the coordinates, so that the first lies on this axis.
    const onAxis = (a: number, b: number, c: number): Vector3Tuple =>
      axis === 0 ? [a, b, c] : axis === 1 ? [c, a, b] : [b, c, a];
    return [1, -1].flatMap((side) =>
      QUAD.map(([u, v]): Vertex => {
        // Multiplying `u` by `side` mirrors the far face. Without it, that face would run
        // clockwise seen from outside and be culled as a back face.
        const [x, y, z] = onAxis(side, side * u, v);
        return [[(x * width) / 2, (y * height) / 2, (z * depth) / 2], onAxis(side, 0, 0)];
      }),
    );
  });
}

/**
 * The top radius comes first. The height must not be 0, because the slope divides by it.
 */
function frustum(topRadius: number, bottomRadius: number, height: number): Vertex[] {
  // Tilts the side normals up or down. For the lampshade, (0.3 − 0.16) / 0.35 = 0.4, and dividing
  // by √1.16 ≈ 1.077 gives a unit normal with y ≈ 0.371. A cylinder has slope 0 and level normals.
  const slope = (bottomRadius - topRadius) / height;
  const length = Math.hypot(1, slope);
  // Step 0 points to +z and step 4, a quarter turn, to +x. The normal depends only on the angle,
  // so neighbouring segments agree at their shared edge and the side looks round.
  const rim = (step: number, end: number): Vertex => {
    const angle = (2 * Math.PI * step) / FRUSTUM_SEGMENTS;
    const [x, z, radius] = [Math.sin(angle), Math.cos(angle), end > 0 ? topRadius : bottomRadius];
    return [
      [x * radius, (end * height) / 2, z * radius],
      [x / length, slope / length, z / length],
    ];
  };
  return Array.from({ length: FRUSTUM_SEGMENTS }, (_, segment) => {
    // Turns a corner of the square into a step: −1 is this segment's start and +1 its end.
    const at = (side: number, end: number): Vertex => rim(segment + (side + 1) / 2, end);
    // Swapping the two rim points by `end` keeps the triangle counter-clockwise from outside at
    // both ends. Only the rim's positions are used, since a cap is flat and its normal points
    // straight up or down.
    const cap = (end: number): Vertex[] =>
      [[0, (end * height) / 2, 0] as const, at(-end, end)[0], at(end, end)[0]].map((point) => [
        point,
        [0, end, 0],
      ]);
    // Gives 6 + 3 + 3 = 12 vertices for each segment, 192 for a whole frustum.
    return [...QUAD.map(([side, end]) => at(side, end)), ...cap(1), ...cap(-1)];
  }).flat();
}

/** Each is centred on its object's box, and fills it. */
const SHAPES = {
  // The slats end at z = ±0.415 and the posts at ±0.425, so their faces don't share a plane and
  // flicker where they cross.
  crate: (): Part[] => [
    [box(0.84, 0.84, 0.78), [0, 0, 0], 0x785337],
    ...[-0.3, 0, 0.3].flatMap((y) =>
      [-0.4, 0.4].map((z): Part => [box(0.85, 0.1, 0.03), [0, y, z], 0xc18d54]),
    ),
    ...[-0.35, 0.35].flatMap((x) =>
      [-0.41, 0.41].map((z): Part => [box(0.1, 0.85, 0.03), [x, 0, z], 0xa87342]),
    ),
  ],
  // The bands set the width, 2 × 0.275 = 0.55. The body's underside at −0.5 and the handle's top
  // at 0.5 set the height of 1.
  canister: (): Part[] => [
    [frustum(0.26, 0.26, 0.72), [0, -0.14, 0], 0xb94c32],
    [frustum(0.16, 0.26, 0.14), [0, 0.29, 0], 0xb94c32],
    [frustum(0.045, 0.045, 0.12), [0, 0.41, 0], 0x484b51],
    [box(0.2, 0.04, 0.035), [0, 0.48, 0], 0xe8b944],
    ...[-0.38, 0.14].map((y): Part => [frustum(0.275, 0.275, 0.04), [0, y, 0], 0x373d42]),
  ],
  // The board sets the width and the foot the depth. The height runs from −0.95 under the foot to
  // 0.95 at the board's edge. The dark stripe is 0.01 deeper than the board, so it shows on both
  // sides.
  pole: (): Part[] => [
    [frustum(0.055, 0.055, 1.8), [0, -0.03, 0], 0x737f89],
    [box(0.4, 0.08, 0.4), [0, -0.91, 0], 0x66696e],
    [box(0.75, 0.45, 0.065), [0, 0.725, 0], 0xe7bb45],
    [box(0.5, 0.07, 0.075), [0, 0.725, 0], 0x282a2c],
  ],
  // The two straps reach lowest, to −0.14, and the small block on top reaches 0.14, which gives
  // the height of 0.28.
  charge: (): Part[] => [
    [box(0.44, 0.22, 0.32), [0, -0.02, 0], 0x4e6044],
    ...[-0.13, 0.13].map((x): Part => [box(0.045, 0.24, 0.34), [x, -0.02, 0], 0x24292c]),
    [box(0.15, 0.05, 0.12), [0, 0.115, 0], 0xd04a35],
  ],
  lamp: (): Part[] => [
    [frustum(0.18, 0.22, 0.08), [0, -0.685, 0], 0x444c53],
    [frustum(0.025, 0.025, 1.1), [0, -0.115, 0], 0x697783],
    [frustum(0.16, 0.3, 0.35), [0, 0.55, 0], 0xe7d5a6],
  ],
  button: (): Part[] => [
    [box(0.28, 0.1, 0.25), [0, -0.035, 0], 0x444c53],
    [frustum(0.07, 0.07, 0.07), [0, 0.05, 0], 0xcc4439],
  ],
  /** Alike on both sides: the workshop shows the one towards +z, and the game the other. */
  switch: (): Part[] => [
    [box(0.14, 0.22, 0.04), [0, 0, 0], 0xe8e4da],
    [box(0.07, 0.12, 0.06), [0, 0, 0], 0x697783],
  ],
};

export type PresetShape = keyof typeof SHAPES;

/**
 * glTF expects linear color factors, while the table holds sRGB. The middle value 0x80, about
 * 0.502, becomes about 0.216; 0 and 1 stay as they are.
 */
const toLinear = (channel: number): number =>
  channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;

/**
 * The shifts take red, green and blue in turn: 0xc18d54 splits into 0xc1, 0x8d and 0x54. The last
 * factor is full opacity.
 */
const material = (color: number) => ({
  pbrMetallicRoughness: {
    baseColorFactor: [...[16, 8, 0].map((shift) => toLinear(((color >> shift) & 0xff) / 0xff)), 1],
    metallicFactor: 0.05,
    roughnessFactor: 0.8,
  },
});

export function objectPresetModel(kind: string): EmbeddedObjectModel {
  // Tests own keys only, so a name that objects inherit, such as `toString`, is refused before it
  // is called as a shape.
  assert(Object.hasOwn(SHAPES, kind), 'Unknown built-in workshop model');
  const parts = SHAPES[kind as PresetShape]();
  const builder = new GlbBuilder();
  // Each part becomes one mesh, one node and one material with the same index, so the lists below
  // must keep the order of `parts`.
  const meshes = parts.map(([vertices, [dx, dy, dz]], index) => {
    // Adds the centre to the positions themselves. The nodes need no transform, and the stored
    // bounds are already those of the object's box.
    const positions = new Float32Array(vertices.flatMap(([[x, y, z]]) => [x + dx, y + dy, z + dz]));
    // glTF requires the minimum and maximum for positions, but not for normals.
    const attributes = {
      POSITION: builder.accessor(positions, 'VEC3', { withBounds: true }),
      NORMAL: builder.accessor(new Float32Array(vertices.flatMap(([, normal]) => normal)), 'VEC3'),
    };
    return { primitives: [{ attributes, material: index }] };
  });
  const file = builder.pack({
    asset: { version: '2.0', generator: 'Zembrick original workshop primitives' },
    scene: 0,
    scenes: [{ nodes: [...parts.keys()] }],
    nodes: parts.map((_, mesh) => ({ mesh })),
    meshes,
    materials: parts.map(([, , color]) => material(color)),
    ...builder.layout(),
  });
  // No scaling, turning or shifting is needed, because the shapes are drawn at the object's size
  // around its centre.
  return {
    ...embedModel(`${kind}.glb`, new Uint8Array(file)),
    scale: 1,
    rotation: [0, 0, 0],
    offset: [0, 0, 0],
  };
}
