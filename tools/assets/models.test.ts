import './portableMath.ts';
import { validateBytes } from 'gltf-validator';
import { describe, expect, it } from 'vitest';
import { MODELS, type ModelId, type ModelKitId } from '#content/stock/models.ts';
import { VEHICLES } from '#content/stock/vehicles.ts';
import { editGlb } from '#scene/modelFiles/editGlb.ts';
import { modelSettings } from '#scene/staticModels/modelSettings.ts';
import { type Group, ModelLoader, Raycaster, Vector3 } from '#scene/three.ts';
import { FIRST_PANE, PALETTE_COLUMNS, PANES, ROOMS } from '#scene/windowLight.ts';
import { flickeringFaces } from '#testing/flicker/flickeringFaces.ts';
import type { AssetGenerator } from './generator.ts';
import { COLORS, type ColorName, colorColumn } from './palette/colors.ts';
import { paletteImage } from './palette/image.ts';

const generators = import.meta.glob<AssetGenerator>('./*/generator.ts', { eager: true, import: 'default' });
const files = new Map(Object.values(generators).flatMap((generator) => Object.entries(generator)));

const generated = new Map<string, Promise<Buffer>>();
/** Generates each file only once. */
function fileOf(path: string): Promise<Buffer> {
  let file = generated.get(path);
  if (!file) {
    file = Promise.resolve(files.get(path)?.() ?? []).then((bytes) => Buffer.from(bytes));
    generated.set(path, file);
  }
  return file;
}

interface Gltf {
  accessors: { count: number; min?: number[]; max?: number[] }[];
  bufferViews: { byteOffset: number; byteLength: number }[];
  meshes: { primitives: { attributes: { POSITION: number }; indices: number }[] }[];
}

/** A model at its in-game scale, in metres. */
async function measure(id: string) {
  const { file, scale } = modelSettings(MODELS, id);
  const bytes = await fileOf(file.replace('assets/', ''));
  const jsonLength = bytes.readUInt32LE(12);
  const gltf = JSON.parse(bytes.toString('utf8', 20, 20 + jsonLength)) as Gltf;
  const primitives = gltf.meshes.flatMap((mesh) => mesh.primitives);
  const positions = primitives.map(({ attributes }) => gltf.accessors[attributes.POSITION]!);
  const bound = (pick: 'min' | 'max', axis: number) =>
    Math[pick](...positions.map((accessor) => accessor[pick]?.[axis] ?? 0)) * scale;
  const points = primitives.flatMap(({ attributes }) => {
    const view = gltf.bufferViews[attributes.POSITION]!;
    const from = bytes.byteOffset + 28 + jsonLength + view.byteOffset;
    const numbers = new Float32Array(bytes.buffer.slice(from, from + view.byteLength));
    return Array.from({ length: numbers.length / 3 }, (_, i) =>
      [0, 1, 2].map((axis) => numbers[i * 3 + axis]! * scale),
    );
  });
  return {
    triangles: primitives.reduce((sum, { indices }) => sum + gltf.accessors[indices]!.count / 3, 0),
    min: [0, 1, 2].map((axis) => bound('min', axis)),
    size: [0, 1, 2].map((axis) => bound('max', axis) - bound('min', axis)),
    points,
  };
}

const generatedKits = (Object.keys(MODELS.kits) as ModelKitId[]).filter(
  (kit) => generators[`./${kit}/generator.ts`],
);
const wanted = [
  ...new Set<string>([...Object.values(MODELS.roads), ...Object.values(MODELS.sets).flat()]),
].filter((id) => generatedKits.some((kit) => id.startsWith(`${kit}/`)));
const ofSet = (set: keyof typeof MODELS.sets) => MODELS.sets[set] as readonly ModelId[];

describe('model files', () => {
  it('are there for every model that a city may place', () => {
    expect(wanted.filter((id) => !files.has(`models/${id}.glb`))).toEqual([]);
  });

  it('are valid glTF and deterministic', async () => {
    // All models share one image, so it is external rather than embedded.
    const options = { externalResourceFunction: async () => paletteImage(), ignoredIssues: ['URI_GLB'] };
    for (const id of wanted) {
      const path = `models/${id}.glb`;
      const bytes = await fileOf(path);
      const { issues } = await validateBytes(new Uint8Array(bytes), options);
      expect(issues.messages, id).toEqual([]);
      expect(Buffer.compare(bytes, await files.get(path)!()), id).toBe(0);
    }
  });
});

/** Without the palette, which can't be loaded here. */
async function sceneOf(path: string): Promise<Group> {
  const plain = editGlb(await fileOf(path), (description) => {
    for (const material of description.materials as { pbrMetallicRoughness: object }[])
      material.pbrMetallicRoughness = { ...material.pbrMetallicRoughness, baseColorTexture: undefined };
  });
  return (await new ModelLoader().parseAsync(new Uint8Array(plain).buffer, '')).scene;
}

it("nobody looks under the tiles of the building kit's roof from beside it", async () => {
  const roof = await sceneOf(modelSettings(MODELS, 'construction/roof').file.replace('assets/', ''));
  const hit = (from: Vector3, to: Vector3) => new Raycaster(from, to).intersectObject(roof)[0]?.point;
  for (let z = -1.2; z < 1.9; z += 0.1) {
    const tile = hit(new Vector3(0, 9, z), new Vector3(0, -1, 0));
    const beside = new Vector3(3, tile!.y - 0.005, z);
    expect(hit(beside, new Vector3(-1, 0, 0))?.x, `at ${z.toFixed(1)}`).toBeCloseTo(1.5, 1);
  }
});

