/*
 * Checks three ways in which a map gets doors: converting a panel-shaped object, copying a
 * template, and replacing the doors of an imported map. For a rotated mesh panel, world
 * coordinates are compared before and after, because the door may get another yaw, size and centre
 * while its vertices must stay in place. The two import functions change the map they are given,
 * so their cases inspect the map as well as the return value, then run the envelope check on it.
 */
import { describe, expect, it } from 'vitest';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import { doorFromDefinition } from './doorFromDefinition.ts';
import { doorFromObject } from './doorFromObject.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import type { MapObject } from './mapDocument.ts';
import type { MeshGeometry } from './meshGeometry.ts';
import { newMap } from './newDocument.ts';
import { convertSourceDoors, sourceDoorReplacements } from './sourceDoors.ts';

/**
 * The long horizontal side is z (1) and the thin one x (0.05), so conversion has to turn the
 * heading by a quarter turn to make the width the longer side.
 */
const block: MapObject = {
  id: 'a',
  type: 'block',
  label: 'Gate',
  position: [5, 1, 2],
  size: [0.05, 2, 1],
  yaw: 0,
  color: 7,
  properties: { solid: true },
};
/**
 * Written out instead of imported, so that a changed default shows up as a failure here.
 */
const DOOR = { swing: 'away', duration: 0.65, openAngle: Math.PI / 2, locked: false };

/** A rotated box as mesh geometry inside an unrotated object. */
function drawnPanel(width: number, height: number, depth: number, yaw: number): Partial<MapObject> {
  const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
  // x varies slowest and z fastest, so corner 0 is (-1, -1, -1), 1 differs from it in z, 2 in y
  // and 4 in x. The triangle list below relies on this numbering.
  const corners = [-1, 1].flatMap((x) => [-1, 1].flatMap((y) => [-1, 1].map((z) => [x, y, z] as const)));
  const points = corners.map(([x, y, z]): Vector3Tuple => {
    const [along, across] = [(x * width) / 2, (z * depth) / 2];
    return [along * cos + across * sin, (y * height) / 2, -along * sin + across * cos];
  });
  // The corners are symmetric about the origin, so twice the largest coordinate is the full extent
  // on that axis.
  const size = perAxis((axis) => 2 * Math.max(...points.map((point) => point[axis])));
  // Two triangles for the face at negative z (corners 0, 4, 2, 6) and two for the opposite one.
  // The narrow sides are left out, but all eight corners occur, so the bounding box is still
  // exact.
  const order = [0, 4, 2, 6, 4, 2, 1, 5, 3, 7, 5, 3];
  const positions = order.flatMap((corner) =>
    (points[corner] ?? []).map((value, axis) => value / (size[axis] ?? 1)),
  );
  return { type: 'mesh', size, geometry: { positions } };
}

/**
 * World coordinates of the mesh vertices: scales the normalized positions by the size, turns them
 * by the yaw and adds the position. Conversion keeps the vertex order, so two results can be
 * compared entry by entry.
 */
const cornersOf = ({ position, size, yaw, geometry }: MapObject): number[] => {
  const { positions } = geometry as MeshGeometry;
  const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
  return positions.flatMap((_, at) => {
    // Emits one triple per vertex, at its x entry; the y and z entries add nothing.
    if (at % 3 > 0) return [];
    const [x, y, z] = perAxis((axis) => (positions[at + axis] ?? 0) * size[axis]);
    return [position[0] + x * cos + z * sin, position[1] + y, position[2] - x * sin + z * cos];
  });
};

