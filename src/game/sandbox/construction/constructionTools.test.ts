import { expect, test, vi } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { isVector3Tuple } from '#core/checks.ts';
import { flatDistance } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import type { Physics } from '#simulation/physics/physics.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { anglesTo } from '#testing/sandbox/intentPlayer.ts';
import { createTestWorld, type TestWorldOptions } from '#testing/testWorld.ts';
import { SandboxTools } from '../tools/sandboxTools.ts';
import type { ConstructionAction, ConstructionSettings } from './constructionSettings.ts';
import { type ConstructionTarget, poseOf } from './target.ts';

type Thing = Pick<ConstructionTarget, 'object' | 'body'>;

const DOOR = {
  label: 'Door',
  color: 0,
  size: [1, 2, 0.1],
  physics: { mode: 'fixed' },
  components: { door: {} },
};

/** Things stand in a row, 4 m ahead of the player, who owns them unless told otherwise. */
async function setUp(options?: TestWorldOptions) {
  const { world, player, step } = await createTestWorld(options);
  const physics = world.physics as Physics;
  const participant = world.viewer ?? world.join();
  const [say, canBuild] = [vi.fn(), vi.fn()];
  const heldByOthers = new Set<RigidBody | undefined>();
  const toolsHolding = (body: RigidBody): boolean => heldByOthers.has(body);
  const tools = new SandboxTools({ world, say, canBuild, toolsHolding, spawn() {} }, participant);
  const { construction } = tools;
  player.give('creatorTool');
  player.select('tool');
  tools.setMode('manipulate');
  const aim = (at: Thing | Vector3Tuple): void => {
    Object.assign(player, anglesTo(player, isVector3Tuple(at) ? at : poseOf(at).position.toArray()));
    tools.update();
  };
  return {
    world,
    physics,
    player,
    step,
    tools,
    construction,
    canBuild,
    heldByOthers,
    aim,
    prop(x: number, owner: number | null = participant.id, yaw = 0) {
      const prop = physics.addProp('crate', new V(x, 0, -4), yaw);
      step(0.3);
      return Object.assign(prop, { sandboxOwner: owner ?? undefined });
    },
    object(definition: string | object, x: number, owner: number | null = participant.id) {
      const known = typeof definition === 'string' ? world.objectDefinitions.get(definition) : definition;
      const object = world.objects.require(world.objects.create(known, { position: [x, 1, -4], owner }));
      step(1);
      return { object, body: object.body };
    },
    /** Clicks each in turn, after choosing the action. Returns the last thing said. */
    use(action: ConstructionAction | undefined, ...targets: (Thing | Vector3Tuple)[]): string | undefined {
      if (action) construction.configure(action);
      say.mockClear();
      for (const target of targets) {
        aim(target);
        tools.run({ action: 'manipulate', input: 'use' });
      }
      return say.mock.lastCall?.[1];
    },
  };
}

const CONNECTED = 'Connected. Undo removes this connection.';

test('invalid settings are refused and change nothing', async () => {
  const { construction } = await setUp();
  construction.configure('rope', { length: 100 });
  for (const bad of [{ length: 0.05 }, { length: 101 }, { axis: 'toString' }, { input: 'activate' }]) {
    expect(() => construction.configure('weld', bad as Partial<ConstructionSettings>)).toThrow(
      'Invalid construction settings',
    );
  }
  expect(construction.state()).toMatchObject({ action: 'rope', length: 100 });
});

test('refusals say why, and keep the first endpoint unless it is at fault', async () => {
  const { prop, object, use, construction, heldByOthers } = await setUp();
  const [mine, theirs, trigger, door] = [
    prop(0),
    prop(2, 99),
    object('engine.trigger', -2),
    object(DOOR, -4),
  ];
  expect(use('unfreeze', door)).toBe('Use Release to detach a door before freezing');
  expect(use('unfreeze', object('engine.button', 6))).toMatch(/ always stays where it is put$/);
  expect(use('freeze', trigger)).toBe('This object has no physical body');
  expect(use('wire', trigger, mine)).toMatch(/^Wiring needs a workshop switch/);
  expect(use('weld', mine, [0, 0, 4])).toBe('Aim at a prop or workshop object within 25 meters');
  expect(use(undefined, theirs)).toBe('You can only build with your own spawned objects');
  expect(use(undefined, mine)).toBe('Choose a different second object');
  expect(use(undefined, trigger)).toBe('Both objects need physical bodies');
  expect(construction.state().first?.label).toBe('crate');
  heldByOthers.add(mine.body);
  expect(use(undefined, door)).toBe('First object is unavailable, out of reach, or being held');
  expect([construction.first, construction.history]).toEqual([undefined, []]);
});