it('no two faces of different colours lie in one plane, where they would flicker', async () => {
  for (const path of files.keys()) {
    if (!path.endsWith('.glb') || path.startsWith('characters/')) continue;
    const scene = await sceneOf(path);
    const [, id] = /^models\/(.+)\.glb$/.exec(path) ?? [];
    if (id) scene.scale.setScalar(modelSettings(MODELS, id).scale);
    expect.soft(flickeringFaces(scene), path).toEqual([]);
  }
});

describe('the palette', () => {
  it('keeps panes and rooms in the columns that night lighting expects', () => {
    const panes = Array.from({ length: PANES }, (_, i) => colorColumn(`pane${i}` as ColorName).column);
    const rooms = (['room', 'roomWarm'] as const).map((room) => colorColumn(room).column);
    expect([...panes, ...rooms]).toEqual(Array.from({ length: PANES + ROOMS }, (_, i) => FIRST_PANE + i));
    expect(COLORS.length).toBeLessThanOrEqual(PALETTE_COLUMNS);
  });
});

describe('road tiles', () => {
  const connections = {
    straight: 'EW',
    tee: 'EWS',
    teeWalk: 'EWS',
    cross: 'EWSN',
    crossWalk: 'EWSN',
    bend: 'WS',
    end: 'E',
    square: '',
  } as const satisfies Record<keyof typeof MODELS.roads, string>;
  /** The positions and heights of lanes, gutter and kerb along a tile edge; paving slabs are ignored. */
  const sideOf = (points: readonly number[][], side: string) => {
    const [axis, sign] = { E: [0, 1], W: [0, -1], S: [2, 1], N: [2, -1] }[side] as [number, number];
    const places = points
      .filter(
        (point) =>
          Math.abs(point[axis]! - sign * 8) < 1e-3 && Math.abs(Math.abs(point[2 - axis]!) - 5.4) < 0.4,
      )
      .map((point) => `${point[2 - axis]!.toFixed(2)} ${point[1]!.toFixed(2)}`);
    return [...new Set(places)].sort();
  };

  it.each(Object.entries(connections))(
    '%s fills its tile, stays low and joins the next',
    async (piece, sides) => {
      const joint = sideOf((await measure(MODELS.roads.straight)).points, 'E');
      const tile = await measure(MODELS.roads[piece as keyof typeof connections]);
      expect(tile.size[0]).toBeCloseTo(16, 3);
      expect(tile.size[2]).toBeCloseTo(16, 3);
      expect(Math.max(...tile.points.map(([, y]) => y!))).toBeLessThan(0.04);
      for (const side of sides) expect(sideOf(tile.points, side), side).toEqual(joint);
    },
  );
});

describe('the size of models', () => {
  it('lets houses stand in their gardens and the street light hang over the road', async () => {
    for (const id of ofSet('house')) {
      const { size, triangles } = await measure(id);
      expect(size[2], `${id}: depth`).toBeLessThan(11);
      expect(size[0], `${id}: width`).toBeLessThan(15);
      expect(triangles, `${id}: triangles`).toBeLessThanOrEqual(1600);
    }
    const lamp = await measure(ofSet('streetLight')[0]!);
    // The pole is at the centre of the bounding box, the lamp 1.9 m towards the road.
    expect(lamp.min[2]! + lamp.size[2]! / 2).toBeCloseTo(0, 2);
    const head = lamp.points.filter(([, y, z]) => Math.abs(y! - 6.52) < 0.001 && z! < 0).map(([, , z]) => z!);
    const middle = (Math.min(...head) + Math.max(...head)) / 2;
    expect(middle).toBeCloseTo(-1.9, 1);
  });

  it('keeps the crowns of trees out of the view of a tank driver who looks ahead, or slightly down', async () => {
    const [{ camera } = { camera: { dist: 0, height: 0 } }] = VEHICLES.tank.seats;
    for (const id of ofSet('tree')) {
      const { points } = await measure(id);
      const besideTrunk = points.filter(([x, , z]) => Math.hypot(x!, z!) > 0.5);
      const lowest = Math.min(...besideTrunk.map(([, y]) => y!));
      expect(lowest, id).toBeGreaterThan(camera.height + 0.15 * camera.dist);
    }
  });

  // A block's side streets get the space left by its north and south rows, so deep buildings leave gaps there.
  it.each([
    { sets: ['tower', 'office'], sideSets: ['office', 'shop'], setback: 1.2, minGap: 2.5 },
    { sets: ['shop'], sideSets: ['shop'], setback: 0.8, minGap: 1.2 },
    { sets: ['factory'], sideSets: ['shed'], setback: 2, minGap: 4 },
  ] as const)(
    'leaves room between two rows of $sets for $sideSets',
    async ({ sets, sideSets, setback, minGap }) => {
      const block = 48;
      const sizes = async (names: readonly (keyof typeof MODELS.sets)[]) =>
        (await Promise.all(names.flatMap(ofSet).map(measure))).map(({ size }) => size);
      const deepest = Math.max(...(await sizes(sets)).map(([, , depth]) => depth!));
      const narrowest = Math.min(...(await sizes(sideSets)).map(([width]) => width!));
      expect(narrowest).toBeLessThan(block - 2 * (deepest + setback + minGap) - 2 * minGap);
    },
  );

  it('stays within the triangle budget', async () => {
    for (const [set, most] of [
      ['tower', 2500],
      ['office', 2500],
      ['shop', 2500],
      ['factory', 1500],
      ['shed', 1500],
      ['container', 400],
      ['skyline', 200],
    ] as const)
      for (const id of ofSet(set))
        expect((await measure(id)).triangles, `${id}: triangles`).toBeLessThanOrEqual(most);
  });
});