describe('a panel becomes a door', () => {
  it('as wide as its longer side', () => {
    expect(doorFromObject(block, { hinge: 'right' })).toEqual({
      ...block,
      type: 'door',
      size: [1, 2, 0.05],
      yaw: Math.PI / 2,
      properties: { solid: true, hinge: 'right', ...DOOR },
    });
  });

  it('that shows the same model', () => {
    const prop: MapObject = { ...block, type: 'prop', asset: 'a:gate', yaw: 0.3 };
    // The door's yaw becomes 0.3 + π/2, and the model is turned back by the difference: 0.3 - (0.3
    // + π/2) = -π/2. A panel that is already wide along x keeps its yaw and needs no correction.
    expect(doorFromObject(prop).assetYaw).toBeCloseTo(-Math.PI / 2);
    expect(doorFromObject({ ...prop, size: [1, 2, 0.05] }).assetYaw).toBe(0);
  });

  it.each([0.3, Math.PI / 6, -1.2])('with its geometry rotated by %d', (yaw) => {
    const panel = { ...block, ...drawnPanel(1.2, 2, 0.1, yaw) };
    const door = doorFromObject(panel);
    const expected: Vector3Tuple = [1.2, 2, 0.1];
    door.size.forEach((side, axis) => {
      expect(side).toBeCloseTo(expected[axis] ?? 0, 4);
    });
    // The sine is also zero at half a turn, which describes the same panel. Four digits suffice
    // because candidate headings from edges are rounded to five decimals.
    expect(Math.sin(door.yaw - yaw)).toBeCloseTo(0, 4);
    const before = cornersOf(panel);
    cornersOf(door).forEach((value, at) => {
      expect(value).toBeCloseTo(before[at] ?? NaN, 6);
    });
  });

  it.each<[string, Partial<MapObject>]>([
    ['Select one model prop, mesh or block panel to convert', { type: 'spawn' }],
    ['Selection is not a supported upright door panel', { size: [4.5, 2, 4.5] }],
    ['Selection is not a supported upright door panel', { size: [1, 0.4, 0.1] }],
    ['Selection must be a thin door panel, not a whole wall or building', { size: [13, 2, 0.1] }],
    ['Selection must be a thin door panel, not a whole wall or building', { size: [1, 2, 0.9] }],
    ['Invalid object transform', { size: [0, 2, 1] }],
  ])('unless it is none: %s', (message, change) => {
    // Extent is judged twice. A size of [13, 2, 0.1] passes the first check, since its smaller
    // side is below 4, and fails only once the fitted width exceeds 12. The zero width is refused
    // by the validation on entry.
    expect(() => doorFromObject({ ...block, ...change })).toThrow(message);
  });
});

describe('a door is made like a template', () => {
  const template = { label: 'Oak', size: [1, 2, 0.1], color: 3, components: { door: { locked: true } } };

  it('at its place and scale, with settings of its own', () => {
    const placed = { id: 'd', position: [1, 2, 3] as const, yaw: 1, scale: 2 };
    const door = doorFromDefinition({ ...template, asset: 'a:oak' }, placed);
    expect(door).toEqual({
      id: 'd',
      type: 'door',
      label: 'Oak',
      position: [1, 2, 3],
      size: [2, 4, 0.2],
      yaw: 1,
      color: 3,
      asset: 'a:oak',
      assetYaw: 0,
      properties: { locked: true },
    });
    // A component of `true` gives empty properties, and an omitted scale is stored as a modelScale
    // of 1.
    const plain = { ...template, model: 'oak.door', components: { door: true } };
    expect(doorFromDefinition(plain, { id: 'd' })).toMatchObject({ modelScale: 1, properties: {} });
  });

  it.each<[string, object, number]>([
    ['Invalid door scale', template, 0],
    ['Invalid door scale', template, 101],
    ['This object is not a door template', { ...template, components: {} }, 1],
    ['Door dimensions exceed the supported panel size', template, 21],
  ])('unless: %s', (message, definition, scale) => {
    // Scale 21 is inside the permitted range of scales, but it makes a leaf of 21 × 42 × 2.1,
    // which the validation of the finished door refuses.
    expect(() => doorFromDefinition(definition, { id: 'd', scale })).toThrow(message);
  });
});

