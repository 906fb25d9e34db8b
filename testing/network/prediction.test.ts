// Whether the server confirms where a player's own window has moved their character.
import { expect, test } from 'vitest';
import { PlayerView } from '#client/camera/playerView.ts';
import type { ObjectReplica } from '#client/network/replicas/objectReplicas.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { MAX_FRAME_SECONDS } from '#core/clock.ts';
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { indexProp } from '#simulation/objects/physics/frozenProps.ts';
import type { Physics } from '#simulation/physics/physics.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { addonPackage, modePackage } from '../testContent.ts';
import { type Line, type SimulatedPlayer, shortestStep, simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

const block = (x: number, z: number, size: [number, number, number]): MapObject => ({
  id: `block-${x}-${-z}`,
  type: 'block',
  position: [x, size[1] / 2, z],
  size,
  yaw: 0,
  color: 0,
  properties: { walkable: false },
});

/** A low wall before every doorway. */
const COURSE = [-10, -20, -30, -40].flatMap((z) => [
  block(0, z + 5, [30, 0.8, 1]),
  block(-8, z, [15, 3, 0.3]),
  block(8, z, [15, 3, 0.3]),
]);

const KEYS = ['ShiftLeft', 'KeyA', 'KeyD', 'KeyC', 'ShiftLeft', 'KeyD', 'KeyA', 'ShiftLeft'];

/** Lets a player jump and run through the course, two seconds with each key. Returns the largest correction, in metres. */
async function runCourse(line: Line, tickRate: number, keys = KEYS): Promise<number> {
  const server = await createTestServer({ tickRate }, { mapData: { objects: COURSE } });
  const { run, join } = simulateNetwork(server, line);
  const { session, input, press, body, real } = await join('Runner');
  // The first inputs wait for a while.
  run(3);
  press('KeyW');
  let largest = 0;
  for (const key of keys) {
    press(key);
    for (let jumps = 0; jumps < 3; jumps++) {
      press('Space');
      run(0.6, () => {
        const nextDoorway = Math.floor((body().pos.z - 1) / 10) * 10;
        body().faceToward(new V(0, 1.6, nextDoorway));
        largest = Math.max(largest, session.prediction.lastError);
      });
      input.down.delete('Space');
    }
    input.down.delete(key);
  }
  console.log(`The largest correction was ${largest.toFixed(3)} m`);
  expect(real().pos.z).toBeLessThan(-31);
  return largest;
}

test.each([
  [15, 60],
  [30, 20],
  [144, 64],
])('at %i frames and %i ticks a second, players run as they see', async (frameRate, tickRate) => {
  expect(await runCourse({ latency: 104, frameRate }, tickRate)).toBeLessThan(0.02);
});

test('players are as fast as the round makes their role', async () => {
  const mode = `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static multiplayer = true;
      static roles = { runner: {} };
      setup() { this.api.npc.roles.patch('runner', { speed: 2, noSprint: true }); }
      join(participant) { super.join(participant); this.game.actors.equipRole(participant.character, 'runner'); }
    }`;
  const server = await createTestServer({}, { mode: 'dash', files: modePackage('dash', mode) });
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const { session, press } = await join('Runner');
  run(3);
  let largest = 0;
  for (const key of ['KeyW', 'ShiftLeft']) {
    press(key);
    run(1, () => {
      largest = Math.max(largest, session.prediction.lastError);
    });
  }
  expect(largest).toBeLessThan(0.02);
});

test.each([15, 60])(
  'at %i frames a second, a movement controller turns players in their own window',
  async (frameRate) => {
    const mode = `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static multiplayer = true;
      static provides = { movementControllers: ['tracks.drive'] };
      static controls = { movement: 'tracks.drive' };
      static install(api) {
        const step = (context) => {
          context.face(context.actor.yaw - context.input.moveX * context.dt);
          context.ground();
        };
        api.controls.movement.define('tracks.drive', { apiVersion: 1, step });
      }
    }`;
    const server = await createTestServer({}, { mode: 'tracks', files: modePackage('tracks', mode) });
    const { run, join } = simulateNetwork(server, { latency: 60, frameRate });
    const { session, input, press, body, real } = await join('Driver');
    const before = body().yaw;
    press('KeyD');
    run(2, () => expect(session.prediction.lastError).toBeLessThan(0.01));
    input.down.clear();
    run(1);
    expect(before - body().yaw).toBeCloseTo(2, 1);
    expect(wrapAngle(real().yaw - body().yaw)).toBeCloseTo(0);
  },
);

test.each([15, 100])(
  'at %i frames a second, whoever faces where they walk gets there in third person without flickering',
  async (frameRate) => {
    const mode = `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static multiplayer = true;
      static views = ['third'];
      static provides = { movementControllers: ['hero.walk'] };
      static controls = { movement: 'hero.walk' };
      static install(api) {
        const step = ({ actor, input, ground, face }) => {
          ground();
          if (input.moveX || input.moveY) face(actor.yaw - Math.atan2(input.moveX, input.moveY));
        };
        api.controls.movement.define('hero.walk', { apiVersion: 1, step });
      }
    }`;
    const server = await createTestServer({}, { mode: 'hero', files: modePackage('hero', mode) });
    const { run, join } = simulateNetwork(server, { latency: 60, frameRate });
    const { world, press, body, real } = await join('Hero');
    Object.assign(world, { view: new PlayerView(world) });
    run(0.5);
    const { yaw } = body();
    const from = real().pos.clone();
    press('KeyD');
    run(0.5);
    const facing = body().yaw;
    run(2, () => expect(wrapAngle(body().yaw - facing)).toBeCloseTo(0, 1));
    const { x, z } = real().pos.clone().sub(from);
    expect(x * Math.cos(yaw) - z * Math.sin(yaw)).toBeGreaterThan(6);
  },
);

test('nobody is pulled back in half a minute on a line that loses packets', async () => {
  const line = { latency: 60, jitter: 10, loss: 0.02 };
  expect(await runCourse(line, 60, [...KEYS, ...KEYS])).toBeLessThan(0.05);
});

test.each([{}, { latency: 80, loss: 0.01 }])(
  'on a line with %o, players stand, walk and jump on loose and frozen things as they see them',
  async (line) => {
    const server = await createTestServer();
    const physics = server.world.physics as Physics;
    const row = Array.from({ length: 16 }, (_, n) => physics.addProp('crate', new V(0, 0, -5 - n * 0.95)));
    for (let step = 0; step < 60; step++) server.world.simulate(1 / 60);
    for (const prop of row.slice(8)) {
      prop.body.setBodyType(physics.R.RigidBodyType.Fixed, true);
      indexProp(server.world, prop);
    }
    const { objects, objectDefinitions } = server.world;
    const ramp = objectDefinitions.get('fixtures.panel-large');
    const rotation = [Math.asin(0.88 / ramp.size[0]), Math.PI / 2, 0] as const;
    objects.freeze(objects.create(ramp, { position: [0, 0.41, -3.12], rotation }));
    const { run, join } = simulateNetwork(server, line);
    const { session, press, body, real } = await join('Climber');
    real().placeOnGround({ x: 0.1, y: 0, z: -1 });
    run(2);
    press('KeyW');
    run(4.2, () => {
      if (body().state === 'ground' && body().pos.z < -8) press('Space');
      expect(session.prediction.lastError).toBeLessThan(0.01);
      if (real().pos.z < -5) expect(Math.min(body().pos.y, real().pos.y)).toBeGreaterThan(0.8);
    });
    expect(real().pos.z).toBeLessThan(-14);
  },
);

test.each([
  ['onto', { x: 1, y: 0.2, z: -0.8 }, -1, 0.8],
  ['off', { x: -0.75, y: 0.6, z: -1.05 }, 1, 0.2],
])('players step %s the stairs of a house from the side as they see it', async (_, start, ahead, height) => {
  const server = await createTestServer();
  const { objects, objectDefinitions } = server.world;
  objects.create(objectDefinitions.get('fixtures.floor'), { position: [0, 0.1, 0] });
  objects.create(objectDefinitions.get('fixtures.stairs'), { position: [-0.75, 1.7, 0.75] });
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const { session, press, body, real } = await join('Climber');
  real().placeOnGround(start);
  run(1);
  press('KeyW');
  run(0.5, () => {
    body().faceToward(new V(100 * ahead, 1.6, start.z));
    expect(session.prediction.lastError).toBeLessThan(0.01);
  });
  expect(real().pos.y).toBeCloseTo(height);
});

/** Somebody begins to walk towards a loose crate, 3 m ahead. */
async function walkToCrate(kind: string) {
  const server = await createTestServer();
  const { objects, objectDefinitions, physics } = server.world;
  if (kind === 'prop') (physics as Physics).addProp('crate', new V(0, 0, -3));
  else objects.create(objectDefinitions.get('fixtures.crate'), { position: [0, 0.5, -3] });
  const { run, join } = simulateNetwork(server, { latency: 80 });
  const mover = await join('Mover');
  mover.real().placeOnGround({ x: 0, y: 0, z: 0 });
  run(1);
  mover.press('KeyW');
  return { run, ...mover };
}

test.each(['prop', 'object'])(
  'players jump onto the %s that they push, and are not pulled back',
  async (kind) => {
    const { run, session, press, real } = await walkToCrate(kind);
    run(1.2);
    press('Space');
    let largest = 0;
    run(0.6, () => {
      largest = Math.max(largest, session.prediction.lastError);
    });
    console.log(`The largest correction was ${largest.toFixed(3)} m`);
    expect(largest).toBeLessThan(0.05);
    expect(real().pos.y).toBeGreaterThan(0.8);
  },
);

test.each(['prop', 'object'])(
  'players see the %s that they push ahead of them, not around them',
  async (kind) => {
    const { run, session, body, real } = await walkToCrate(kind);
    let nearest = Infinity;
    let last = 0;
    run(2.3, () => {
      const [prop] = session.propMeshes.handles();
      const object = [...session.records.byId.values()].find(({ type }) => type === 'object');
      const { node } = (object?.replica?.entity ?? {}) as Partial<ObjectReplica['entity']>;
      const z = prop ? new V().setFromMatrixPosition(prop.matrix).z : (node?.position.z ?? NaN);
      nearest = Math.min(nearest, body().pos.z - z);
      expect(z).toBeLessThan(last + 0.01);
      last = z;
    });
    expect(nearest).toBeGreaterThan(0.75);
    expect(real().pos.z).toBeLessThan(-5);
  },
);

test('a crate that a friend pushes nearby is seen in front of them', async () => {
  const server = await createTestServer();
  const physics = server.world.physics as Physics;
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const [ann, ben] = [await join('Ann'), await join('Ben')];
  physics.addProp('crate', new V(0, 0, -1.2));
  physics.addProp('crate', new V(2.4, 0, -2));
  ann.real().placeOnGround(new V(0, 0, 0));
  ben.real().placeOnGround(new V(1.2, 0, -2));
  run(1);
  ann.body().yaw = 0;
  ben.body().yaw = -Math.PI / 2;
  ann.press('KeyW');
  ben.press('KeyW');
  run(1.5, () => {
    const [, crate] = ann.session.propMeshes.handles();
    expect(Math.abs(new V().setFromMatrixPosition(crate!.matrix).z + 2)).toBeLessThan(0.2);
  });
  expect(ben.real().pos.x).toBeGreaterThan(2);
});

test('players who meet in a doorway hold each other up, and are not shaken', async () => {
  const wall = [block(-8, 0, [15, 3, 0.3]), block(8, 0, [15, 3, 0.3])];
  const server = await createTestServer({}, { mapData: { objects: wall } });
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const players = [await join('Ann'), await join('Ben')];
  for (const [n, { real }] of players.entries()) real().placeOnGround({ x: 0, y: 0, z: n ? -3 : 3 });
  run(1);
  for (const { press } of players) press('KeyW');
  run(1.5, () => {
    for (const [n, { body, session }] of players.entries()) {
      body().faceToward(new V(0, 1.6, n ? 20 : -20));
      expect(session.prediction.lastError).toBeLessThan(0.05);
    }
  });
  const [ann, ben] = players.map(({ real }) => real().pos) as [V, V];
  expect(ann.distanceTo(ben)).toBeLessThan(1);
});

test('players are not pushed by those who walk against the other side of a wall', async () => {
  const server = await createTestServer({}, { mapData: { objects: [block(0, 0, [15, 3, 0.1])] } });
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const [ann, ben] = [await join('Ann'), await join('Ben')];
  ann.real().placeOnGround({ x: 0, y: 0, z: 0.5 });
  ben.real().placeOnGround({ x: -2, y: 0, z: -0.4 });
  run(1);
  ann.press('KeyW');
  ben.press('KeyD');
  run(1.2, () => expect(ben.session.prediction.lastError).toBeLessThan(0.001));
});

test('whoever stands still is not pushed by those who stop in front of them', async () => {
  const { run, join } = simulateNetwork(await createTestServer(), { latency: 100 });
  const [ann, ben] = [await join('Ann'), await join('Ben')];
  ann.real().placeOnGround({ x: 0, y: 0, z: 0 });
  ben.real().placeOnGround({ x: 0, y: 0, z: 5 });
  run(1);
  ben.press('KeyW');
  run(2, () => {
    if (ben.body().pos.z < 1) ben.input.down.clear();
    expect(ann.session.prediction.lastError).toBeLessThan(0.001);
  });
  expect(ben.real().pos.z).toBeLessThan(1);
});

test.each([0.5, 1])(
  'a runner stands still while the line is dead for %d s, and goes on from there',
  async (seconds) => {
    const server = await createTestServer();
    const { run, join, stall } = simulateNetwork(server, { latency: 60, frameRate: 144 });
    const { press, body } = await join('Runner');
    press('KeyW');
    run(3);
    stall(seconds);
    const last = body().pos.clone();
    const watch = (): void => {
      expect(last.z - body().pos.z).toBeGreaterThan(-0.01);
      expect(body().pos.distanceTo(last)).toBeLessThan(0.3);
      last.copy(body().pos);
    };
    run(seconds, watch);
    expect(body().moving).toBe(false);
    run(1, watch);
    expect(body().moving).toBe(true);
  },
);

test.each(['wall', 'crate', 'bed'])(
  'whoever crouches at a %s gets up there, as they see it',
  async (piece) => {
    const server = await createTestServer();
    const { objects, objectDefinitions } = server.world;
    const definition = objectDefinitions.get(`fixtures.${piece}`);
    objects.create(definition, { position: [0, definition.size[1] / 2, -2] });
    const { run, join } = simulateNetwork(server, { latency: 60 });
    const { session, input, press, body, real } = await join('Ann');
    real().placeOnGround({ x: -0.5, y: 0, z: 0 });
    run(1);
    press('KeyW');
    press('ControlLeft');
    body().yaw = -0.3;
    run(1.5);
    expect(real().crouch).toBe(1);
    input.down.delete('ControlLeft');
    run(0.5, () => expect(session.prediction.lastError).toBeLessThan(0.01));
    expect(real().crouch).toBe(0);
  },
);

/**
 * Lets one frame a second take 100 ms. When a task has held it up, its time stamp is early, and it is the next frame that
 * seems long.
 */
function stutter({ session }: SimulatedPlayer, beforeLongFrame = () => {}): void {
  const frame = session.frame.bind(session);
  let count = 0;
  session.frame = (dt) => {
    const n = count % 60;
    const seemsLong = n === Math.floor(count++ / 60) % 2;
    if (n === 0) beforeLongFrame();
    if (n < 55) frame(seemsLong ? MAX_FRAME_SECONDS : dt);
  };
}

test('whoever catches up with a friend has them ahead, not around their own head', async () => {
  const server = await createTestServer({}, { mode: 'sandbox' });
  const { run, join } = simulateNetwork(server, { latency: 100 });
  const [ahead, behind] = [await join('Ahead'), await join('Behind')];
  behind.real().placeOnGround(new V(0, 0, 2));
  ahead.real().placeOnGround(new V(0, 0, 0));
  const { objects } = server.world;
  const flag = objects.create({ label: 'Flag', size: [0.5, 1, 0.1], color: 0, physics: { mode: 'none' } });
  run(0.5);
  for (const { body } of [ahead, behind]) body().yaw = 0;
  ahead.press('KeyW');
  ahead.press('ControlLeft');
  behind.press('KeyW');
  let nearest = Infinity;
  run(2.5, () => {
    objects.transform(flag, { position: ahead.real().pos.clone().setY(1.5).toArray() });
    const friend = behind.replicaOf(ahead.real());
    const { node } = behind.replicaOf(objects.require(flag));
    expect(Math.abs(node!.position.z - friend.pos.z)).toBeLessThan(0.2);
    nearest = Math.min(nearest, behind.body().pos.z - friend.pos.z);
  });
  expect(nearest).toBeGreaterThan(0.6);
});

test('whoever walks against a car that drives off is not pulled', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const [ann, driver] = [await join('Ann'), await join('Driver')];
  const car = server.world.addVehicle('zembrick-vehicles.car', driver.real().team, 0, new V()) as Vehicle;
  car.enter(driver.real());
  ann.real().placeOnGround({ x: 3, y: 0, z: 2 });
  run(1);
  ann.body().yaw = Math.PI / 2;
  for (const { press } of [ann, driver]) press('KeyW');
  run(2.5, () => expect(ann.session.prediction.lastError).toBeLessThan(0.1));
  expect(ann.real().pos.x).toBeLessThan(-1);
});