test.each(['weld', 'hinge'] as const)(
  'a %s keeps two differently turned parts as they are',
  async (action) => {
    const { prop, use, construction, step } = await setUp();
    const parts = [prop(0, undefined, 0.4), prop(1.5, undefined, 2)];
    const before = parts.map(poseOf);
    construction.configure(action, { axis: 'x' });
    expect(use(undefined, ...parts)).toBe(CONNECTED);
    step(1);
    for (const [n, { position, rotation }] of before.entries()) {
      const now = poseOf(parts[n] as Thing);
      expect(now.position.distanceTo(position) + now.rotation.angleTo(rotation)).toBeLessThan(0.02);
    }
  },
);

test('a switch and its lamp go along with what they are welded to, and stay where they are after undo', async () => {
  const { prop, object, use, step, construction } = await setUp();
  const crate = prop(0);
  const devices = [object('engine.button', 1), object('fixtures.lamp-wall', 2)];
  const places = () => devices.map((device) => poseOf(device).position.x);
  use('weld', ...devices);
  use('weld', devices[0]!, crate);
  const before = places();
  crate.body.applyImpulse({ x: -120, y: 0, z: 0 }, true);
  step(0.5);
  for (const [n, x] of places().entries()) expect(before[n]! - x).toBeGreaterThan(0.2);
  construction.undo();
  const after = devices.map((device) => poseOf(device).position);
  step(1);
  expect(devices.map((device) => poseOf(device).position)).toEqual(after);
});

test('a rope drags its other end along, between props and between objects', async () => {
  const { prop, object, use, step } = await setUp();
  for (const ends of [
    [prop(1), prop(3)],
    [object('engine.crate', -3), object('engine.crate', -1)],
  ] as const) {
    expect(use('rope', ...ends)).toBe(CONNECTED);
    ends[0].body?.setLinvel({ x: 0, y: 3, z: -20 }, true);
    step(1);
    expect(poseOf(ends[1]).position.z).toBeLessThan(-6);
    expect(poseOf(ends[0]).position.distanceTo(poseOf(ends[1]).position)).toBeLessThan(3.1);
  }
});

test('a rope is tied to what is solid, and not to the air in a window or under a table', async () => {
  const { world, object, use } = await setUp();
  object('fixtures.wall-window', -3);
  object('fixtures.wall-door', 3);
  object('fixtures.table', 0);
  expect(use('rope', [-3, 0.3, -4], [4.2, 1, -4])).toBe(CONNECTED);
  expect(use('rope', [0, 0.7, -4], object('engine.crate', 7))).toBe(CONNECTED);
  const near = (...point: Vector3Tuple) => point.map((value) => expect.closeTo(value));
  expect(world.objects.jointList()).toMatchObject([
    { anchorA: near(0, -0.5, 0), anchorB: near(0.559, 0, 0) },
    { anchorA: near(0, 0.33, 0), anchorB: near(0, 0, 0) },
  ]);
});

test('a lamp that is pushed stays on the table that it is tied to', async () => {
  const { object, use, step } = await setUp();
  object('fixtures.table', 0);
  const lamp = object('fixtures.lamp-table', 0);
  const { y } = poseOf(lamp).position;
  expect(use('rope', [0, 0.7, -4], lamp)).toBe(CONNECTED);
  lamp.body?.applyImpulse({ x: 2, y: 0, z: 0 }, true);
  step(1);
  expect(poseOf(lamp).position.y).toBeCloseTo(y, 1);
});

