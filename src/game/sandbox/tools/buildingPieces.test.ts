import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { isQuarterTurn } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { captureAssembly } from '#simulation/objects/assemblies/captureAssembly.ts';
import { insertSolids, solidsOf } from '#simulation/objects/physics/solidEntry.ts';
import { HOUSE, type PlacedPiece } from '#testing/pieceHouse.ts';
import { walkRoute } from '#testing/routeWalker.ts';
import { createSandbox } from '#testing/sandbox/intentPlayer.ts';
import { registerAssemblySpawn } from '../catalog/registerSpawns.ts';
import { spawnRegistry } from '../catalog/spawnRegistry.ts';
import { isPieceAt, standingOf } from './buildingPieces.ts';

let sandbox: Awaited<ReturnType<typeof createSandbox>>;
beforeEach(async () => {
  sandbox = await createSandbox();
});

const pieces = () =>
  sandbox.world.objects.all().map((handle) => {
    const { definition, position, rotation } = sandbox.world.objects.inspect(handle);
    const [x, y, z] = position;
    const base = y - definition.size[1] / 2;
    return [
      definition.label,
      ...[x, base, z].map((metres) => Number(metres.toFixed(3)) + 0),
      Math.round((rotation[1] * 2) / Math.PI) + 0,
    ];
  });

/** Stands somewhere, selects a piece and clicks at points. */
function build(piece: string, from: readonly [x: number, z: number], ...at: Vector3Tuple[]): void {
  const { me } = sandbox;
  me.standAt(...from);
  me.select(`object:fixtures.${piece}`);
  for (const point of at) me.clickAt(point);
}

/** A room with a flat roof, and stairs beside it. */
function buildHut(): void {
  build('floor', [0, 0], [0.4, 0, -6.3]);
  build('wall-door', [0, 0], [0.3, 0.2, -4.7]);
  build('wall-window', [-7, -6], [-1.3, 0.2, -6.2]);
  build('wall', [7, -6], [1.3, 0.2, -5.8]);
  build('wall', [0, -13], [0.2, 0.2, -7.3]);
  // From inside, at the top of a wall: what is aimed at carries the floor.
  build('floor', [0, -6], [0, 2.5, -7.4]);
  build('stairs', [2.3, 0], [2.3, 0, -5.2]);
}

test('pieces go on a grid, turned to the player, and on top of what they are aimed at', () => {
  buildHut();
  expect(pieces()).toEqual([
    ['Floor', 0, 0, -6, 2],
    ['Wall with doorway', 0, 0.2, -4.5, 2],
    ['Wall with window', -1.5, 0.2, -6, 1],
    ['Wall', 1.5, 0.2, -6, -1],
    ['Wall', 0, 0.2, -7.5, 0],
    ['Floor', 0, 3, -6, 2],
    ['Stairs', 2.25, 0, -5.25, 2],
  ]);
});

test('what goes on a wall covers the room behind it, and then the side aimed from', () => {
  build('floor', [0, 0], [0, 0, -6]);
  build('wall', [0, 0], [0, 0.2, -4.7]);
  build('floor', [0, 0], [0.5, 2.9, -4.4], [0.5, 2.9, -4.4]);
  expect(pieces().slice(2)).toEqual([
    ['Floor', 0, 3, -6, 2],
    ['Floor', 0, 3, -3, 2],
  ]);
});

test('a floor continues the one whose edge is aimed at, on the ground and upstairs', () => {
  const { game, me } = sandbox;
  build('floor', [0, 0], [0, 0, -6]);
  build('wall', [0, 0], [0, 0.2, -4.7]);
  build('floor', [0, 0], [0.5, 2.9, -4.4]);
  // The sides, from the ground.
  build('floor', [9, -6], [1.5, 0.1, -6.2], [1.5, 3.1, -6.2]);
  // The top near two edges, and its middle.
  me.body().placeOnGround({ x: 0, y: 3.2, z: -6 });
  game.step(0.1);
  for (const point of [
    [0.3, 3.2, -7.2],
    [-1.48, 3.2, -6],
    [0.5, 3.2, -6.3],
  ] as const) {
    me.clickAt([...point]);
  }
  me.select('object:fixtures.wall');
  me.clickAt([0.3, 3.2, -4.8]);
  expect(pieces().map((piece) => piece.slice(0, 4))).toEqual([
    ['Floor', 0, 0, -6],
    ['Wall', 0, 0.2, -4.5],
    ['Floor', 0, 3, -6],
    ['Floor', 3, 0, -6],
    ['Floor', 3, 3, -6],
    ['Floor', 0, 3, -9],
    ['Floor', -3, 3, -6],
    ['Floor', 0, 3.2, -6],
    ['Wall', 0, 3.4, -4.5],
  ]);
});