test('whoever is pushed by a car on a slow line is moved evenly', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, { latency: 120 });
  const [ann, driver] = [await join('Ann'), await join('Driver')];
  const car = server.world.addVehicle('zembrick-vehicles.car', ann.real().team, 0, new V()) as Vehicle;
  car.enter(driver.real());
  ann.real().placeOnGround({ x: 0.3, y: 0, z: 10 });
  run(1);
  driver.press('KeyW');
  const last = ann.body().pos.clone();
  run(2.5, () => {
    expect(ann.body().pos.distanceTo(last)).toBeLessThan(0.4);
    last.copy(ann.body().pos);
  });
  expect(ann.real().pos.z).toBeGreaterThan(10.5);
});

test.each([
  ['a thick platform', 0.8, 1.5],
  ['a fast lift', 0.2, 3],
])('whoever rides up on %s is neither shaken nor thrown off', async (_name, height, speed) => {
  const server = await createTestServer();
  const { objects } = server.world;
  const definition = { label: 'Lift', size: [3, height, 3] as const, color: 0 };
  const position = [0, height / 2, 0] as const;
  const lift = objects.create(definition, { position });
  const lamp = objects.create({ ...definition, physics: { mode: 'none' } }, { position });
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const { session, body, real, replicaOf } = await join('Ann');
  real().pos.set(0, height, 0);
  run(1);
  const { snaps } = session.prediction;
  let y = height / 2;
  run(2, () => {
    y += speed / 60;
    for (const part of [lift, lamp]) objects.transform(part, { position: [0, y, 0] });
    expect(body().state).toBe('ground');
    const [floor, light] = [lift, lamp].map((part) => replicaOf(objects.require(part)).node?.position.y);
    expect(light).toBeCloseTo(floor ?? NaN, 1);
  });
  expect(real().pos.y).toBeGreaterThan(2 * speed);
  expect(session.prediction.snaps - snaps).toBeLessThan(2);
});