test('a lamp follows its switch from the moment it is wired', async () => {
  const { world, object, use } = await setUp();
  const [button, lamp] = [object('engine.button', 0), object('fixtures.lamp-floor', 2)];
  const { on } = lamp.object;
  expect(use('wire', button, lamp)).toBe(CONNECTED);
  const wired = lamp.object.on;
  world.objects.signal(button.object.handle, 'on');
  expect([on, wired, lamp.object.on]).toEqual([true, false, true]);
  // Another one can be chosen first, since it has a switch of its own.
  const globe = object('fixtures.lamp', 2);
  expect(use('wire', globe, button)).toBe(CONNECTED);
  world.objects.signal(button.object.handle, 'power', false);
  expect([globe, lamp].map((each) => each.object.on)).toEqual([false, false]);
});

test('a wire leads only to what can react, and from what can send', async () => {
  const { world, object, use, construction } = await setUp();
  const onUse = (input: 'activate' | 'power') => ({
    ...DOOR,
    components: { interaction: true },
    behavior: {
      version: 1,
      rules: [{ id: 'ring', event: 'object.used', actions: [{ type: 'emit', input }] }],
    },
  });
  const fuse = {
    ...DOOR,
    components: { timer: { duration: 9 } },
    behavior: {
      version: 1,
      rules: [
        { id: 'light', event: 'object.activated', actions: [{ type: 'startTimer' }] },
        { id: 'cancel', event: 'object.deactivated', actions: [{ type: 'cancelTimer' }] },
      ],
    },
  };
  const [button, drum, lamp, bomb] = [
    object('engine.button', 0),
    object('fixtures.fuel-drum', 1.5),
    object('engine.lamp', 3),
    object(fuse, -2),
  ];
  const [bell, power] = [object(onUse('activate'), -4), object(onUse('power'), -6)];
  const noSender = 'Select a switch or trigger as the first endpoint';
  const noReceiver = 'Second endpoint must be a light, door or switch';
  for (const each of [drum, lamp, bomb]) expect(use('wire', each)).toBe(noSender);
  expect(use('wire', button, drum)).toBe(noReceiver);
  expect(use(undefined, lamp)).toBe(CONNECTED);
  expect(use('wire', bell, lamp)).toBe(
    `"${DOOR.label}" can't turn "Lamp" on and off. Wire it to a switch or trigger`,
  );
  construction.deselect();
  expect([use('wire', bell, bomb), use('wire', power, lamp), use('wire', button, bomb)]).toEqual(
    Array(3).fill(CONNECTED),
  );
  const fuses = ['toggle', 'toggle', 'toggle'].map(() => {
    world.objects.signal(button.object.handle, 'toggle');
    return bomb.object.timers.size;
  });
  expect(fuses).toEqual([1, 0, 1]);
  world.objects.action(button.object.handle, { type: 'emit', input: 'deactivate' });
  expect(bomb.object.timers.size).toBe(0);
});

test('a participant has at most 96 joints, and the world 512', async () => {
  const { world, physics, prop, object, use, construction } = await setUp();
  const [a, b, c] = [prop(0), prop(2), prop(4)];
  const [first, second] = [object('engine.crate', -2), object('engine.crate', -4)];
  for (let n = 0; n < 96; n++) use('rope', a, b);
  expect(use('weld', a, c)).toBe('You have reached your connection limit (96); undo or remove some first');
  physics.removeProp(b);
  expect(construction.jointCount()).toBe(0);
  for (let n = 0; n < 512; n++) world.objects.joint(first.object.handle, second.object.handle);
  expect(use('weld', a, c)).toBe('Construction joint limit reached');
  expect(use('weld', first, second)).toBe('Joint limit reached');
});

test('a rope is refused if it is shorter than the way between two things that welds hold in place', async () => {
  const { prop, use } = await setUp();
  const [frozen, first, second] = [prop(-4), prop(0), prop(4)];
  expect(use('rope', first, second)).toBe(CONNECTED);
  use('weld', first, second);
  expect(use('rope', first, second)).toBe('The rope is too short: welds hold these 4.0 m apart');
  use('freeze', frozen, first);
  expect(use('rope', frozen, second)).toMatch(/^The rope is too short/);
  use('freeze', second);
  expect(use('rope', first, second)).toMatch(/^The rope is too short/);
  expect(use('rope', frozen, second)).toBe(CONNECTED);
});