test('a floor continues a ramp, level with its top, from either side', () => {
  const { me } = sandbox;
  build('ramp', [0, 0], [0, 0, -8]);
  for (const z of [0, -20]) {
    build('floor', [0.3, z], [0.2, 1.35, -10.2]);
    expect(pieces()[1]?.slice(0, 4)).toEqual(['Floor', 0, 1.3, -12]);
    me.command('free.undo');
  }
});

test('the boards of neighbouring floors run the same way, wherever their builder stands', () => {
  build('floor', [0, 0], [0, 0, -6]);
  build('floor', [9, -6], [1.5, 0.1, -6.2]);
  build('floor', [9, -9], [3, 0, -9]);
  expect(pieces().map((piece) => piece.at(-1))).toEqual([2, 2, 2]);
});

test.each(['no floor', 'a wall across its middle'])(
  'a roof aimed at from outside covers a room with %s',
  (room) => {
    const ground = room === 'no floor' ? 0 : 0.2;
    if (ground) build('floor', [0, 0], [0, 0, -6]);
    build('wall-door', [0, 0], [0, ground, -4.7]);
    build('wall', [-7, -6], [-1.3, ground, -6]);
    build('wall', [7, -6], [1.3, ground, -6]);
    if (ground) build('wall', [0, -13], [0, ground, -6.1]);
    build('wall', [0, -13], [0, ground, -7.3]);
    const count = pieces().length;
    for (const [z, top] of [
      [0, -4.4],
      [-13, -7.6],
    ] as const) {
      build('roof', [0, z], [0.9, ground + 2.7, top]);
      expect(pieces()[count]).toEqual(['Roof', 0, ground + 2.8, -6, z === 0 ? 2 : 0]);
      sandbox.me.command('free.undo');
    }
  },
);

test('people walk through the doorway and up the stairs; shots pass the window', () => {
  buildHut();
  const { world, game, me } = sandbox;
  me.standAt(0, 0);
  world.controllers = [];
  const walk = (...route: Vector3Tuple[]) =>
    walkRoute(
      { world, player: me.body() },
      route.map(([x, y, z]) => ({ x, y, z })),
    );
  expect(walk([0, 0.2, -6], [0, 0, -2])).toBeUndefined();
  expect(walk([2.25, 0, -2], [2.25, 3, -7], [0, 3.2, -6])).toBeUndefined();
  const from = (x: number, y: number) =>
    world.rayStatic(new V(x, y, -6), new V(Math.sign(-x), 0, 0), Math.abs(x) - 0.5) !== undefined;
  expect({ window: from(-6, 1.7), below: from(-6, 0.8), wall: from(6, 1.7) }).toEqual({
    window: false,
    below: true,
    wall: true,
  });
  expect(game.problems).toEqual([]);
});

test.each<[string, Vector3Tuple]>([
  ['floor', [0.2, 0.2, -4.6]],
  ['opening', [0.2, 1.3, -4.5]],
  ['wall', [-1, 1.3, -4.5]],
])('a door fits in the doorway whose %s is aimed at, and opens', (_part, point) => {
  build('floor', [0, 0], [0.4, 0, -6.3]);
  build('wall-door', [0, 0], [0.3, 0.2, -4.7]);
  build('door', [0, 0], point);
  expect(pieces().at(-1)).toEqual(['Front door', 0, 0.2, -4.5, 2]);
  const { me } = sandbox;
  me.standAt(0, -3.2);
  me.aim([0, 1.2, -4.5]);
  me.interact();
  me.wait(1.5);
  me.walk(1);
  expect(me.body().pos.z).toBeLessThan(-5);
});