test("flags that a mode moves with two runners side by side stay with them, also in a runner's own window", async () => {
  const server = await createTestServer();
  const { objects } = server.world;
  const { run, join } = simulateNetwork(server, { latency: 80, jitter: 20, loss: 0.03 });
  const [ann, ben] = [await join('Ann'), await join('Ben')];
  const physics = { mode: 'none' } as const;
  const flags = [ann, ben].map(({ real, press }, n) => {
    real().placeOnGround({ x: 0.7 * n, y: 0, z: 0 });
    press('KeyW');
    press('ShiftLeft');
    const flag = objects.create({ label: 'Flag', size: [0.5, 1, 0.1], color: 0, physics });
    return { flag, move: () => objects.transform(flag, { position: real().pos.clone().setY(2).toArray() }) };
  });
  const behind = (): number[] =>
    [ann.body(), ann.replicaOf(ben.real())].map(({ pos }, index) => {
      const { node } = ann.replicaOf(objects.require(flags[index]!.flag));
      return Math.abs(node!.position.z - pos.z);
    });
  const carry = () => flags.forEach(({ move }) => void move());
  run(1, carry);
  run(4, () => {
    carry();
    expect(Math.max(...behind())).toBeLessThan(0.2);
  });
});

test.each(['removed', 'moved away'])(
  'whoever runs against a gate that is %s runs on at once',
  async (end) => {
    const server = await createTestServer();
    const { objects } = server.world;
    const definition = { label: 'Gate', size: [8, 2, 0.3] as const, color: 0 };
    const gate = objects.create(definition, { position: [0, 1, -2] });
    const { run, join } = simulateNetwork(server, { latency: 60 });
    const { body, real, press } = await join('Ann');
    press('KeyW');
    press('ShiftLeft');
    run(1.5);
    expect(real().pos.z).toBeGreaterThan(-2);
    if (end === 'removed') objects.remove(gate);
    else objects.transform(gate, { position: [0, 1, 60] });
    let { z } = body().pos;
    run(0.7, () => {
      expect(Math.abs(body().pos.z - z)).toBeLessThan(0.4);
      z = body().pos.z;
    });
    expect(z).toBeLessThan(-4);
  },
);