test('undo goes newest first, skips what is gone, and waits for what is held', async () => {
  const { physics, prop, use, construction, heldByOthers } = await setUp();
  const [a, b, gone] = [prop(0), prop(2), prop(4)];
  use('weld', a, b);
  use('freeze', a, a, gone);
  physics.removeProp(gone);
  heldByOthers.add(a.body);
  const blocked = { kind: 'blocked', reason: expect.stringContaining('is holding') };
  expect([construction.undo(), construction.undo()]).toEqual([blocked, blocked]);
  heldByOthers.clear();
  expect([construction.undo(), a.body.isDynamic(), construction.jointCount()]).toEqual([
    { kind: 'edit' },
    true,
    1,
  ]);
  expect([construction.undo(), physics.rw.impulseJoints.len()]).toEqual([{ kind: 'edit' }, 0]);
  expect(construction.undo()).toBeUndefined();
});

test("undo says that a thing is someone else's, and then skips what was done to it", async () => {
  const { prop, use, construction, canBuild } = await setUp();
  const [first, last, theirs] = [prop(0), prop(2), prop(4, 99)];
  canBuild.mockReturnValue(true);
  use('freeze', first, theirs);
  use('unfreeze', theirs);
  canBuild.mockReset();
  const refused = { kind: 'blocked', reason: '"crate" belongs to someone else', isLasting: true };
  expect(construction.undo()).toEqual(refused);
  use('freeze', last);
  const edit = { kind: 'edit' };
  expect([1, 2, 3].map(() => construction.undo())).toEqual([edit, refused, edit]);
  expect([first, last, theirs].map(({ body }) => body.isDynamic())).toEqual([true, true, true]);
  expect(construction.undo()).toBeUndefined();
});

test('a staged move commits only within reach and while its target is unchanged', async () => {
  const { prop, use, construction, player, aim } = await setUp();
  const crate = prop(0);
  use('freeze', crate);
  expect(use('grab', crate, [0, 0, 30])).toBe('Destination exceeds 25 meter reach');
  crate.body.setTranslation(poseOf(crate).position.add(new V(0.01, 0, 0)), true);
  expect(use(undefined, [0, 0, 4])).toBe('Object changed since selection; cancel and select it again');
  player.placeOnGround({ x: 0, y: 0, z: 23 });
  aim([0, 0, 20]);
  expect(construction.move).toBeUndefined();
});

test('a frozen thing, or what hangs on it, is not moved into a vehicle, but a floor is moved under one', async () => {
  const { world, prop, object, use, construction, step } = await setUp();
  const tank = world.addVehicle('tank', 'red', 0, new V(0, 0, -12)) as Vehicle;
  const [crate, load] = [prop(-6), prop(-4)];
  const floor = object('fixtures.floor', 4);
  use('weld', crate, load);
  use('freeze', crate);
  expect(use('grab', crate, [-1, 0, -10])).toBe('Too close to a vehicle');
  expect(use(undefined, [-3, 0, -12])).toBe('Too close to a vehicle');
  use(undefined, [3, 0, -12]);
  expect(poseOf(crate).position.x).toBeCloseTo(3, 0);
  tank.physicsBody?.setTranslation(new V(-6, 0, -4), true);
  step();
  expect(construction.undo()).toMatchObject({ reason: 'a vehicle stands where "crate" was' });
  tank.physicsBody?.setTranslation(new V(0, 0, -12), true);
  step();
  use(undefined, floor, [0, 0, -10]);
  expect(poseOf(floor).position.x).toBeCloseTo(0, 0);
  step(2);
  expect(Math.hypot(tank.pos.x, tank.pos.z + 12)).toBeLessThan(0.2);
});