test('any door opens in a doorway', () => {
  const { me, world } = sandbox;
  build('wall-door', [0, 0], [0, 0, -6]);
  const doors = [...world.objectDefinitions.list()].filter(({ components }) => components.door);
  expect(doors.length).toBeGreaterThan(4);
  for (const { id } of doors) {
    build(id.replace('fixtures.', ''), [0, 0], [0, 1, -6]);
    const [, door] = world.objects.all();
    if (door) world.objects.signal(door, 'on');
    me.wait(1.5);
    expect(door && world.objects.require(door).door?.fraction, id).toBe(1);
    me.command('free.undo');
  }
});

test('a doorway takes any door, but only one', () => {
  build('wall-door', [0, 0], [0, 0, -6]);
  build('wooden-door', [0, 0], [0, 1.2, -6]);
  expect(pieces().at(-1)).toEqual(['Wooden door', 0, 0, -6, 2]);
  build('door', [0, 0], [0, 1.2, -6]);
  expect(pieces()).toHaveLength(2);
  expect(sandbox.me.status().message).toBe('Something is built here already');
});

test('a door fits in a doorway upstairs that shows the sky', () => {
  const { game, world, me } = sandbox;
  for (const [piece, position] of [
    ['floor', [0, 3.1, -3]],
    ['wall-door', [0, 4.6, -7.5]],
  ] as const) {
    world.objects.create(world.objectDefinitions.get(`fixtures.${piece}`), { position });
  }
  me.body().placeOnGround({ x: 0, y: 3.2, z: -3 });
  game.step(0.1);
  me.select('object:fixtures.door');
  me.clickAt([0, me.body().eyeWorld(new V()).y, -30]);
  expect(pieces().at(-1)).toEqual(['Front door', 0, 3.2, -7.5, 2]);
});

test('a door is moved into the doorway that is looked through, but not into a window', () => {
  const { me } = sandbox;
  build('wall-window', [0, 0], [3, 0, -6]);
  build('wall-door', [0, 0], [0, 0, -6]);
  build('door', [-9, -3], [-6, 0, -3]);
  me.standAt(0, 0);
  me.choose('grab');
  me.clickAt([-6, 1, -3]);
  me.clickAt([0, 1.2, -6]);
  expect(pieces().at(-1)).toEqual(['Front door', 0, 0, -6, 2]);
  build('door', [3, 0], [3, 1.7, -6]);
  expect(pieces().at(-1)).not.toEqual(['Front door', 3, 0, -6, 2]);
});

test('a second piece on the same spot is refused', () => {
  build('wall', [0, 0], [0, 0, -6]);
  expect(sandbox.me.clickAt([0.5, 1, -6])).toBe('Something is built here already');
  expect(pieces()).toHaveLength(1);

  // Aimed at from outside, the ground below carries the second wall, and the floor the first one.
  build('floor', [9, 0], [9, 0, -6]);
  build('wall', [9, 0], [9, 0.2, -4.7]);
  sandbox.me.standAt(9, -3);
  expect(sandbox.me.clickAt([9, 0.5, -4.4])).toBe('Something is built here already');

  build('roof', [-9, 0], [-9, 0, -6]);
  for (const z of [-5.5, -6, -6.5]) {
    expect(sandbox.me.clickAt([-9, 0.7, z])).toBe('Something is built here already');
  }
});

test('pieces are placed beside a door without an installed model', () => {
  const door = { label: 'Plain door', size: [1, 2, 0.1], color: 0, components: { door: {} } };
  sandbox.world.objects.create(door, { position: [0, 1, -6] });
  build('wall-door', [0, 0], [0.4, 1, -6]);
  expect(pieces().at(-1)).toEqual(['Wall with doorway', 0, 0, -6, 2]);
});

test('the second half of a gable or roof is turned to meet the first', () => {
  build('gable', [0, 0], [0, 0, -6], [3, 0, -6], [6, 0, -6]);
  build('roof', [0, -20], [0, 0, -24]);
  build('roof', [4, -20], [1.4, 0, -27.2]);
  expect(pieces()).toEqual([
    ['Gable wall', 0, 0, -6, 2],
    ['Gable wall', 3, 0, -6, 0],
    ['Gable wall', 6, 0, -6, 2],
    ['Roof', 0, 0, -24, 2],
    ['Roof', 0, 0, -27, 0],
  ]);
});

