// The presets, exported and installed in a real world, under the test room's operations and its workbench.
import { beforeEach, expect, test } from 'vitest';
import type { ObjectComponents } from '#content/definitions/objects/objectDefinition.ts';
import { exportObjectFiles } from '#content/projects/objects/exportObjects.ts';
import { OBJECT_PRESETS } from '#content/projects/objects/objectPresets.ts';
import { V } from '#core/vector.ts';
import type { ModeServices } from '#game/services/modeServices.ts';
import { packOf } from '#testing/objectPacks.ts';
import { anglesTo } from '#testing/sandbox/intentPlayer.ts';
import { bundledPackage } from '#testing/testContent.ts';
import { createTestWorld, type TestGame } from '#testing/testWorld.ts';
import { liveStateText } from './objectTestRoom.ts';
import {
  addAssembly,
  addPart,
  joinParts,
  partTemplates,
  placePart,
  removePart,
  wireParts,
} from './roomEdits.ts';
import {
  damageTestObject,
  dropTestObject,
  fireObjectTestShot,
  launchObjectImpact,
  type RoomWorld,
  setupObjectTestRoom,
} from './testOperations.ts';
import { Workbench } from './workbench.ts';

const files = bundledPackage(exportObjectFiles(packOf(...Object.keys(OBJECT_PRESETS))));
let round: TestGame;
let world: RoomWorld;
let game: ModeServices;
beforeEach(async () => {
  round = await createTestWorld({ files });
  world = round.world as RoomWorld;
  ({ game } = world.mode);
  round.player.placeOnGround({ x: 0, y: 0, z: 7 });
});

function place(id: string) {
  for (const handle of game.objects.all()) game.objects.remove(handle);
  const type = `my-objects.${id}`;
  const setup = setupObjectTestRoom(game, type, world.objectDefinitions.get(type), { ground: 0 });
  return { ...setup, state: () => game.objects.inspect(setup.object) };
}
const states = () => game.objects.all().map((handle) => game.objects.inspect(handle));

test('lamps and doors follow the test switch, and the test lamp follows switches and triggers', () => {
  for (const id of ['lamp-2', 'lamp-3', 'door', 'wall-switch', 'switch']) {
    const { object, testSwitch } = place(id);
    game.objects.signal(testSwitch ?? object, 'toggle');
    round.step(1);
    expect(
      states().map(({ on }) => on),
      id,
    ).toEqual([true, true]);
  }
  expect(place('lamp-2').state().position[1], 'a floor lamp stands on the floor').toBeCloseTo(0.745);
  place('trigger');
  const lit = [7, 2].map((z) => {
    round.player.placeOnGround({ x: 0, y: 0, z });
    round.step(0.5);
    return states()[1]?.on;
  });
  expect(lit).toEqual([false, true]);
});

test.each<[string, ObjectComponents]>([
  ['lamp', { light: { type: 'point', color: 0xffffff, intensity: 1, range: 5, on: true } }],
  ['switch', { switch: { initial: true, label: 'Toggle' } }],
])('the first use switches a %s off that starts on', (kind, components) => {
  const id = `bright-${kind}`;
  const definition = { ...world.objectDefinitions.get(`my-objects.${kind}`), components };
  world.objectDefinitions.define('my-objects', `my-objects.${id}`, definition);
  const { object, testSwitch } = place(id);
  const before = states();
  game.objects.signal(testSwitch ?? object, 'toggle');
  expect([...before, ...states()].map(({ on }) => on)).toEqual([true, true, false, false]);
});

test('props fall, block, break, break loose and explode', () => {
  const barrel = place('barrel');
  expect(dropTestObject(game, barrel.object)[1]).toBe(3);
  round.step(3);
  expect(barrel.state().position[1]).toBeLessThan(0.6);
  const wall = place('wall');
  expect(() => dropTestObject(game, wall.object)).toThrow('Movable with physics');
  expect(game.combat.trace({ x: 0, y: 2.3, z: 3 }, { x: 0, y: 0, z: -1 }, 5).blocked).toBe(true);

  const crate = place('breakable-crate');
  expect([25, 35].map((amount) => damageTestObject(game, crate.object, amount))).toEqual([
    { destroyed: false, health: 35 },
    { destroyed: true, health: 0 },
  ]);
  const sign = place('breakaway-sign');
  launchObjectImpact(world, sign.object);
  round.step(1);
  expect(liveStateText(sign.state(), world.time)).toBe('Health: 100 · Broken loose');

  const canister = place('gas-canister');
  const bystander = game.objects.create('engine.crate', { position: [2, 0.5, 0] });
  for (let shot = 0; shot < 20 && game.objects.has(canister.object); shot++) {
    fireObjectTestShot(world, canister.object);
    round.step(0.3);
  }
  expect(game.objects.has(canister.object)).toBe(false);
  round.step(1);
  const { health, position } = game.objects.inspect(bystander);
  expect(health).toBeLessThan(100);
  expect(position[0], 'the blast throws it').toBeGreaterThan(2.3);
});