test('a frozen prop is in the way until it is moved, loosened or removed', async () => {
  const { world, physics, prop, use, construction, step } = await setUp();
  const crate = prop(0);
  /** At which of two places sight ends, and routes lead around something. */
  const blocked = (): number[] =>
    [0, 3].filter((x) => {
      let corners = 0;
      world.paths.request(x, -2, x, -6, (route) => {
        corners = (route?.length ?? 0) - 1;
      });
      step(0.1);
      const isClear = world.lineOfSight(new V(x, 0.5, -2), new V(x, 0.5, -6));
      expect(corners === 0).toBe(isClear);
      return !isClear;
    });
  expect(blocked()).toEqual([]);
  use('freeze', crate);
  expect(blocked()).toEqual([0]);
  const walker = world.addCharacter({ team: 'neutral', shirt: 0 });
  walker.input = { ...walker.input, moveY: 1 };
  step(2);
  expect(walker.pos.z).toBeCloseTo(walker.radius - 3.55);
  use('grab', crate, crate);
  expect(blocked()).toEqual([0]);
  use('grab', crate, [3, 0, -4]);
  expect(blocked()).toEqual([3]);
  construction.undo();
  expect(blocked()).toEqual([0]);
  use('unfreeze', crate);
  expect(blocked()).toEqual([]);
  construction.undo();
  physics.removeProp(crate);
  expect(blocked()).toEqual([]);
  use('freeze', prop(3));
  expect(blocked()).toEqual([3]);
  physics.clear();
  expect(blocked()).toEqual([]);
});

test('a frozen thing is moved on top of another, but not on top of itself', async () => {
  const { prop, use, tools, step } = await setUp();
  const [crate, other] = [prop(-2), prop(2)];
  use('freeze', crate);
  const top = 2 * poseOf(other).position.y;
  use('grab', crate, [2, top, -4]);
  const onTop = [2, top + 0.5, -4].map((metres) => expect.closeTo(metres, 1));
  expect(poseOf(crate).position.toArray()).toEqual(onTop);
  step();
  use(undefined, crate, [1.7, top + 0.3, -4]);
  expect(poseOf(crate).position.toArray()).toEqual(onTop);
  for (let turns = 0; turns < 3; turns++) {
    step();
    use(undefined, crate);
    tools.run({ action: 'manipulate', input: 'rotate', amount: [0, 25] });
    use(undefined, crate);
  }
  expect(flatDistance(poseOf(crate).position, poseOf(other).position)).toBeLessThan(0.1);
  expect(poseOf(crate).position.y).toBeLessThan(top + 0.7);
});

const beamOf = (size: Vector3Tuple) => ({ label: 'Beam', color: 0, size, physics: { mode: 'dynamic' } });

test('what is hinged or welded to a frozen thing moves and turns with it, and back again', async () => {
  const { prop, use, construction, tools, step } = await setUp();
  const [post, gate, load] = [prop(0), prop(1.5), prop(3)];
  use('hinge', post, gate);
  use('weld', gate, load);
  use('freeze', post);
  const places = (): Vector3Tuple[] => [post, gate, load].map((part) => poseOf(part).position.toArray());
  const near = (at: Vector3Tuple[]) => at.map((place) => place.map((metres) => expect.closeTo(metres, 1)));
  const before = places();
  use('grab', post);
  tools.run({ action: 'manipulate', input: 'rotate', amount: [157, 0] });
  use(undefined, [-3, 0, -8]);
  step(1);
  const [[x, y, z] = [0, 0, 0]] = places();
  expect([x, z]).toEqual([-3, -8].map((metres) => expect.closeTo(metres, 1)));
  expect(places()).toEqual(
    near([
      [x, y, z],
      [x, y, z + 1.5],
      [x, y, z + 3],
    ]),
  );
  construction.undo();
  step(1);
  expect(places()).toEqual(near(before));

  // Tilted like this, the gate swings down.
  use('grab', post);
  tools.run({ action: 'manipulate', input: 'rotate', amount: [0, 120] });
  use(undefined, [-3, 0, -8]);
  step(2);
  construction.undo();
  step(1);
  expect(places()).toEqual(near(before));
});