describe('an imported map', () => {
  const entity = { classname: 'func_door_rotating', spawnflags: 0 };
  // A panel centred on x = 0, with its vertical edges at x = -0.5 and 0.5. An origin at one of
  // these edges therefore decides the hinge side, and its z becomes the hinge depth.
  const brush = (id: string, sourceEntity: object, height = 2): MapObject => ({
    ...block,
    ...drawnPanel(1, height, 0.1, 0),
    id,
    position: [0, 1, 0],
    properties: { sourceEntity: { ...entity, ...sourceEntity } },
  });

  it('gets doors for its rotating brushes, and a reason for each that stays', () => {
    const map = newMap();
    map.compatibility = { apis: { staticMeshes: 1 } };
    map.data.objects = [
      brush('right', { origin: [0.5, 0, 0.05] }),
      brush('left', { origin: [-0.5, 0, 0] }),
      brush('far', { origin: [-0.5, 0, 1.2] }),
      brush('hatch', { spawnflags: 64 }),
      brush('box', {}, 1),
      brush('lift', { classname: 'func_door' }),
    ];
    // The hatch and the lift stay meshes without an entry in `skipped`; just the two brushes
    // refused for their hinge or size are reported.
    expect(convertSourceDoors(map)).toEqual({
      count: 2,
      skipped: [
        { id: 'far', reason: 'Invalid hinge depth offset' },
        { id: 'box', reason: 'Small cabinet/cover: leave static until manually configured' },
      ],
    });
    const made = map.data.objects.map(({ type, properties }) => [
      type,
      properties?.hinge,
      properties?.hingeDepth,
    ]);
    expect(made).toEqual([
      ['door', 'right', 0.05],
      ['door', 'left', 0],
      ...Array.from({ length: 4 }, () => ['mesh', undefined, undefined]),
    ]);
    expect(() => validateEnvelope(map)).not.toThrow();
  });

  const marker = { position: [2, 1, 3], yaw: 0, model: 'MODELS/props_c17/door01_left.mdl', name: 'hall' };
  const marked = (...markers: object[]) => {
    const map = newMap();
    // The JSON round trip gives a separate copy of each marker, even when the same object is
    // passed twice.
    map.data.markers = JSON.parse(JSON.stringify({ sourceDoors: markers }));
    return map;
  };

  it('gets doors where it marks them, once', () => {
    const map = marked({ ...marker, model: 'models/chair.mdl' }, marker, { ...marker, name: '' });
    map.data.materials = { plank: { color: 1, replacement: 'wood', roughness: 1 } };
    // The chair is passed over, while the upper-case folder in the door's path still matches. The
    // second call finds nothing left to replace, so repeating it adds no duplicates.
    expect([sourceDoorReplacements(map), sourceDoorReplacements(map)]).toEqual([2, 0]);
    const [first, second] = map.data.objects;
    expect([first?.id, first?.label, second?.label]).toEqual([
      'source-door-replacement-1',
      'Replacement: hall',
      'Replacement: Source door',
    ]);
    // Its hinged left edge is at the marker.
    expect(first?.position.map((value) => value.toFixed(3))).toEqual(['2.000', '1.000', '2.410']);
    expect(map.data.materials['generic-source-door']).toEqual({
      color: 0xffffff,
      opacity: 1,
      roughness: 0.9,
    });
    expect(() => validateEnvelope(map)).not.toThrow();
  });

  it('stays valid when it is full, or names materials that it does not describe', () => {
    // Nine coordinates make a triangle, so this is 179,980 of them. That leaves room for one
    // replacement door but not for the second marker's.
    const positions = new Array(9 * 179_980).fill(0);
    const full = marked(marker, marker);
    full.compatibility = { apis: { staticMeshes: 1, texturedMeshes: 1 } };
    // Groups count vertices, not coordinates, hence the division by three.
    const groups = [{ start: 0, count: positions.length / 3, material: 'elsewhere' }];
    full.data.objects = [{ ...block, type: 'mesh', geometry: { positions, groups } }];
    expect(sourceDoorReplacements(full)).toBe(1);
    expect(() => validateEnvelope(full)).not.toThrow();
  });
});