test('a player who uses the detonator sets off the charge', () => {
  const { objects } = game.assemblies.restore('my-objects.charge-and-detonator', { position: [-1.8, 1, 5] });
  const { player } = round;
  Object.assign(player, anglesTo(player, [0, 1, 5]));
  const interaction = world.objects.interaction(player);
  expect(interaction?.label).toBe('Start charge');
  interaction?.run();
  round.step(1);
  expect(liveStateText(states()[0], world.time)).toBe('Not damageable · Fixed · Timer: fuse 2.0s');
  round.step(2.2);
  expect(objects.map((handle) => game.objects.has(handle))).toEqual([false, true]);
  expect(player.health).toBeLessThan(player.maxHealth);
});

test('the workbench leaves out the installed copies of the objects that are being edited', () => {
  const workbench = new Workbench(game, place('wall'));
  const pack = packOf('lamp', 'door');
  const ids = partTemplates(workbench, pack).map(({ id }) => id);
  expect(ids[0]).toMatch(/^engine\./);
  expect(pack.objects.filter(({ id }) => ids.includes(`my-objects.${id}`))).toEqual([]);
  expect(ids).toContain('my-objects.barrel');
});

test('workbench edits are undone and redone, and a failed one leaves the room as it was', () => {
  const workbench = new Workbench(game, place('wall-switch'));
  const { fields } = workbench;
  const survey = () => [
    states().map(({ position }) => position),
    game.objects.connections().length,
    game.objects.joints().length,
  ];
  fields.template = 'engine.lamp';
  addPart(workbench);
  Object.assign(fields, { position: [0, 3, 1], to: fields.part, jointType: 'rope' });
  placePart(workbench);
  wireParts(workbench);
  joinParts(workbench);
  const built = survey();
  expect(built).toEqual([
    [
      [0, 1, 0],
      [1.5, 1, 0],
      [0, 3, 1],
    ],
    2,
    1,
  ]);

  Object.assign(fields, { part: fields.from, position: [5, 5, 5], frozen: false });
  expect(() => placePart(workbench)).toThrow('can be unfrozen');
  expect(survey()).toEqual(built);
  for (let step = 0; step < 5; step++) workbench.stepHistory('undo');
  expect(survey()).toEqual([
    [
      [0, 1, 0],
      [1.5, 1, 0],
    ],
    1,
    0,
  ]);
  expect(workbench.liveTestObject).toBe(game.objects.all()[0]);
  for (let step = 0; step < 4; step++) workbench.stepHistory('redo');
  expect(survey()).toEqual(built);
  round.step(3);
  expect(new V(...(states()[2]?.position ?? [])).distanceTo(new V(0, 1, 0))).toBeLessThan(3.1);
});

test('a part takes along what is welded to it', () => {
  const workbench = new Workbench(game, place('barrel'));
  const { fields } = workbench;
  const [first, second] = [0, 1].map((x) => game.objects.create('engine.crate', { position: [4 + x, 1, 0] }));
  Object.assign(fields, { from: String(first?.id), to: String(second?.id), part: String(first?.id) });
  joinParts(workbench);
  Object.assign(fields, { position: [4, 0.5, 6], rotation: [0, 90, 0] });
  placePart(workbench);
  round.step(2);
  const { position } = game.objects.inspect(second!);
  expect(position).toEqual([4, 0.5, 5].map((metres) => expect.closeTo(metres, 1)));
});

test('room undo and redo keep the tested object and the chosen parts', () => {
  const workbench = new Workbench(game, place('wall-switch'));
  const { fields } = workbench;
  fields.template = 'engine.crate';
  addPart(workbench);
  const [tested, lamp, crate] = game.objects.all().map(({ id }) => String(id));
  fields.part = String(tested);
  removePart(workbench);
  Object.assign(fields, { part: crate, from: lamp });
  const chosen = () => [workbench.find(fields.part), workbench.find(fields.from), workbench.liveTestObject];
  for (const direction of ['undo', 'redo', 'undo'] as const) {
    workbench.stepHistory(direction);
    const [restoredCrate, restoredLamp, restored = restoredCrate] = game.objects.all().toReversed();
    expect(chosen(), direction).toEqual([restoredCrate, restoredLamp, restored]);
  }
});

test('a full room takes no more, and an overfull one lets parts be removed', () => {
  const workbench = new Workbench(game, place('wall'));
  for (let x = 0; x < 64; x++) game.objects.create('engine.button', { position: [x / 4, 1, 3] });
  removePart(workbench);
  expect(() => addPart(workbench)).toThrow('The assembly workbench supports up to 64 parts');
  removePart(workbench);
  const assembly = world.assemblyDefinitions.get('my-objects.lamp-with-switch');
  expect(() => addAssembly(workbench, assembly)).toThrow('The workbench supports up to 64 parts');
  expect(states()).toHaveLength(63);
});