test('undo puts back what fell when it was unfrozen', async () => {
  const { prop, use, construction, step } = await setUp();
  const parts = [prop(0), prop(1.5), prop(3)] as const;
  const [first, second, third] = parts;
  use('freeze', ...parts);
  for (const { body } of parts) body.setTranslation({ ...body.translation(), y: 2.5 }, true);
  step(0.1);
  const places = () => parts.map((part) => poseOf(part).position.toArray());
  use('weld', first, second);
  use('hinge', second, third);
  const before = places();
  use('unfreeze', ...parts);
  step(2);
  expect(places().every(([, height = 0]) => height < 2)).toBe(true);
  for (let n = 0; n < parts.length; n++) construction.undo();
  expect([places(), parts.some(({ body }) => body.isDynamic())]).toEqual([before, false]);
});

test('undo freezes a board again below what lies in its place, not around it', async () => {
  const { prop, object, use, construction, step } = await setUp();
  const board = object({ label: 'Board', color: 0, size: [3, 0.2, 3], physics: { mode: 'dynamic' } }, 0);
  use('freeze', board);
  use('unfreeze', board);
  board.body?.setTranslation({ x: 5, y: 0.1, z: -4 }, true);
  const { body } = prop(0);
  step(1);
  const height = body.translation().y;
  construction.undo();
  expect(body.translation().y).toBeCloseTo(height + 0.2);
});

test('undo freezes again what still stands on a vehicle', async () => {
  const { world, prop, use, construction, step } = await setUp();
  world.addVehicle('tank', 'neutral', 0, new V(0, 0, -7));
  const crate = prop(0);
  crate.body.setTranslation(new V(0, 4, -7), true);
  step(3);
  use('freeze', crate);
  use('unfreeze', crate);
  step(0.1);
  expect(construction.undo()).toEqual({ kind: 'edit' });
  expect(crate.body.isDynamic()).toBe(false);
});

test('undo does not turn a wall back into a vehicle', async () => {
  const { world, object, use, construction, step } = await setUp();
  const wall = object({ label: 'Wall', color: 0, size: [9, 2, 0.6], physics: { mode: 'dynamic' } }, 0);
  use('freeze', wall);
  use('unfreeze', wall);
  wall.body?.setRotation(new Quaternion().setFromAxisAngle(new V(0, 1, 0), Math.PI / 2), true);
  world.addVehicle('tank', 'neutral', 0, new V(-3, 0, -4));
  step(0.1);
  expect(construction.undo()).toMatchObject({ kind: 'blocked' });
});

test('a frozen thing that is moved brings along the frozen thing below it, and stands on that', async () => {
  const { prop, object, use, step } = await setUp();
  const parts = [object('engine.crate', 0), prop(3)];
  const [upper, lower] = parts as [Thing, Thing];
  upper.body?.setTranslation({ x: 3, y: 1.4, z: -4 }, true);
  step(1);
  const before = parts.map((part) => expect.closeTo(poseOf(part).position.y, 1));
  use('weld', upper, lower);
  use('freeze', ...parts);
  use('grab', upper, [-3, 0, -4]);
  step();
  // Moved onto itself, it stays.
  use('grab', upper, upper);
  use('unfreeze', ...parts);
  step(1);
  expect(parts.map((part) => poseOf(part).position.x)).toEqual([-3, -3].map((x) => expect.closeTo(x, 1)));
  expect(parts.map((part) => poseOf(part).position.y)).toEqual(before);
});

test('a post that holds a bridge with another one stays until they are no longer joined', async () => {
  const { object, use, construction } = await setUp();
  const post = { label: 'Post', color: 0, size: [0.2, 2, 0.2], physics: { mode: 'fixed' } };
  const [left, right] = [object(post, -3), object(post, 3)];
  const boards = [object('engine.crate', -1), object('engine.crate', 1)];
  for (const [from, to] of [[left, boards[0]], boards, [boards[1], right]]) use('hinge', from!, to!);
  expect(use('grab', right, [5, 0, -6])).toMatch(/^Undo its joints first/);
  construction.deselect();
  construction.undo();
  use('grab', right, [5, 0, -6]);
  expect(poseOf(right).position.x).toBeCloseTo(5);
});