test.each([
  ['before', { roof: 1, gable: 2 }],
  ['after', { roof: -1, gable: 0 }],
])('gables placed %s a single roof rise with it at both ends', (order, turns) => {
  buildHut();
  sandbox.me.command('free.undo');
  sandbox.me.command('free.undo');
  const roof = () => build('roof', [9, -6], [1.6, 2.9, -6]);
  if (order === 'after') roof();
  build('gable', [0, 0], [0, 2.9, -4.4]);
  build('gable', [0, -13], [0, 2.9, -7.6]);
  if (order === 'before') roof();
  expect(pieces()).toEqual(
    expect.arrayContaining([
      ['Roof', 0, 3, -6, turns.roof],
      ['Gable wall', 0, 3, -4.5, turns.gable],
      ['Gable wall', 0, 3, -7.5, turns.gable],
    ]),
  );
});

test('the halves of a gable meet, whatever stands behind them', () => {
  const { world } = sandbox;
  const gable = world.objectDefinitions.get('fixtures.gable');
  const top = 2.8;
  world.objects.create(gable, { position: [0, top + gable.size[1] / 2, -12], rotation: [0, 0, 0] });
  build('wall', [0, 0], [0, 0, -6], [3, 0, -6]);
  build('gable', [0, 0], [0, top - 0.1, -5.9], [3, top - 0.1, -5.9]);
  expect(pieces().slice(3)).toEqual([
    ['Gable wall', 0, top, -6, 2],
    ['Gable wall', 3, top, -6, 0],
  ]);
});

test('a wall is refused half within others, but may meet them at a corner', () => {
  build('wall', [0, 0], [0, 0, -6], [3, 0, -6]);
  for (const piece of ['wall-window', 'wall-narrow', 'wall-low']) {
    sandbox.me.select(`object:fixtures.${piece}`);
    expect(sandbox.me.clickAt([1.6, 1, -5.9]), piece).toBe('Something is built here already');
  }
  build('wall', [9, -4.5], [4.5, 0, -4.5]);
  expect(pieces().slice(2)).toEqual([['Wall', 4.5, 0, -4.5, -1]]);
});

test.each(['door', 'fence', 'railing'])('a wall does not swallow a piece as thin as "%s"', (piece) => {
  build('wall', [0, 0], [0, 0, -6]);
  sandbox.me.select(`object:fixtures.${piece}`);
  expect(sandbox.me.clickAt([0.2, 1, -5.9])).toBe('Something is built here already');
});

test('every piece of a whole house finds its place free, also railings that end at a post or a wall', () => {
  const { world } = sandbox;
  const porch = [-1.5, 1.5].map((x): PlacedPiece => ['railing', [x, 0.2, 6], 1]);
  const refused = [...HOUSE, ...porch].filter(([name, base, turns = 0]) => {
    const definition = world.objectDefinitions.get(`fixtures.${name}`);
    const [x, y, z] = base;
    const yaw = (turns * Math.PI) / 2;
    const isTaken = isPieceAt(world, { definition, base: new V(x, y, z), yaw });
    const position: Vector3Tuple = [x, y + definition.size[1] / 2, z];
    world.objects.create(definition, { position, rotation: [0, yaw, 0] });
    return isTaken && standingOf(definition) === 'piece';
  });
  expect(refused).toEqual([]);
});

test('a wall stands along the edge that is aimed at, also when looked at sideways or near a corner', () => {
  build('floor', [0, 0], [0, 0, -6]);
  build('wall', [-7, -3.6], [0.3, 0.2, -4.8]);
  build('wall', [1, -13], [1.3, 0.2, -6.8]);
  build('wall-narrow', [0, -12], [-1.3, 0.2, -5]);
  expect(pieces().slice(1)).toEqual([
    ['Wall', 0, 0.2, -4.5, 2],
    ['Wall', 1.5, 0.2, -6, 1],
    ['Narrow wall', -1.5, 0.2, -5.25, -1],
  ]);
});

test('a wall that is aimed at the side of stairs stands on the floor beside them', () => {
  build('floor', [0, 0], [0, 0, -6]);
  build('stairs', [-0.7, 0], [-0.7, 0.2, -6]);
  build('wall', [-8, -5], [-1.5, 1.65, -5.3]);
  expect(pieces().slice(1)).toEqual([
    ['Stairs', -0.75, 0.2, -5.25, 2],
    ['Wall', -1.5, 0.2, -6, 1],
  ]);
});

