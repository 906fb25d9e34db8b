import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { readKeyboardLayout } from '#client/bindings/keyNames.ts';
import { input } from '#client/input/deviceInput.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { type BufferGeometry, MathUtils, type Mesh, Texture, TextureLoader, Vector3 } from '#scene/three.ts';
import { coastGeometry, groundGeometry } from '#simulation/map/document/documentGround.ts';
import { terrainTriangles } from '#simulation/map/document/documentTerrain.ts';
import { edit } from '../editing/change.ts';
import { members, objectById, selectedObject } from '../editing/selection.ts';
import { pressRight, turnWheel } from '../input/mouse.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { picked, surfaceHit } from '../picking/aim.ts';
import { testWorkshop } from '../testing/testWorkshop.ts';
import { User } from '../testing/user.ts';
import { viewportHint } from './hints.ts';
import { snapDescription } from './snapping.ts';
import { spawnObject } from './spawnObject.ts';

const UP = new Vector3(0, 1, 0);
let workshop: MapWorkshop;
let user: User;

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  workshop = await testWorkshop();
  user = new User(workshop);
});

/** Node can't decode images. */
function readModelsWithoutTextures(): void {
  vi.stubGlobal('self', globalThis);
  const load = vi.spyOn(TextureLoader.prototype, 'load').mockImplementation((_, onLoad) => {
    const texture = new Texture<HTMLImageElement>();
    onLoad?.(texture);
    return texture;
  });
  onTestFinished(() => {
    load.mockRestore();
    vi.unstubAllGlobals();
  });
}

const wheel = (deltaY: number, altKey = false) =>
  turnWheel(workshop, { deltaY, deltaMode: 1, timeStamp: 0, altKey, ctrlKey: false, metaKey: false });