test('a frozen thing that is joined to a wall stays there, but its wall takes it along', async () => {
  const { prop, object, use, construction } = await setUp();
  const wall = object({ label: 'Wall', color: 0, size: [0.2, 2, 2], physics: { mode: 'fixed' } }, 0);
  const crate = prop(1.5);
  use('hinge', wall, crate);
  use('freeze', crate);
  expect(use('grab', crate, [5, 0, -6])).toBe(
    'Undo its joints first: they hold it to something that stays there',
  );
  construction.deselect();
  use('grab', wall, [-3, 0, -6]);
  expect(poseOf(crate).position.x).toBeCloseTo(-1.5, 1);
});

test('what comes along up a steep slope is not put into it', async () => {
  const { terrain } = newMap({ size: 128 }).data;
  const heights = Array.from({ length: 17 * 17 }, (_, n) => Math.max(0, 4 * ((n % 17) - 8)));
  const { world, prop, use } = await setUp({ mapData: { terrain: { ...terrain, heights } } });
  const [crate, next] = [prop(-3), prop(-1.5)];
  use('weld', crate, next);
  use('freeze', crate);
  use('grab', crate, [3, 1.5, -4]);
  const { x, y, z } = poseOf(next).position;
  expect(x).toBeCloseTo(4.5, 0);
  expect(y - world.map.heightAt(x, z)).toBeGreaterThan(0.4);
});

test('a frozen beam that is turned upright stands on its end, in the way like a post', async () => {
  const { world, object, use, tools } = await setUp();
  const beam = object(beamOf([3, 0.2, 0.2]), 0);
  use('freeze', beam);
  use('grab', beam);
  tools.run({ action: 'manipulate', input: 'rotate', amount: [0, 157] });
  use(undefined, [3, 0, -4]);
  expect(poseOf(beam).position.y).toBeCloseTo(1.5, 1);
  expect(world.map.solidsAt(3, -4)).toHaveLength(1);
});

test('a fixed sign that stands on its end stays where it is when it is moved onto itself', async () => {
  const { object, use, tools, step } = await setUp();
  const sign = object({ label: 'Sign', color: 0, size: [1.6, 0.4, 0.05], physics: { mode: 'fixed' } }, 0);
  use('grab', sign);
  tools.run({ action: 'manipulate', input: 'rotate', amount: [0, 157] });
  use(undefined, [1, 0, -4]);
  step();
  const [x, y, z] = poseOf(sign).position.toArray();
  expect(y).toBeCloseTo(0.8, 2);
  use('grab', sign, [x, y + 0.7, z]);
  expect(poseOf(sign).position.toArray()).toEqual([x, y, z].map((metres) => expect.closeTo(metres)));
});

test('a board that was frozen on a steep beach, on any side, carries people on the water', async () => {
  const pond = { x: 0, z: 10, width: 10, depth: 10, level: 0.1 };
  const { world, object, use } = await setUp({ mapData: { water: [pond] } });
  const board = object(beamOf([3, 0.5, 3]), 0);
  use('freeze', board);
  world.objects.transform(board.object.handle, { rotation: [Math.PI + 0.4, 1, 0] });
  use('grab', board, [0, 0.1, 10]);
  expect(world.landingHeight(0, 10, 1)).toBeCloseTo(0.6);
});

test('a ramp keeps its slope on a pier, and on the water if it is tilted there', async () => {
  const pond = { x: 0, z: 10, width: 10, depth: 10, level: 0.1 };
  const { world, object, use, tools, step } = await setUp({ mapData: { water: [pond] } });
  const pier = { label: 'Pier', color: 0, size: [3, 0.3, 8], physics: { mode: 'fixed' } } as const;
  world.objects.create(pier, { position: [-3, 1, 10] });
  const ramp = object(beamOf([2, 0.1, 1]), 0);
  use('freeze', ramp);
  const slope = (): number => poseOf(ramp).rotation.angleTo(new Quaternion());
  world.objects.transform(ramp.object.handle, { rotation: [0, 0, 0.3] });
  step();
  use('grab', ramp, [-3, 1.15, 8]);
  expect([poseOf(ramp).position.y > 1, slope()]).toEqual([true, expect.closeTo(0.3)]);
  step();
  use('grab', ramp);
  tools.run({ action: 'manipulate', input: 'rotate', amount: [0, 20] });
  use(undefined, [2, 0.1, 10]);
  expect([poseOf(ramp).position.y < 1, slope()]).toEqual([true, expect.closeTo(0.5, 1)]);
});