test('whoever stands under a floor stays there while it is put on the ground elsewhere', async () => {
  const server = await createTestServer();
  const { objects } = server.world;
  const definition = { label: 'Floor', size: [4, 0.2, 4] as const, color: 0 };
  const floor = objects.create(definition, { position: [0, 5, 0] });
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const { body, real } = await join('Ann');
  real().placeOnGround({ x: 0, y: 0, z: 0 });
  run(1);
  objects.transform(floor, { position: [0, 0.1, 60] });
  run(0.5, () => expect(body().pos.y).toBeCloseTo(0));
});

test('whoever a package throws up on the run is not pulled back in one frame', async () => {
  const { run, join } = simulateNetwork(await createTestServer(), { latency: 60 });
  const { body, real, press } = await join('Ann');
  press('KeyW');
  run(1);
  real().vel.set(0, 9, 0);
  real().setState('air');
  let { z } = body().pos;
  run(0.5, () => {
    expect(Math.abs(body().pos.z - z)).toBeLessThan(0.15);
    z = body().pos.z;
  });
  expect(body().pos.y).toBeGreaterThan(2);
});

test('whoever a package carries above the ground is seen there', async () => {
  const addon = `export default { id: 'board', version: '1.0.0', provides: { movementControllers: ['board'] },
    install: ({ controls }) => controls.movement.define('board', { apiVersion: 1, label: 'Hoverboard',
      step: ({ actor, move }) => move([0, Math.min(0.05, 1 - actor.position[1]), 0]) }) };`;
  const server = await createTestServer({}, { mode: 'sandbox', files: addonPackage('board', addon) });
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const { session, body, real } = await join('Ann');
  real().movementController = 'board';
  run(1);
  expect(body().pos.y).toBeCloseTo(1);
  expect(session.prediction.lastError).toBeLessThan(0.02);
});