test('stairs and ramps rise away from the player, also at the edge of a floor', () => {
  const { me, game, world } = sandbox;
  const floor = world.objectDefinitions.get('fixtures.floor');
  for (const z of [0, -3, -6]) world.objects.create(floor, { position: [0, 3.1, z] });
  me.body().placeOnGround({ x: 0, y: 3.2, z: 0 });
  game.step(0.1);
  for (const piece of ['stairs', 'ramp']) {
    me.select(`object:fixtures.${piece}`);
    me.clickAt([0, 3.2, -6]);
    expect([pieces().length, pieces().at(-1)?.at(-1)], piece).toEqual([4, 2]);
    me.command('free.undo');
  }
});

test.each([0, -0.3])(
  'stairs that are longer than the floor aimed at reach onto the next one, not out of the house: slope %d',
  async (rise) => {
    await useSlope(rise);
    build('floor', [0, 0], [0, sandbox.world.map.heightAt(0, -6), -6]);
    const top = Number(pieces()[0]?.[2]) + 0.2;
    build('floor', [0, 0], [0, top, -7.4]);
    build('stairs', [0, 0], [1, top, -5.2], [-1, top, -10.2]);
    const stairs = pieces().slice(2);
    expect(stairs.map(([name, x, , z]) => [name, x, z])).toEqual([
      ['Stairs', 0.75, -6.75],
      ['Stairs', -0.75, -8.25],
    ]);
  },
);

test('a wall upstairs reaches over the place above the stairs if that end of a narrow floor is aimed at', () => {
  const { me, game, world } = sandbox;
  for (const [piece, position] of [
    ['wall', [0, 1.6, -1.5]],
    ['wall', [3, 1.6, -1.5]],
    ['floor', [3, 3.1, 0]],
    ['floor-narrow', [0.75, 3.1, 0]],
  ] as const) {
    const turn = piece === 'floor-narrow' ? Math.PI / 2 : 0;
    world.objects.create(world.objectDefinitions.get(`fixtures.${piece}`), {
      position,
      rotation: [0, turn, 0],
    });
  }
  me.body().placeOnGround({ x: 2, y: 3.2, z: 0.5 });
  game.step(0.1);
  me.select('object:fixtures.wall');
  me.clickAt([0.3, 3.2, -1.3]);
  expect(pieces().at(-1)).toEqual(['Wall', 0, 3.2, -1.5, 2]);
});

test('stairs are refused through a wall, but may touch it', () => {
  build('wall', [0, 0], [0, 0, -6]);
  sandbox.me.select('object:fixtures.stairs');
  // The wall stands within one step, and half in each of two.
  for (const z of [-4.5, -5.25]) {
    expect(sandbox.me.clickAt([0, 0, z])).toBe('Something is built here already');
  }
  expect(sandbox.me.clickAt([0, 0, -3.6])).toBeUndefined();
  expect(pieces().at(-1)).toEqual(['Stairs', 0, 0, -3.75, 2]);
});

test('what is fixed hangs on the wall that is aimed at, and what is loose is refused there', () => {
  const { world, me } = sandbox;
  build('wall', [0, 0], [0, 0, -6]);
  const wallFace = -5.9;
  for (const [id, x, y, inFront] of [
    ['object:fixtures.lamp-wall', -1, 1.9, 0],
    ['object:fixtures.switch', -0.3, 1.2, 0],
    ['object:engine.button', 0.4, 1.2, 0],
    // No lower than on the ground, and no further back than the wall.
    ['object:engine.button', 1, 0.05, 0],
    ['object:engine.button', -1, 0, 0.05],
  ] as const) {
    me.select(id);
    me.clickAt([x, y, wallFace + inFront]);
    const { definition, position, rotation } = world.objects.inspect(world.objects.all().at(-1)!);
    const [, height, depth] = definition.size;
    const centre = [x, Math.max(y, height / 2), wallFace + depth / 2];
    expect(position, id).toEqual(centre.map((metres) => expect.closeTo(metres, 1)));
    expect(Math.cos(rotation[1]), id).toBeCloseTo(-1);
  }
  me.select('object:engine.crate');
  expect(me.clickAt([0, 1.5, wallFace])).toBe('Too close to a wall');
  build('fence', [6, 0], [6, 0, -6]);
  for (const [piece, height] of [
    ['chair', 0.7],
    ['board', 1.05],
  ] as const) {
    me.select(`object:fixtures.${piece}`);
    expect(me.clickAt([6, height, -6]), piece).toBe('Too close to a wall');
  }
});