test('a frozen board that is tilted while it is moved stands on its lower end, there and elsewhere', async () => {
  const { object, use, tools, step } = await setUp();
  const board = object(beamOf([3, 0.1, 1]), 0);
  use('freeze', board);
  use('grab', board);
  tools.run({ action: 'manipulate', input: 'rotate', amount: [0, 35] });
  for (const place of [board, [2, 0, -6], [-2, 0, -5]] as const) {
    use(undefined, place);
    const { position, rotation } = poseOf(board);
    expect(position.y).toBeCloseTo(1.5 * Math.sin(0.35) + 0.05 * Math.cos(0.35));
    expect(rotation.angleTo(new Quaternion())).toBeCloseTo(0.35);
    step();
    use('grab', board);
  }
});

test('a fixed object that is turned by hand stays upright, and so solid', async () => {
  const { object, use, tools } = await setUp();
  const sign = object({ label: 'Sign', color: 0, size: [2, 2, 0.2], physics: { mode: 'fixed' } }, 0);
  use('grab', sign);
  tools.run({ action: 'manipulate', input: 'rotate', amount: [80, 4] });
  use(undefined, [0, 0, -8]);
  expect(sign.object.rotation).toEqual([0, -0.8, 0].map((angle) => expect.closeTo(angle)));
  expect(sign.object.indexed?.solids).toHaveLength(1);
});

test('moving an open door and undoing it puts its frame back', async () => {
  const { world, object, use, construction, step, tools } = await setUp();
  const door = object(DOOR, 0);
  world.objects.signal(door.object.handle, 'on');
  step(2);
  use('grab', poseOf({ body: door.body }).position.toArray());
  tools.run({ action: 'manipulate', input: 'rotate', amount: [250, 0] });
  use(undefined, [3, 0, 3]);
  expect(door.object.position[2]).toBeGreaterThan(2.5);
  construction.undo();
  expect(world.objects.inspect(door.object.handle)).toMatchObject({ position: [0, 1, -4] });
});

test('what the map fixed in place moves only if the mode allows it, and the mode is told its kind', async () => {
  const { prop, object, use, construction, canBuild } = await setUp();
  const [frozen, button] = [prop(2, null), object('engine.button', 0, null)];
  frozen.body.setBodyType(1, true);
  const canMove = (): boolean[] =>
    [frozen, button].map((thing) => !!use('grab', thing) && !!construction.move);
  expect(canMove()).toEqual([false, false]);
  canBuild.mockImplementation((_, { kind }) => kind === 'object' || undefined);
  expect(canMove()).toEqual([false, true]);
});

test('an object without a body is picked within 0.3 m of the line of sight', async () => {
  const { object, aim, construction } = await setUp();
  object('engine.trigger', 0);
  const labels = [0.2, 0.32].map((x) => {
    aim([x, 1, -4]);
    return construction.pick()?.label;
  });
  expect(labels).toEqual(['Trigger area', undefined]);
});

test('the status tells which actions apply to the target', async () => {
  const { prop, object, aim, use, construction } = await setUp();
  const enabled = (at: Thing | Vector3Tuple): string => {
    aim(at);
    return construction
      .state()
      .availability.flatMap(({ id, enabled }) => (enabled ? [id] : []))
      .join();
  };
  const [trigger, door] = [object('engine.trigger', -2), object(DOOR, -4)];
  expect(
    [[0, 0, 4] as Vector3Tuple, prop(0), prop(2, 99), prop(4, null), trigger, door].map(enabled),
  ).toEqual(['', 'grab,freeze,unfreeze,weld,hinge,rope', '', 'grab', 'grab,wire', 'grab,freeze']);
  use('wire', trigger);
  expect([trigger, door].map(enabled)).toEqual(['grab', 'grab,freeze,wire']);
});