test('whoever has a long frame each second runs as fast as others, who see no halts', async () => {
  const network = simulateNetwork(await createTestServer(), { latency: 60 });
  const [runner, watcher] = [await network.join('Runner'), await network.join('Watcher')];
  stutter(runner);
  for (const { press } of [runner, watcher]) press('KeyW');
  network.run(3);
  expect(shortestStep(network, watcher.replicaOf(runner.real()), 10)).toBeGreaterThan(0.03);
  expect(runner.real().pos.z - watcher.real().pos.z).toBeLessThan(0.6);
});

test('whoever crouches beside the stairs of a house gets up there, as they see it', async () => {
  const server = await createTestServer();
  const { objects, objectDefinitions } = server.world;
  objects.create(objectDefinitions.get('fixtures.floor'), { position: [0, 0.1, 0] });
  objects.create(objectDefinitions.get('fixtures.stairs'), { position: [-0.75, 1.7, 0.75] });
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const { session, input, press, body, real } = await join('Ann');
  for (const z of [-0.2, -0.3, -0.8]) {
    real().placeOnGround({ x: 0.45, y: 0.2, z });
    press('ControlLeft');
    run(2);
    expect(real().crouch).toBe(1);
    input.down.clear();
    body().yaw = 0.3;
    press('KeyW');
    run(0.8, () => expect(session.prediction.lastError).toBeLessThan(0.03));
    input.down.clear();
  }
});

test('a click in a long frame fires an automatic gun once', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server);
  const player = await join('Ann');
  player.real().give('smg', 30);
  player.real().select('primary2');
  run(1);
  let [clicks, shots] = [0, 0];
  server.world.events.on('shot', () => shots++);
  stutter(player, () => {
    player.input.clicked = true;
    clicks++;
  });
  run(5.5);
  expect([clicks, shots]).toEqual([6, 6]);
});
