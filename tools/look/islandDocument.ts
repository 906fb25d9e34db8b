// An example map, authored as in the Studio: an empty map and a sequence of editor commands.
import type { EditorCommand } from '#content/documents/editorCommand.ts';
import { EditorDocument } from '#content/documents/editorDocument.ts';
import type { MapDocument, MapObject, MapObjectType } from '#content/documents/mapDocument.ts';
import type { EmbeddedImage } from '#content/documents/meshGeometry.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { TERRAIN_SURFACES, type TerrainSurface } from '#content/documents/terrainGrid.ts';
import { clamp, lerp, smoothstep } from '#core/math.ts';
import type { PlainRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { terrainHeight } from '#simulation/map/document/documentTerrain.ts';
import { MeshBuilder } from './meshBuilder.ts';

export type Textures = Readonly<Record<'bricks' | 'tiles' | 'planks' | 'plaster' | 'leaves', EmbeddedImage>>;

interface Ground {
  readonly x: number;
  readonly z: number;
}

/**
 * These places are used twice: `land` shapes the ground around them and the builders below put
 * their objects there, so moving one moves both.
 */
const FORT = { x: -24, z: -14 };
const LAKE = { x: 27, z: -20, level: 4.1 };
const HOUSE = { x: 10, z: 16, yaw: -0.35 };
const PEAK = { x: 2, z: -44 };

/** Terrain height in metres: beaches, a hill for the fort, a lake in a hollow, a peak. */
function land(x: number, z: number): number {
  // Distance from the middle, bent so that the coast is no circle: the first sine makes three
  // bulges around the island, the second small waves along x. Together they shift the shore by at
  // most 5.5.
  const shore = Math.hypot(x * 0.92, z) + 4 * Math.sin(Math.atan2(z, x) * 3 + 1) + 1.5 * Math.sin(x * 0.2);
  const off = (place: Ground): number => Math.hypot(x - place.x, z - place.z);
  // The edges are given from far to near, so the result falls with distance: 1.9 up to a shore
  // value of 48, -8 from 74 on, and -3.05 halfway at 61, before the ripple of at most 0.35.
  let height = lerp(-8, 1.9, smoothstep(74, 48, shore)) + 0.35 * Math.sin(x * 0.17) * Math.sin(z * 0.13 + 1);
  height += 5.5 * smoothstep(27, 12, off(FORT)) + 13 * smoothstep(19, 2, off(PEAK));
  // A wide mound is raised first and a narrower bowl dug into it. From the inland 1.9 the rim
  // reaches 1.9 + 3 = 4.9 and the bed 4.9 - 4.6 = 0.3, so the water at 4.1 stays inside.
  height += 3 * smoothstep(27, 17, off(LAKE)) - 4.6 * smoothstep(13, 4, off(LAKE));
  // Must come last: it overrides everything above with a flat 2.2 within 7 of the cottage, and
  // fades out by 11.
  return lerp(height, 2.2, smoothstep(11, 7, off(HOUSE)));
}

function surface(x: number, z: number): TerrainSurface {
  const height = land(x, z);
  // Rise per metre, from the heights one metre to either side in x and z. The limit of 0.62 below
  // is a slope of about 32 degrees.
  const steepness = Math.hypot(land(x + 1, z) - land(x - 1, z), land(x, z + 1) - land(x, z - 1)) / 2;
  // The first match wins: a steep summit is still snow, a steep beach is rock and not sand, and
  // the path shows only where none of these apply.
  if (height > 11) return 'snow';
  if (steepness > 0.62 || height > 9) return 'rock';
  if (height < 1.1 || Math.hypot(x - LAKE.x, z - LAKE.z) < 11) return 'sand';
  // The last point has no successor and is paired with itself, a leg without length that `isOnLeg`
  // can take.
  return PATH.some((from, leg) => isOnLeg(x, z, from, PATH[leg + 1] ?? from)) ? 'dirt' : 'grass';
}

/** From the jetty past the cottage up to the fort. */
const PATH: readonly Ground[] = [
  { x: 2, z: 52 },
  { x: 3, z: 24 },
  { x: -3, z: 8 },
  { x: -16, z: 2 },
  { x: -23, z: -7 },
];

function isOnLeg(x: number, z: number, from: Ground, to: Ground): boolean {
  const dx = to.x - from.x;
  const dz = to.z - from.z;
  // How far along the leg the nearest point lies, held to 0..1 so that the ends are round. For (4,
  // 38) on the leg from (2, 52) to (3, 24) it is 394 / 785 = 0.50, and the point is 1.5 away, so
  // on the path. `|| 1` avoids 0 / 0 on a leg without length.
  const along = clamp(((x - from.x) * dx + (z - from.z) * dz) / (dx * dx + dz * dz || 1), 0, 1);
  return Math.hypot(x - from.x - along * dx, z - from.z - along * dz) < 1.7;
}

/**
 * Builds the map in an order that matters: the grid is enlarged, then shaped, then painted, and
 * only then are objects placed, because their heights are read from the finished terrain.
 */
export function islandDocument(textures: Textures): MapDocument {
  const empty = newMap({ id: 'lookout-island', label: 'Lookout Island', size: 32 });
  empty.compatibility = { apis: { world: 1, texturedMeshes: 1, meshDoors: 1 } };
  // The materials below refer to these images by key, so both sets of names must agree.
  empty.data.images = { ...textures };
  empty.data.materials = {
    bricks: { color: 0xffffff, texture: 'bricks' },
    tiles: { color: 0xffffff, texture: 'tiles', roughness: 0.7 },
    planks: { color: 0xffffff, texture: 'planks' },
    plaster: { color: 0xffffff, texture: 'plaster' },
    leaves: { color: 0xffffff, texture: 'leaves', alphaTest: 0.5 },
    bark: { color: 0x6d4c32 },
    glass: { color: 0x9fc4cf, opacity: 0.4, roughness: 0.1 },
  };
  const editor = new EditorDocument(empty, { authorize: () => true });
  const run = (command: EditorCommand): MapDocument => editor.execute(command);
  // Adds 32 on every side. The height of -8 equals the sea floor that `land` gives far from the
  // shore.
  const { terrain } = run({
    action: 'terrain.expand',
    west: 32,
    east: 32,
    north: 32,
    south: 32,
    height: -8,
  }).data;

  // Samples are stored row by row along x. With a width of 5, index 13 is column 3 of row (13 - 3)
  // / 5 = 2.
  const samples = terrain.heights.map((_, index) => {
    const column = index % terrain.width;
    const x = terrain.origin[0] + column * terrain.cell;
    const z = terrain.origin[2] + ((index - column) / terrain.width) * terrain.cell;
    // The height belongs to the sample itself, while the surface covers the cell that starts there
    // and is therefore judged at the middle of that cell.
    return { index, height: land(x, z), surface: surface(x + terrain.cell / 2, z + terrain.cell / 2) };
  });
  run({ action: 'terrain', samples: samples.map(({ index, height }) => ({ index, height })) });
  run({ action: 'terrain.style', surface: 'grass', textureScale: 4 });
  // One paint command for each kind of surface; kinds that occur nowhere are dropped, so that no
  // command has an empty list.
  const paint = TERRAIN_SURFACES.map((kind) => {
    const indices = samples.flatMap((sample) => (sample.surface === kind ? [sample.index] : []));
    return { action: 'terrain.paint' as const, surface: kind, indices };
  }).filter(({ indices }) => indices.length > 0);
  const { data } = run({ action: 'batch', commands: paint });
  // The square reaches 13 from the lake's centre in x and z. Its edges lie inside the raised rim,
  // so only the hollow shows water.
  run({ action: 'water', regions: [{ x: LAKE.x, z: LAKE.z, width: 26, depth: 26, level: LAKE.level }] });

  // Reads the height from the stored grid and not from `land`, so objects stand on the terrain as
  // it is, between samples too.
  const ground = (x: number, z: number): number => terrainHeight(data.terrain, x, z);
  const objects = [
    ...fort(ground(FORT.x, FORT.z)),
    ...jetty(),
    ...house(ground(HOUSE.x, HOUSE.z)),
    ...trees(ground),
  ];
  for (const [x, z] of [
    [3, 30],
    [-6, 24],
    [-12, 6],
  ] as const) {
    objects.push(simple('spawn', [x, ground(x, z), z], [1, 2, 1]));
  }
  const places: PlainRecord[] = [{ name: 'courtyard' }, { name: 'beach' }];
  objects.push(
    simple('zone', [FORT.x, ground(FORT.x, FORT.z) + 1.5, FORT.z], [11, 3, 11], { properties: places[0] }),
    simple('zone', [-6, 2, 42], [20, 4, 10], { properties: places[1], yaw: 0.2 }),
    simple('point', [PEAK.x, ground(PEAK.x, PEAK.z), PEAK.z], [1, 1, 1], { properties: { name: 'summit' } }),
  );
  // All objects go in as one batch, whose result is the finished map.
  return run({ action: 'batch', commands: objects.map((object) => ({ action: 'spawn', object })) });
}

/**
 * Shared by all the builders, so ids differ even between types. It is not reset: a second map made
 * in the same run gets other ids.
 */
let made = 0;
/**
 * `more` is spread last and can replace any default, such as yaw and colour.
 */
const simple = (
  type: MapObjectType,
  position: Vector3Tuple,
  size: Vector3Tuple,
  more: Partial<MapObject> = {},
): MapObject => ({ id: `${type}-${++made}`, type, position, size, yaw: 0, color: 0xd8ccb4, ...more });

/** Walls, battlements, a stair and a gate, all of plain blocks. */
function fort(y: number): MapObject[] {
  const { x, z } = FORT;
  const stone = 0xcdbf9f;
  const dark = 0xa89878;
  const parts: MapObject[] = [];
  // Takes the centre of a block relative to the middle of the fort at ground height.
  const block = (px: number, py: number, pz: number, size: Vector3Tuple, color = stone): void => {
    parts.push(simple('block', [x + px, y + py, z + pz], size, { color }));
  };
  // The walls run from -1 to 3: the metre below ground closes gaps where the hill is uneven.
  block(0, 1, -6.5, [14, 4, 1]);
  block(-6.5, 1, 0, [1, 4, 12]);
  block(6.5, 1, 0, [1, 4, 12]);
  // Each half spans 1.2 to 7 from the middle, which leaves a gate 2.4 wide. The lintel fills 2.5
  // to 3, right above the door of 2.5.
  for (const side of [-1, 1]) block(side * 4.1, 1, 6.5, [5.8, 4, 1]);
  block(0, 2.75, 6.5, [2.4, 0.5, 1]);
  for (const [px, pz] of [
    [-7, -7],
    [7, -7],
    [-7, 7],
    [7, 7],
  ] as const) {
    // A tower ends at 5, its cap at 5.4, and the four corner blocks stand on that up to 6.2.
    block(px, 2, pz, [3, 6, 3], dark);
    block(px, 5.2, pz, [3.6, 0.4, 3.6]);
    for (const [mx, mz] of [
      [-1.4, -1.4],
      [1.4, -1.4],
      [-1.4, 1.4],
      [1.4, 1.4],
    ] as const) {
      block(px + mx, 5.8, pz + mz, [0.8, 0.8, 0.8]);
    }
  }
  // Blocks of 0.9 every 1.8 leave gaps as wide as themselves, and they stand on the wall's top at
  // 3. The gate side gets none.
  for (let at = -4.5; at <= 4.5; at += 1.8) {
    block(at, 3.35, -6.8, [0.9, 0.7, 0.4]);
    block(-6.8, 3.35, at, [0.4, 0.7, 0.9]);
    block(6.8, 3.35, at, [0.4, 0.7, 0.9]);
  }
  for (let step = 0; step < 10; step++) {
    // Every step is a solid block from the ground up: the first is 0.3 high, the tenth 3, level
    // with the top of the wall.
    block(-5.2, (step + 1) * 0.15, 4 - step * 0.6, [1.6, (step + 1) * 0.3, 0.6], dark);
  }
  const properties = { hinge: 'left', openAngle: 1.6 };
  parts.push(simple('door', [x, y + 1.25, z + 6.5], [2.4, 2.5, 0.16], { color: 0x7a5230, properties }));
  return parts;
}

function jetty(): MapObject[] {
  // Planks 1.42 long at intervals of 1.5 leave gaps of 0.08. Heights here are absolute, since the
  // jetty stands over water and does not follow the ground.
  const planks = Array.from({ length: 12 }, (_, n) =>
    simple('block', [2, 1.05, 50.5 + n * 1.5], [2.6, 0.14, 1.42], { color: n % 2 ? 0xa67c52 : 0x9b7249 }),
  );
  // Two posts share each row, one per side, and the rows are 5.2 apart. They run from -4.6 up to
  // 1.6, a little above the deck.
  const posts = Array.from({ length: 8 }, (_, n) =>
    simple('block', [2 + (n % 2 ? 1.35 : -1.35), -1.5, 51 + Math.floor(n / 2) * 5.2], [0.28, 6.2, 0.28], {
      color: 0x6d4c32,
    }),
  );
  return [...planks, ...posts];
}

/** A cottage of textured triangles with a door of its own, and installed models in its garden. */
function house(y: number): MapObject[] {
  // Coordinates are relative to the cottage's middle, with y = 0 at the ground. The base goes down
  // to -0.6 and the floor lies at 0.12, where the walls begin.
  const sketch = new MeshBuilder()
    .box('bricks', [-4.7, -0.6, -3.2], [4.7, 0.12, 3.2])
    .box('plaster', [-4.5, 0.12, -3], [4.5, 2.9, -2.75])
    .box('plaster', [-4.5, 0.12, -2.75], [-4.25, 2.9, 2.75])
    .box('plaster', [4.25, 0.12, -2.75], [4.5, 2.9, 2.75]);
  // The front: a door and two windows between its piers.
  for (const [x0, x1] of [
    [-4.5, -3.4],
    [-2, -0.65],
    [0.65, 2],
    [3.4, 4.5],
  ] as const) {
    sketch.box('plaster', [x0, 0.12, 2.75], [x1, 2.9, 3]);
  }
  // Closes the wall above the door. The leaf is 2.2 high and stands on 0.12, so it ends exactly
  // here at 2.32.
  sketch.box('plaster', [-0.65, 2.32, 2.75], [0.65, 2.9, 3]);
  // Fills the gaps between the piers, 1.4 wide around each x: wall below and above, sill,
  // crossbars, two shutters and the pane. The opening runs from 0.95 to 2.25.
  for (const x of [-2.7, 2.7]) {
    sketch
      .box('plaster', [x - 0.7, 0.12, 2.75], [x + 0.7, 0.95, 3])
      .box('plaster', [x - 0.7, 2.25, 2.75], [x + 0.7, 2.9, 3])
      .box('planks', [x - 0.85, 0.87, 2.7], [x + 0.85, 0.95, 3.15])
      .box('planks', [x - 0.04, 0.95, 2.85], [x + 0.04, 2.25, 2.93])
      .box('planks', [x - 0.7, 1.56, 2.85], [x + 0.7, 1.64, 2.93])
      .box('planks', [x - 1.2, 0.95, 3], [x - 0.74, 2.25, 3.06])
      .box('planks', [x + 0.74, 0.95, 3], [x + 1.2, 2.25, 3.06])
      .face(
        'glass',
        [x - 0.7, 0.95, 2.89],
        [x + 0.7, 0.95, 2.89],
        [x + 0.7, 2.25, 2.89],
        [x - 0.7, 2.25, 2.89],
      );
  }
  // One pass makes a gable and a roof slope. Multiplying z by `side` as well as x keeps the
  // gable's corners counter-clockwise from outside at both ends.
  for (const side of [-1, 1]) {
    const x = side * 4.5;
    const gable = [
      [x, 2.9, side * 3],
      [x, 2.9, side * -3],
      [x, 5.2, 0],
    ] as const;
    sketch.face('plaster', ...gable);
    // A slope of the roof, thick enough to have an edge.
    const eaves = side * 3.6;
    // `lift` separates the lower and upper sheets of the slope, 0.2 apart. The ridge at 5.26
    // clears the gable's tip at 5.2.
    const slope = (lift: number): Vector3Tuple[] => {
      const corners: Vector3Tuple[] = [
        [-5.1, 2.5 + lift, eaves],
        [5.1, 2.5 + lift, eaves],
        [5.1, 5.26 + lift, 0],
        [-5.1, 5.26 + lift, 0],
      ];
      // On the far side z is already negative, so x is mirrored too; that makes it a half turn,
      // which keeps the winding, where a mirror image would reverse it.
      return side > 0 ? corners : corners.map(([px, py, pz]) => [-px, py, pz]);
    };
    sketch.block('tiles', slope(0), slope(0.2));
  }
  sketch.box('bricks', [2.3, 3.4, -1.6], [3.1, 6.3, -0.8]).box('bricks', [2.2, 6.3, -1.7], [3.2, 6.5, -0.7]);

  // The leaf is modelled around its own bottom centre and becomes a separate object, so it can
  // move apart from the cottage.
  const leaf = new MeshBuilder()
    .box('planks', [-0.65, 0, -0.04], [0.65, 2.2, 0.04])
    .box('bricks', [-0.55, 0.3, 0.04], [0.55, 0.42, 0.07])
    .box('bricks', [-0.55, 1.78, 0.04], [0.55, 1.9, 0.07]);
  const { x, z, yaw } = HOUSE;
  // Turns an offset from the cottage by its yaw and adds its position. For the door, (0, 0.12,
  // 2.88) at -0.35 becomes about x = 9.01 and z = 18.71. Whatever is placed this way needs the
  // same yaw itself.
  const at = (px: number, py: number, pz: number): Vector3Tuple => [
    x + px * Math.cos(yaw) + pz * Math.sin(yaw),
    y + py,
    z - px * Math.sin(yaw) + pz * Math.cos(yaw),
  ];
  const fence = [-5.4, -3.8, 3.8, 5.4].map((px) =>
    simple('prop', at(px, 0.45, 6.5), [1.6, 1.1, 0.1], { asset: 'garden:fence', yaw }),
  );
  const planters = [-1.2, 1.2].map((px) =>
    simple('prop', at(px, 0.75, 3.9), [0.72, 1.5, 0.72], { asset: 'garden:planter', yaw }),
  );
  return [
    sketch.object('cottage', [x, y, z], yaw),
    leaf.object('cottage-door', at(0, 0.12, 2.88), yaw, { type: 'door', properties: { hinge: 'left' } }),
    ...fence,
    ...planters,
  ];
}

/** Non-solid crossed billboards around solid trunks. */
function trees(ground: (x: number, z: number) => number): MapObject[] {
  // Each entry is x, z and a scale for the tree's size.
  const places = [
    [-4, -6, 1],
    [16, 2, 1.2],
    [24, 12, 0.9],
    [-14, 22, 1.1],
    [-30, 12, 1],
    [38, -4, 1.1],
    [12, -22, 0.9],
    [-8, -26, 1.2],
  ] as const;
  return places.flatMap(([x, z, scale], n) => {
    const crown = new MeshBuilder();
    // Each card passes through the trunk to both sides, so four of them at 0, 45, 90 and 135
    // degrees cover the full circle.
    for (let card = 0; card < 4; card++) {
      const cos = 2.6 * scale * Math.cos((card * Math.PI) / 4);
      const sin = 2.6 * scale * Math.sin((card * Math.PI) / 4);
      const top = 6 * scale;
      crown.quad('leaves', [-cos, 1.4, -sin], [cos, 1.4, sin], [cos, top, sin], [-cos, top, -sin]);
    }
    // Starts half a metre below ground, so that no gap shows on a slope, and reaches into the
    // crown, which begins at 1.4.
    const trunk = new MeshBuilder().box('bark', [-0.2, -0.5, -0.2], [0.2, 3.6 * scale, 0.2]);
    const at: Vector3Tuple = [x, ground(x, z), z];
    // The index serves as yaw in radians, so the trees do not all face the same way. Trunk and
    // crown are separate objects because only the crown is marked as not solid.
    return [
      trunk.object(`trunk-${n}`, at, n),
      crown.object(`crown-${n}`, at, n, { properties: { solid: false } }),
    ];
  });
}