describe('Spawn', () => {
  /** What a click would place at the aimed point. */
  function spawned(asset: string, yaw: number, at: Vector3Tuple, eye: Vector3Tuple): MapObject {
    workshop.tools.spawn.placement.chooseAsset(asset);
    workshop.tools.spawn.placement.yaw = yaw;
    user.aim(at, eye);
    const hit = surfaceHit(workshop);
    if (!hit) throw new Error('No surface');
    return spawnObject(workshop, hit, false, 'new').object;
  }

  test('a floor whose side is aimed at carries a wall on its edge, and has the next floor beside it', async () => {
    await user.add({ id: 'floor', position: [0, 2.1, 0], size: [3, 0.2, 3] });
    const spot = (asset: string, at: Vector3Tuple, eye: Vector3Tuple) =>
      spawned(`construction:${asset}`, 0, at, eye).position;
    expect(spot('wall', [0.3, 2.06, 1.5], [0.3, 3.5, 9])).toEqual([0, expect.closeTo(3.61), 1.5]);
    expect(spot('floor', [1.5, 2.06, 0.3], [9, 3.5, 0.3])).toEqual([3, expect.closeTo(2.1), 0]);
  });

  test("a post on a corner and a terrace fit a floor whose side is behind a wall's foot", async () => {
    readModelsWithoutTextures();
    await user.add({ id: 'floor', position: [0, 2.11, 0], size: [3, 0.2, 3] });
    const wall = spawned('construction:wall', 0, [0.3, 2.06, 1.5], [0.3, 3.5, 9]);
    await user.add({ ...wall, id: 'wall' });
    const spot = (asset: string, x: number) =>
      spawned(`construction:${asset}`, 0, [x, 2.12, 1.6], [x, 3.5, 9]).position;
    expect(spot('post', 1.4)).toEqual([1.5, expect.closeTo(3.62), 1.5]);
    expect(spot('floor', 0.3)).toEqual([0, expect.closeTo(2.11), 3]);
  });

  test('a floor behind a ramp is level with its top', async () => {
    readModelsWithoutTextures();
    await user.add({
      id: 'ramp',
      type: 'prop',
      asset: 'construction:ramp',
      position: [0, 2.75, 0],
      size: [3, 1.5, 4.5],
      yaw: Math.PI / 2,
    });
    const floor = spawned('construction:floor', 0, [-2.25, 2.9, 0.1], [-9, 3.5, 0.1]);
    expect(floor.position).toEqual([expect.closeTo(-3.75), expect.closeTo(3.4), expect.closeTo(0)]);
  });

  test.each([
    ['beside', ['floor', 'floor-narrow', 'panel-large', 'board', 'ramp', 'roof']],
    ['on', ['table', 'bed', 'stairs']],
  ])('whatever its turn, %s an oblong floor whose side is aimed at: %j', async (where, pieces) => {
    const floor: Vector3Tuple = [4, 0.2, 2];
    // Off the grid of most pieces.
    const centre = new Vector3(0.3, 2.1, -0.2);
    for (const [floorTurn, piece, turn] of [90, 30].flatMap((floorTurn) =>
      pieces.flatMap((piece) => [0, 90].map((turn) => [floorTurn, piece, turn] as const)),
    )) {
      const yaw = MathUtils.degToRad(floorTurn);
      const id = `${piece}-${floorTurn}-${turn}`;
      await user.add({ id, position: centre.toArray(), size: floor, yaw });
      const onMap = (...place: Vector3Tuple) =>
        new Vector3(...place).applyAxisAngle(UP, yaw).add(centre).toArray();
      for (const [axis, at, eye] of [
        [0, onMap(2, -0.04, 0.2), onMap(10, 1.4, 0.2)],
        [2, onMap(-0.2, -0.04, -1), onMap(-0.2, 1.4, -9)],
      ] as const) {
        const { position, size } = spawned(`construction:${piece}`, floorTurn + turn, at, eye);
        const place = new Vector3(...position).sub(centre).applyAxisAngle(UP, -yaw);
        const half = ((turn === 0) === (axis === 0) ? size[0] : size[2]) / 2;
        const edge = floor[axis] / 2;
        const [out, bottom] = where === 'beside' ? [edge + half, -0.1] : [Math.max(0, edge - half), 0.11];
        const placed = [Math.abs(place.getComponent(axis)), place.y - size[1] / 2];
        expect(placed, id).toEqual([expect.closeTo(out), expect.closeTo(bottom)]);
      }
      await user.press('Ctrl+KeyZ');
    }
  });

  test("a door stands in the middle of a floor's side, and in the doorway of a wall that is aimed at", async () => {
    readModelsWithoutTextures();
    // Off the grid.
    await user.add({ id: 'floor', position: [0.3, 2.1, -0.2], size: [3, 0.2, 3] });
    const place = (asset: string, ...at: Vector3Tuple) => spawned(asset, 180, at, [at[0], 3.5, 9]);
    const doorway = [0.3, expect.closeTo(3.31), 1.3];
    expect(place('template/fixtures.door', 0.5, 2.1, 1.3).position).toEqual(doorway);

    const wall = place('construction:wall-door', 0.5, 2.1, 1.3);
    await user.add({ ...wall, id: 'wall' });
    const aims: Record<string, Vector3Tuple> = {
      foot: [0.1, 2.1, 1.4],
      threshold: [0.6, 2.2, 1.3],
      pier: [1.5, 3, 1.4],
      opening: [0.4, 3, 1.3],
    };
    for (const door of ['template/fixtures.door', 'template/fixtures.wooden-door', 'construction:door']) {
      for (const [part, at] of Object.entries(aims)) {
        expect(place(door, ...at).position, `${door}, ${part}`).toEqual(doorway);
      }
    }
    // Only one door fits in.
    await user.add({ ...place('template/fixtures.door', 0.1, 2.1, 1.4), id: 'door' });
    expect(place('template/fixtures.door', 1.5, 3, 1.4).position).not.toEqual(doorway);
  });

  test('trees stand in a hillside where it is aimed at, and floors lie above that point, clear of it', async () => {
    const { width, heights } = workshop.document.data.terrain;
    const samples = heights.map((_, index) => ({ index, height: (index % width) / 2 }));
    await edit(workshop, { action: 'terrain', samples });
    const bottom = ({ position, size }: MapObject) => position[1] - size[1] / 2;
    const [tree, floor] = ['props:pine', 'construction:floor'].map((asset) =>
      spawned(asset, 0, [0, 18, 0], [0, 30, 9]),
    ) as [MapObject, MapObject];
    expect([tree.position[0], bottom(tree)]).toEqual([0, expect.closeTo(18)]);
    expect(floor.position[0]).toBe(0);
    expect(bottom(floor)).toBeCloseTo(18 + floor.size[0] / 2 / 2, 1);

    // A road that is wider than the hill.
    const hill = heights.map((_, index) => ({
      index,
      height: Math.max(0, 3 - Math.abs((index % width) - 32) / 2),
    }));
    await edit(workshop, { action: 'terrain', samples: hill });
    const road = spawned('roads:road-straight', 0, [4, 3, 0], [4, 20, 9]) as MapObject;
    expect(bottom(road)).toBeCloseTo(5.01);
  });

  test('rests objects on floors and against walls, snapped, raised and turned', async () => {
    const { world } = workshop;
    expect(snapDescription(workshop)).toBe(
      'block: 50 cm placement steps · Alt temporarily bypasses snapping',
    );
    user.aim([1.2, 2, -3.1]);
    await user.click();
    expect(selectedObject(workshop)).toMatchObject({
      label: 'Block',
      position: [1, 2.51, -3],
      size: [3, 1, 3],
    });
    expect(world?.groundHeight(1, -3)).toBeCloseTo(3.01);

    workshop.tools.spawn.placement.chooseAsset('door');
    await user.press('BracketLeft');
    expect(workshop.status).toBe('Placement rotation: 345°. Click to place.');
    workshop.tools.spawn.placement.yaw = 90;
    wheel(-1);
    // As the hint says, also with a free cursor.
    input.lockless = false;
    wheel(1, true);
    input.lockless = true;
    expect(viewportHint(workshop)).toContain('Height +0.09 m');
    user.aim([2.5, 2.6, -3], [9, 4, -3]);
    await user.click();
    expect(selectedObject(workshop)).toMatchObject({
      position: [2.585, expect.closeTo(2.69), -3],
      size: [1, 2.1, 0.15],
    });
    expect(workshop.world).toBe(world);
    expect(world?.doors.list).toHaveLength(1);
    expect(workshop.tools.spawn.placement.previewHeight).toBe(0);
  });

  test('spawn markers become spawn points where they stand, on any floor or under a new hill', async () => {
    await user.add(
      { id: 'floor', position: [10, 4.9, 0], size: [6, 0.2, 6] },
      { id: 'step', position: [0, 2.3, -4], size: [3, 0.6, 3] },
      { id: 'buried', type: 'spawn', position: [-9, 0, 0] },
    );
    workshop.tools.spawn.placement.chooseAsset('spawn');
    for (const target of [
      [0, 2, 0],
      [10, 5, 0],
    ] as const) {
      user.aim([...target]);
      await user.click();
    }
    workshop.playtestMode = 'empty';
    await workshop.run('play');
    expect(workshop.world?.map.spawnPoints.map((spot) => spot.toArray())).toEqual([
      [-9, 2, 0],
      [0, 2, 0],
      [10, 5, 0],
    ]);
  });

  test('refuses with a sentence and leaves the map alone', async () => {
    const refusals = [
      [[0, 90, -9], {}, 'Aim at a map surface within 300 meters.'],
      [[31.5, 2, 0], {}, 'Preview extends outside map bounds'],
      [[0, 2, 0], { scale: 0 }, 'Invalid spawn rotation or scale'],
      [[0, 2, 0], { asset: 'template/gone' }, 'Door template unavailable'],
      [[0, 2, 0], { asset: 'gone:chair' }, 'Missing or unsupported Creator model: gone:chair'],
    ] as const;
    for (const [target, fields, status] of refusals) {
      Object.assign(workshop.tools.spawn.placement, fields);
      user.aim([...target], [target[0], 9, 6]);
      await user.click();
      expect([workshop.status, workshop.editor.dirty]).toEqual([status, false]);
    }
  });

  test("places an addon's door template at its scale", async () => {
    const template = {
      label: 'Gate',
      color: 0,
      size: [2, 1, 0.1],
      components: { door: { hinge: 'right' } },
    };
    workshop.world?.objectDefinitions.define('farm', 'farm.gate', template);
    Object.assign(workshop.tools.spawn.placement, { asset: 'template/farm.gate', scale: 2 });
    user.aim([0, 2, 0]);
    await user.click();
    expect(workshop.status).toMatch(/^Workshop door placed/);
    expect(selectedObject(workshop)).toMatchObject({
      label: 'Gate',
      size: [4, 2, 0.2],
      properties: { hinge: 'right' },
    });
  });
});