test('what is fixed stands on a floor, and hangs below a ceiling', () => {
  const { world, me } = sandbox;
  const floor = world.objectDefinitions.get('fixtures.floor');
  for (const y of [0.1, 3.1]) world.objects.create(floor, { position: [0, y, -3], rotation: [0, 0, 0] });
  me.select('object:fixtures.lamp-wall');
  for (const y of [0.2, 3]) me.clickAt([0, y, -3]);
  const [, , standing = [], hanging = []] = pieces();
  expect(standing[2]).toBeCloseTo(0.2, 1);
  expect(Number(hanging[2]) + 0.35).toBeCloseTo(3, 1);
});

test('a room on a floor that is off the grid lines up with it', () => {
  const { world } = sandbox;
  const floor = world.objectDefinitions.get('fixtures.floor');
  world.objects.create(floor, { position: [0.4, 0.1, -6.3], rotation: [0, 0, 0] });
  build('wall-door', [0, 0], [0.5, 0.2, -5]);
  build('door', [0, 0], [0.5, 0.2, -5]);
  build('post', [0, 0], [1.7, 0.2, -5]);
  expect(pieces().slice(1)).toEqual([
    ['Wall with doorway', 0.4, 0.2, -4.8, 2],
    ['Front door', 0.4, 0.2, -4.8, 2],
    ['Post', 1.9, 0.2, -4.8, 2],
  ]);
});

/** Makes pieces part of the map. */
function addToMap(...placed: (readonly [piece: string, position: Vector3Tuple])[]): void {
  const { world } = sandbox;
  for (const [piece, position] of placed) {
    const definition = world.objectDefinitions.get(`fixtures.${piece}`);
    const solids = solidsOf({ definition, position, rotation: [0, 0, 0], released: false });
    if (solids) insertSolids(world.map, solids);
  }
}

test("a door fits in a doorway of the map's own, off the grid", () => {
  addToMap(['floor', [0.4, 0.1, -6.3]], ['wall-door', [0.4, 1.6, -4.8]]);
  build('door', [0, 0], [0.6, 0.2, -5]);
  expect(pieces()).toEqual([['Front door', expect.closeTo(0.4), 0.2, expect.closeTo(-4.8), 2]]);
});

test("a floor of the map's own continues outside the wall on its edge", () => {
  addToMap(['wall', [0.4, 1.6, -4.8]], ['floor', [0.4, 0.1, -6.3]]);
  build('floor', [0, 0], [0.6, 0.1, -4.7]);
  expect(pieces()).toEqual([['Floor', expect.closeTo(0.4), 0, expect.closeTo(-3.3), 2]]);
});

test('a saved building can be continued, wherever its builder looked from', () => {
  const { world, me } = sandbox;
  build('floor', [0, 0], [0, 0, -6]);
  const saved = captureAssembly(world.objects, world.objects.all());
  me.command('free.undo');
  world.assemblyDefinitions.define('test', 'test.floor', saved);
  onTestFinished(spawnRegistry.capture());
  registerAssemblySpawn('test.floor', saved);
  me.select('assembly:test.floor');
  me.clickAt([4, 0, -7]);
  me.select('object:fixtures.wall');
  me.clickAt([3.8, 0.2, -5.7]);
  const [floor, wall] = world.objects.all().map((handle) => world.objects.inspect(handle));
  const [x = 0, , z = 0] = floor?.position ?? [];
  expect(isQuarterTurn(floor?.rotation[1])).toBe(true);
  expect(wall?.position).toEqual([expect.closeTo(x), expect.anything(), expect.closeTo(z + 1.5)]);
});

