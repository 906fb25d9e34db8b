// Builds compiled Source maps. Coordinates are map units (inches), with Z up.
import type { Vector3Tuple } from '#core/vector.ts';

export type Entity = Readonly<Record<string, string>>;

export interface Face {
  /** Clockwise, seen from outside. */
  readonly points: readonly Vector3Tuple[];
  readonly material: string;
  readonly flags?: number;
  readonly displacement?: boolean;
}

export interface BspOptions {
  readonly version?: number;
  /** The faces of model 0. */
  readonly world: readonly Face[];
  /** The faces of models 1, 2 …, relative to their entities' origins. */
  readonly models?: readonly (readonly Face[])[];
  /** Default: one player start. The world's entity is added. A string is the whole entity lump. */
  readonly entities?: readonly Entity[] | string;
  readonly pakfile?: Uint8Array;
}

export const PLAYER_START: Entity = { classname: 'info_player_start', origin: '0 0 0' };

/** A horizontal square that faces up. */
export const floorFace = ([x, y, z]: Vector3Tuple, side: number, material: string): Face => ({
  points: [
    [x, y, z],
    [x, y + side, z],
    [x + side, y + side, z],
    [x + side, y, z],
  ],
  material,
});

/** The six faces of a box. With `westTop`, its top is a ramp from that height at its lowest x. */
export function brush(
  [x0, y0, z0]: Vector3Tuple,
  [x1, y1, z1]: Vector3Tuple,
  material: string,
  westTop = z1,
): Face[] {
  const corner = (bits: number): Vector3Tuple => {
    const top = bits & 1 ? z1 : westTop;
    return [bits & 1 ? x1 : x0, bits & 2 ? y1 : y0, bits & 4 ? top : z0];
  };
  return ['4675', '0132', '0264', '1573', '0451', '2376'].map((side) => ({
    points: [...side].map((bits) => corner(Number(bits))),
    material,
  }));
}

/** Textures are 512 × 512 at four texels a unit, projected along each face's dominant axis. */
const TEXTURE_VECTORS = [
  [0, 4, 0, 0, 0, 0, -4, 0],
  [4, 0, 0, 0, 0, 0, -4, 0],
  [4, 0, 0, 0, 0, -4, 0, 0],
];

export function bspFile(options: BspOptions): Buffer {
  const { version = 20, world, models = [], entities = [PLAYER_START], pakfile } = options;
  const [vertexes, edges, texinfos, names] = [new Table(), new Table(), new Table(), new Table()];
  // Edge 0 can't be negated, so compilers leave it unused.
  edges.indexOf([0, 0]);
  const surfedges: number[] = [];
  const faces = [world, ...models].flat().map(({ points, material, flags = 0, displacement }) => {
    const face = Buffer.alloc(56);
    face.writeInt32LE(surfedges.length, 4);
    face.writeInt16LE(points.length, 8);
    face.writeInt16LE(texinfos.indexOf([dominantAxis(points), flags, names.indexOf([material])]), 10);
    face.writeInt16LE(displacement ? 0 : -1, 12);
    const corners = points.map((point) => vertexes.indexOf(point));
    corners.forEach((from, n) => {
      // Neighbouring faces share an edge, and walk it in opposite directions.
      const to = corners[(n + 1) % corners.length] ?? 0;
      surfedges.push(from < to ? edges.indexOf([from, to]) : -edges.indexOf([to, from]));
    });
    return face;
  });
  let firstFace = 0;
  const modelWords = [world, ...models].flatMap(({ length }) => {
    firstFace += length;
    return [...Array(10).fill(0), firstFace - length, length];
  });
  const strings = names.rows.map(([name]) => `${name}\0`);
  const texinfoRecords = (texinfos.rows as number[][]).flatMap(([axis = 0, flags = 0, texdata = 0]) => [
    bytesOf(new Float32Array(TEXTURE_VECTORS[axis] ?? [])),
    bytesOf(new Int32Array([...Array(8).fill(0), flags, texdata])),
  ]);
  return container(version, [
    [0, Buffer.from(typeof entities === 'string' ? entities : entityText(entities), 'latin1')],
    [2, bytesOf(new Int32Array(strings.flatMap((_, index) => [0, 0, 0, index, 512, 512, 512, 512])))],
    [3, bytesOf(new Float32Array(vertexes.rows.flat() as number[]))],
    [6, Buffer.concat(texinfoRecords)],
    [7, Buffer.concat(faces)],
    [12, bytesOf(new Uint16Array(edges.rows.flat() as number[]))],
    [13, bytesOf(new Int32Array(surfedges))],
    [14, bytesOf(new Int32Array(modelWords))],
    [43, Buffer.from(strings.join(''), 'latin1')],
    [44, bytesOf(new Int32Array(strings.map((_, index) => strings.slice(0, index).join('').length)))],
    [40, pakfile ?? Buffer.alloc(0)],
  ]);
}

/** Rows without repeats. */
class Table {
  readonly rows: (readonly unknown[])[] = [];
  readonly #indices = new Map<string, number>();

  /** Adds the row if it is new. */
  indexOf(row: readonly unknown[]): number {
    const key = row.join();
    const index = this.#indices.get(key) ?? this.rows.push(row) - 1;
    this.#indices.set(key, index);
    return index;
  }
}

const bytesOf = ({ buffer }: ArrayBufferView): Buffer => Buffer.from(buffer);

/** 0 or 1 for a face at constant x or y, else 2. */
function dominantAxis(points: readonly Vector3Tuple[]): number {
  const isConstant = (axis: number) => points.every((point) => point[axis] === points[0]?.[axis]);
  return [0, 1].find(isConstant) ?? 2;
}

function entityText(entities: readonly Entity[]): string {
  const pairs = (entity: Entity) => Object.entries(entity).map(([key, value]) => `"${key}" "${value}"\n`);
  const blocks = [{ classname: 'worldspawn' }, ...entities].map(
    (entity) => `{\n${pairs(entity).join('')}}\n`,
  );
  return `${blocks.join('')}\0`;
}

function container(version: number, lumps: readonly [index: number, data: Uint8Array][]): Buffer {
  const header = Buffer.alloc(1036);
  header.write('VBSP');
  header.writeInt32LE(version, 4);
  let offset = header.length;
  for (const [index, { length }] of lumps) {
    header.writeInt32LE(offset, 8 + index * 16);
    header.writeInt32LE(length, 12 + index * 16);
    offset += length;
  }
  return Buffer.concat([header, ...lumps.map(([, data]) => data)]);
}