describe('Gravity', () => {
  test('moves and turns a selection as one undo step, never off the map', async () => {
    await user.add({ id: 'a', position: [0, 2.5, 0] }, { id: 'b', position: [2, 2.5, 0] });
    await user.press('Digit2');
    user.aim([0, 3, 0]);
    await user.click();
    user.aim([2, 3, 0]);
    await user.click({ shiftKey: true });
    const before = workshop.document;
    user.aim([30, 2, 0]);
    await user.click();
    user.aim([0, 3, 0]);
    await user.click();
    expect(workshop.document).toBe(before);

    for (let turn = 0; turn < 6; turn++) await user.press('BracketRight');
    user.aim([10, 2, 10]);
    await user.click();
    expect(objectById(workshop, 'b')).toMatchObject({
      position: [10, 2.51, 8],
      yaw: expect.closeTo(Math.PI / 2),
    });
    expect([workshop.world?.groundHeight(2, 0), workshop.world?.groundHeight(10, 8)]).toEqual([
      2,
      expect.closeTo(3.01),
    ]);
    await user.press('Ctrl+KeyZ');
    expect(workshop.document).toEqual(before);
    pressRight(workshop);
    expect([workshop.status, members(workshop)]).toEqual(['Transform cancelled.', []]);
  });

  test('a house that is moved by its roof stands on the ground, whatever stands lower beside it', async () => {
    await user.add(
      { id: 'house', position: [0, 3.5, 0], size: [3, 3, 3] },
      { id: 'roof', position: [0, 5.5, 0] },
      { id: 'garden', position: [4, 1.8, 0] },
    );
    await user.press('Digit2');
    const targets: Vector3Tuple[] = [
      [0, 6, 0],
      [1.2, 5, 1],
      [4, 2.3, 0],
    ];
    for (const [index, target] of targets.entries()) {
      user.aim(target);
      await user.click({ shiftKey: index > 0 });
    }
    expect(members(workshop)).toEqual(['roof', 'house', 'garden']);
    user.aim([10, 2, 10]);
    await user.click();
    expect(objectById(workshop, 'house')?.position).toEqual([10, 3.51, 10]);
  });

  test('says why it moves nothing', async () => {
    await user.add({ id: 'a', position: [0, 2.5, 0] });
    await user.press('Digit2');
    user.aim([0, 3, 0]);
    await user.click();
    const refusals: Record<string, string> = {};
    const refuse = async (why: string, target: Vector3Tuple, eye?: Vector3Tuple) => {
      user.aim(target, eye);
      await user.click();
      refusals[why] = workshop.status;
    };
    await refuse('outside', [31.9, 2, 0]);
    await refuse('sky', [0, 90, -9], [0, 9, 6]);
    expect(refusals).toEqual({
      outside: 'Preview extends outside map bounds',
      sky: 'Aim at a map surface within 300 meters.',
    });
  });

  test('a free cursor selects what is clicked, and turns it at once', async () => {
    await user.add({ id: 'a', position: [0, 2.5, 0] }, { id: 'b', position: [4, 2.5, 0] });
    await user.press('Digit2');
    input.lockless = false;
    expect(viewportHint(workshop)).toMatch(/^Right click enters the world/);
    const selected: unknown[] = [];
    for (const x of [0, 4, 8, 4]) {
      user.aim([x, x === 8 ? 2 : 3, 0]);
      await user.click();
      selected.push(workshop.selected);
    }
    expect(selected).toEqual(['a', 'b', undefined, 'b']);
    expect(viewportHint(workshop)).toMatch(/^A free cursor can't move the selection/);
    await user.press('BracketRight');
    expect(objectById(workshop, 'b')?.yaw).toBeCloseTo(MathUtils.degToRad(15));
  });

  test('picks markers, a swung door where it is, and a mesh only by its triangles', async () => {
    const geometry = { positions: [-0.5, 0, -0.5, -0.5, 0, 0.5, 0.5, 0, -0.5] };
    await user.add(
      { id: 'point', type: 'point', position: [5, 1.9, 5], size: [1, 0.1, 1], properties: { name: 'a' } },
      { id: 'door', type: 'door', position: [0, 3, 0], size: [2, 2, 0.2], properties: { swing: 'fixed' } },
      { id: 'mesh', type: 'mesh', position: [-10, 4, 0], size: [4, 1, 4], geometry },
    );
    const door = workshop.world?.doors.require('door');
    workshop.world?.doors.setOpen('door', true);
    user.wait(1);
    const at = (x: number, y: number, z: number) => {
      user.aim([x, y, z], [x, y + 8, z + 1]);
      return picked(workshop);
    };
    expect([at(5, 2, 5), at(0.5, 4, 0), at(door?.pos.x ?? 0, 4, door?.pos.z ?? 0)]).toEqual([
      'point',
      undefined,
      'door',
    ]);
    expect([at(-11, 4, -1), at(-9, 4, 1)]).toEqual(['mesh', undefined]);
  });
});

describe('Terrain', () => {
  const groundMesh = () => workshop.stage.scene.getObjectByName('authoring-terrain') as Mesh;
  const ground = () => groundMesh().geometry;
  /** Compares the rewritten ground and its coast with new ones built from the document. */
  function expectGroundToMatch(): void {
    const { terrain } = workshop.editor.snapshot().data;
    const [coast] = groundMesh().children as Mesh[];
    expectSame(ground(), groundGeometry(terrain, terrainTriangles(terrain).vertices));
    expectSame(coast?.geometry, coastGeometry(terrain));
  }
  function expectSame(geometry: BufferGeometry | undefined, fresh: BufferGeometry): void {
    for (const [name, { array }] of Object.entries(fresh.attributes)) {
      const shown = geometry?.getAttribute(name).array ?? [];
      expect([
        name,
        shown.length,
        array.findIndex((value: number, at: number) => value !== shown[at]),
      ]).toEqual([name, array.length, -1]);
    }
  }
  async function stroke(x: number, z: number, seconds: number, ...keys: string[]): Promise<void> {
    user.aim([x, 2, z], [x, 30, z + 4]);
    for (const key of keys) input.down.add(key);
    await user.click();
    user.wait(seconds, ...keys);
    await user.release();
  }
  beforeEach(() => user.press('Digit3'));

  test('a held stroke is stamped ten times a second at most, and is one undo step', async () => {
    const { world } = workshop;
    await stroke(0, 0, 1);
    expect(world?.map.heightAt(0, 0)).toBeCloseTo(2 + 9 * 0.25, 1);
    await stroke(20, 20, 0, 'ShiftLeft');
    expect(world?.map.heightAt(20, 20)).toBeCloseTo(1.75);
    expectGroundToMatch();
    await user.press('KeyN');
    user.wait(0);
    const ray = { origin: { x: 0, y: 10, z: 0 }, dir: { x: 0, y: -1, z: 0 } };
    user.wait(0.1);
    expect(world?.physics?.rw.castRay(ray as never, 20, true)?.timeOfImpact).toBeCloseTo(10 - 4.25, 1);
    for (let undo = 0; undo < 2; undo++) await user.press('Ctrl+KeyZ');
    expect([workshop.editor.dirty, world?.map.heightAt(0, 0), workshop.world === world]).toEqual([
      false,
      2,
      true,
    ]);
    expectGroundToMatch();
  });

  test.each(['raise', 'lower'] as const)(
    'the brush "%s" works where it is held, also seen from afar',
    async (brush) => {
      Object.assign(workshop.tools.terrain.settings, { brush });
      user.aim([-14, 2, -14], [8, 8.6, 14]);
      await user.click();
      user.wait(3);
      await user.release();
      const { heights, width, cell, origin } = workshop.document.data.terrain;
      const changes = heights.map((height) => Math.abs(height - 2));
      const middle = changes.indexOf(Math.max(...changes));
      const [x, z] = [origin[0] + (middle % width) * cell, origin[2] + Math.floor(middle / width) * cell];
      expect([x, z]).toEqual([-14, -14]);
    },
  );

  test('one stroke levels a hill, also what was behind its front', async () => {
    await stroke(0, 0, 3);
    Object.assign(workshop.tools.terrain.settings, { brush: 'flatten' });
    const eye: Vector3Tuple = [0, 14, 25];
    user.aim([0, 8, 0], eye);
    await user.click();
    for (const z of [0, -3, -6]) {
      user.aim([0, 3, z], eye);
      user.wait(2);
    }
    await user.release();
    expect(Math.max(...workshop.document.data.terrain.heights)).toBeLessThan(2.5);
  });

  test('Shift that stays held lowers in the next stroke too', async () => {
    input.down.add('ShiftLeft');
    for (let count = 0; count < 2; count++) await stroke(0, 0, 0);
    expect(workshop.world?.map.heightAt(0, 0)).toBeCloseTo(1.5);
  });

  test('Escape drops a stroke and its preview', async () => {
    user.aim([0, 2, 0]);
    await user.click();
    expect(
      Math.max(
        ...ground()
          .getAttribute('position')
          .array.filter((_, at) => at % 3 === 1),
      ),
    ).toBe(2.25);
    await user.press('Escape');
    await user.release();
    expect(workshop.editor.dirty).toBe(false);
    expectGroundToMatch();
  });

  test('a quick stroke paints a road without gaps, but not where the brush was off the ground', async () => {
    Object.assign(workshop.tools.terrain.settings, { brush: 'paint', radius: 2.1, surface: 'dirt' });
    const eye: Vector3Tuple = [0, 20, 20];
    user.aim([-20, 2, 0], eye);
    await user.click();
    const stampAt = (target: Vector3Tuple) => {
      user.aim(target, eye);
      user.wait(0.12);
    };
    stampAt([-5, 2, 0]);
    stampAt([0, 90, 0]);
    // It ends where the button is released, also between two stamps.
    user.aim([20, 2, 0], eye);
    await user.release();
    const { paint = [], width } = workshop.document.data.terrain;
    const row = paint.slice(32 * width, 33 * width).map((surface) => (surface === 'dirt' ? '#' : '.'));
    expect(row.join('')).toMatch(/^\.{10}#{20}\.{20}#{5}\.{10}$/);
  });

  test('a stroke past the top of a hill paints what is seen, not the ground that the hill hides', async () => {
    await stroke(0, 0, 3);
    Object.assign(workshop.tools.terrain.settings, { brush: 'paint', radius: 1.1, surface: 'dirt' });
    const eye: Vector3Tuple = [0, 20, 20];
    user.aim([0, 8, 2], eye);
    await user.click();
    user.aim([0, 2, -16], eye);
    await user.release();
    const { paint = [], width } = workshop.document.data.terrain;
    const column = paint.filter((_, index) => index % width === 32);
    expect(column.flatMap((surface, row) => (surface === 'dirt' ? row - 32 : []))).toEqual([
      -17, -16, -15, 1, 2,
    ]);
  });

  test('paints, places water and draws land past the edge', async () => {
    Object.assign(workshop.tools.terrain.settings, { brush: 'paint', radius: 1.1, surface: 'sand' });
    await stroke(0, 0, 0);
    await stroke(9, 9, 0);
    expect(workshop.document.data.terrain.paint?.filter((surface) => surface === 'sand')).toHaveLength(10);
    await stroke(31, 9, 0);
    expectGroundToMatch();

    Object.assign(workshop.tools.terrain.settings, { brush: 'water', radius: 0.5 });
    await stroke(0, 0, 0);
    expect(workshop.status).toBe('Check the brush radius, strength and height.');
    workshop.tools.terrain.settings.radius = 6;
    await stroke(0, 0, 0);
    expect(workshop.document.data.water).toMatchObject([{ width: 12, depth: 12, level: 2 }]);

    workshop.tools.terrain.settings.brush = 'extend';
    await stroke(36, 0, 0);
    expect([workshop.status, workshop.world?.map.heightAt(36, 0)]).toEqual([
      expect.stringMatching(/^Land drawn/),
      2,
    ]);
    await user.press('Ctrl+KeyZ');
    expect(workshop.document.data.bounds.maxX).toBe(32);
    expectGroundToMatch();
  });
});

test('noclip passes a wall, flight and walking stop at it, and the tool menu holds still', async () => {
  await user.add({ id: 'wall', position: [0, 5, -3], size: [20, 6, 0.1] });
  const reached = async (movement: string): Promise<number | undefined> => {
    user.aim([0, 4, -9], [0, 4, 0]);
    await workshop.run(movement);
    user.wait(2, 'KeyW', 'ShiftLeft');
    return workshop.world?.player?.pos.z;
  };
  expect(await reached('noclip')).toBeLessThan(-20);
  // Otherwise the hand would stay empty.
  expect(workshop.world?.player?.cooldown).toBe(0);
  expect(await reached('fly')).toBeCloseTo(-2.5, 0);
  expect([await reached('walk'), workshop.world?.player?.pos.y]).toEqual([expect.closeTo(-2.5, 0), 2]);
  expect(await reached('tool-menu')).toBe(0);
});

test('the Properties tool opens the tool menu only while no side panel shows the settings', async () => {
  await user.add({ id: 'a', position: [0, 2.5, 0] });
  await workshop.run('configure');
  user.aim([0, 3, 0]);
  for (const [sidePanels, dialog] of [
    [true, undefined],
    [false, 'tool-menu'],
  ] as const) {
    workshop.sidePanels = sidePanels;
    await user.click();
    expect(workshop).toMatchObject({ selected: 'a', dialog });
  }
});

test('hints and menus name the keys that turn a placement as a French keyboard prints them', async () => {
  const layout = new Map([
    ['BracketLeft', '^'],
    ['BracketRight', '$'],
  ]);
  vi.stubGlobal('navigator', { keyboard: { getLayoutMap: async () => layout } });
  onTestFinished(async () => {
    vi.unstubAllGlobals();
    await readKeyboardLayout();
  });
  await readKeyboardLayout();
  expect(viewportHint(workshop)).toContain('^ / $ rotate');
  expect(workshop.currentTool.help).toContain('^ / $ rotates');
  expect(workshop.action('rotate-left')?.keys).toEqual(['^']);
});