test('the gravity tool lays a floor beside another, and straightens a piece that was turned', () => {
  const { me } = sandbox;
  build('floor', [0, 0], [0, 0, -6], [-6, 0, -6]);
  build('wall', [0, 0], [6, 0, -6]);
  me.choose('grab');
  me.clickAt([-6, 0.15, -5]);
  me.clickAt([0.2, 0.2, -4.7]);
  me.clickAt([6, 1, -5.9]);
  me.rotate(-150, 20);
  me.clickAt([6, 0, -9]);
  expect(pieces().map((piece) => piece.slice(0, 4))).toEqual([
    ['Floor', 0, 0, -6],
    ['Floor', 0, 0, -3],
    ['Wall', 6, 0, -9],
  ]);
  const rotation = sandbox.world.objects.inspect(sandbox.world.objects.all()[2]!).rotation;
  expect(rotation.map((angle) => Math.abs(Math.sin(2 * angle)) < 1e-6)).toEqual([true, true, true]);
  expect(Math.abs(Math.sin(rotation[1]))).toBeCloseTo(1);
});

test('the gravity tool moves a piece along the grid, but not into another', () => {
  const { me } = sandbox;
  build('wall', [0, 0], [0, 0, -6], [-4.5, 0, -6]);
  me.choose('grab');
  me.clickAt([0, 1.5, -6]);
  expect(me.clickAt([-3, 0, -5.8])).toBe('Something is built here already');
  me.clickAt([3.2, 0, -4.3]);
  expect(pieces()).toEqual([
    ['Wall', 3, 0, -4.5, 2],
    ['Wall', -4.5, 0, -6, 2],
  ]);
});

/** A map whose ground rises towards +Z, by this many metres for each row of heights. */
async function useSlope(rise: number): Promise<void> {
  const terrain = newMap({ size: 128 }).data.terrain;
  const heights = terrain.heights.map((_, n) => rise * Math.floor(n / terrain.width));
  sandbox = await createSandbox({ mapData: { terrain: { ...terrain, heights } } });
}

test.each([
  ['wall-low', 'from outside', 0, 6],
  ['wall', 'on a slope, from inside', 0.8, -0.5],
] as const)('a floor covers the space within pieces like "%s" %s', async (piece, _, rise, from) => {
  await useSlope(rise);
  const { world } = sandbox;
  const wall = world.objectDefinitions.get(`fixtures.${piece}`);
  const ground = world.map.heightAt(0, 0);
  const [, height] = wall.size;
  for (const side of [0, 1, 2, 3]) {
    const yaw = (side * Math.PI) / 2;
    const position = [1.5 * Math.sin(yaw), ground + height / 2, 1.5 * Math.cos(yaw)] as const;
    world.objects.create(wall, { position, rotation: [0, yaw, 0] });
  }
  build('floor', [0, from], [0.3, ground + height - 0.1, 1.5 + 0.1 * Math.sign(from)]);
  expect(pieces()[4]).toEqual(['Floor', 0, expect.closeTo(ground + height, 2), 0, expect.anything()]);
});

test('fences and posts on a slope stand on the ground, wherever it is aimed at', async () => {
  await useSlope(1);
  const { map } = sandbox.world;
  for (const [piece, x, z] of [
    ['fence', -6, 0.7],
    ['fence', 0, 1],
    ['post', 6, 0.7],
  ] as const) {
    build(piece, [x, z - 4], [x, map.heightAt(x, z), z]);
  }
  expect(pieces()).toHaveLength(3);
  for (const [, x, base, z] of pieces() as [string, number, number, number][]) {
    expect(base).toBeCloseTo(map.heightAt(x, z), 2);
  }
});

test('floors on a slope lie clear of the ground, and continue above it', async () => {
  await useSlope(2.4);
  const { map } = sandbox.world;
  // From uphill, and then at the edge of the first floor there.
  build('floor', [0, 7], [0, map.heightAt(0, 0), 0], [0, map.heightAt(0, 1.5), 1.3]);
  expect(pieces().map(([, x, , z]) => [x, z])).toEqual([
    [0, 0],
    [0, 3],
  ]);
  for (const [, , base, z] of pieces() as [string, number, number, number][]) {
    const highest = map.heightAt(0, z + 1.5);
    expect([base < highest, highest < base + 0.2]).toEqual([true, true]);
  }
});
