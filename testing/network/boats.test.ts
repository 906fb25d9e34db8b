// Boats, swimming and seats, as the players of a server see them.
import { expect, test } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

/** Land up to z = 0, and deep sea from z = 8. */
const COAST = {
  mapData: {
    ocean: true,
    terrain: {
      ...newMap({ size: 128 }).data.terrain,
      heights: Array.from({ length: 17 * 17 }, (_, n) => (n < 17 * 9 ? 1 : -8)),
    },
  },
};

async function swimBesideBoat(settings = {}) {
  const server = await createTestServer(settings, COAST);
  const network = simulateNetwork(server, { latency: 150, jitter: 30 });
  network.run(2);
  const [sailor, watcher] = [await network.join('Sailor'), await network.join('Watcher')];
  const boat = server.world.addBoat('rowboat', { wood: 1, trim: 2 }, 0, 30, Math.PI / 2);
  sailor.real().pos.set(0, 0, 28.5);
  network.run(1);
  return { ...network, server, sailor, watcher, boat };
}

const turnBetween = (a: number, b: number): number => Math.abs(wrapAngle(a - b));

test('boats and swimmers float on the waves that the client draws', async () => {
  const { run, sailor, watcher } = await swimBesideBoat();
  const swimmer = watcher.replicaOf(sailor.real());
  expect([sailor.body().state, swimmer.state]).toEqual(['swim', 'swim']);
  run(4, () => {
    const offset = ({ pos, world }: typeof swimmer) => Math.abs(pos.y - world.waveHeight(pos.x, pos.z));
    expect(offset(swimmer)).toBeLessThan(0.02);
    expect(offset(sailor.body())).toBeLessThan(0.1);
  });
  // Shown over their head.
  expect(swimmer.stamina).toBeLessThan(99);
  expect(Math.abs(swimmer.stamina - sailor.real().stamina)).toBeLessThan(2);
});

test('others do not leap out of the water that they run into', async () => {
  const { run, join } = simulateNetwork(await createTestServer({}, COAST), { latency: 60 });
  const [runner, watcher] = [await join('Runner'), await join('Watcher')];
  const replica = watcher.replicaOf(runner.real());
  runner.body().yaw = Math.PI;
  runner.press('KeyW');
  const heights: number[] = [];
  run(4, () => replica.state === 'swim' || heights.push(replica.pos.y));
  expect(replica.state).toBe('swim');
  expect(heights.at(-1)).toBe(Math.min(...heights));

  // Nor do they dive before they get out, or halt in the air before they fall in.
  runner.body().yaw = 0;
  const depths: number[] = [];
  run(4, () => {
    const { state, pos, world } = replica;
    if (state === 'swim') depths.push(world.waveHeight(pos.x, pos.z) - pos.y);
  });
  expect([replica.state, Math.max(...depths) < 0.1]).toEqual(['ground', true]);
  runner.input.down.clear();
  runner.real().pos.set(0, 8, 20);
  const falls: number[] = [];
  run(2, () => replica.state === 'air' && falls.push(replica.pos.y));
  expect(new Set(falls).size).toBe(falls.length);
});

test('whoever runs into the sea and out again is neither pulled back nor thrown forward', async () => {
  const { run, join } = simulateNetwork(await createTestServer({}, COAST), { latency: 150, jitter: 30 });
  const { body, real, press } = await join('Ann');
  real().pos.z = -8;
  run(0.5);
  press('KeyW');
  press('ShiftLeft');
  for (const yaw of [Math.PI, 0]) {
    body().yaw = yaw;
    // The start, and the turn.
    run(0.5);
    let [z, move] = [body().pos.z, 0];
    const states = new Set<string>();
    run(3, () => {
      real().stamina = 100;
      states.add(real().state);
      const next = (body().pos.z - z) * -Math.cos(yaw);
      expect(next).toBeGreaterThan(-0.03);
      expect(Math.abs(next - move)).toBeLessThan(0.12);
      [z, move] = [body().pos.z, next];
    });
    expect(states).toEqual(new Set(['ground', 'swim']));
  }
});

test('whoever steps from a jetty onto a boat is not pulled back', async () => {
  const jetty = { type: 'block', position: [0, 1.2, 22], size: [6, 0.6, 14] } as const;
  const server = await createTestServer({}, { mapData: { ...COAST.mapData, objects: [jetty] } });
  const { run, join } = simulateNetwork(server, { latency: 180 });
  const { body, real, press } = await join('Ann');
  server.world.addBoat('rowboat', { wood: 1, trim: 2 }, 0, 30.2, Math.PI / 2);
  real().pos.set(0, 1.6, 24);
  run(1);
  body().yaw = Math.PI;
  press('KeyW');
  let { z } = body().eyeWorld(new V());
  run(3, () => {
    const next = body().eyeWorld(new V()).z;
    // A walk takes 0.05 m in a frame.
    expect(Math.abs(next - z - 0.05)).toBeLessThan(0.1);
    z = next;
  });
  expect(real().state).toBe('deck');
});

test('a player climbs aboard, sits, rows and is sunk, and the view turns as in local play', async () => {
  const { run, sailor, watcher, boat } = await swimBesideBoat();
  const [body, real, seen] = [sailor.body(), sailor.real(), watcher.replicaOf(sailor.real())];
  const expectYaw = (worldYaw: number): void => {
    for (const character of [body, real, seen])
      expect(turnBetween(character.worldYaw(), worldYaw)).toBeLessThan(0.05);
  };
  const expectAll = (state: string, worldYaw: number): void => {
    expect([body.state, real.state, seen.state]).toEqual([state, state, state]);
    expectYaw(worldYaw);
  };
  body.yaw = 2;
  run(0.5);
  sailor.press('KeyF');
  run(1, () => expectYaw(2));
  expectAll('deck', 2);

  body.faceToward(boat.toWorld(boat.helm?.pos ?? new V(), new V()));
  run(0.6);
  expect(sailor.session.interaction?.label).toBe('Sit and steer');
  sailor.press('KeyF');
  run(1);
  expectAll('seat', boat.heading + Math.PI);
  sailor.press('KeyW');
  run(3);
  for (const [player, rower] of [
    [sailor, body],
    [watcher, seen],
  ] as const) {
    const { driver } = player.replicaOf(boat);
    expect([driver === rower, rower.driving, rower.moving], 'which moves the oars').toEqual([
      true,
      true,
      true,
    ]);
  }
  expect(watcher.replicaOf(boat).x).toBeGreaterThan(2);

  sailor.input.down.clear();
  boat.sink();
  run(1, () => expectYaw(boat.heading + Math.PI));
  expectAll('swim', boat.heading + Math.PI);
  run(boat.type.sinkDuration);
  expect([sailor.world.boats, body.removed, seen.model.group.parent]).toEqual([
    [],
    false,
    watcher.world.scene,
  ]);
  expect(body.pos.distanceTo(real.pos)).toBeLessThan(0.2);
});

test('whoever jumps on a moving boat stays above the deck that they and the rower see', async () => {
  const { run, sailor, watcher, boat } = await swimBesideBoat();
  for (const { real } of [sailor, watcher]) real().board(boat, new V(0, boat.type.deckY, 1));
  sailor.real().sit(boat.helm as NonNullable<typeof boat.helm>);
  run(1);
  sailor.press('KeyW');
  run(3);
  const states = new Set<string>();
  watcher.press('Space');
  run(1.5, () => {
    states.add(watcher.body().state);
    const eye = watcher.replicaOf(boat).toLocal(watcher.body().eyeWorld(new V()), new V());
    expect(Math.abs(eye.z - 1)).toBeLessThan(0.5);
    const jumper = sailor.replicaOf(watcher.real()).eyeWorld(new V());
    expect(Math.abs(sailor.replicaOf(boat).toLocal(jumper, new V()).z - 1)).toBeLessThan(0.3);
  });
  expect(states).toEqual(new Set(['deck', 'air']));
});

test('whoever jumps off a boat that lies still sees no leap', async () => {
  const { run, sailor, boat } = await swimBesideBoat();
  const { body, real, press } = sailor;
  real().board(boat, new V(0, boat.type.deckY, 0));
  run(1);
  press('KeyW');
  run(0.1);
  press('Space');
  const eye = body().eyeWorld(new V());
  const states = new Set<string>();
  run(0.6, () => {
    states.add(body().state);
    const next = body().eyeWorld(new V());
    expect(next.distanceTo(eye)).toBeLessThan(0.3);
    eye.copy(next);
  });
  expect(states).toEqual(new Set(['deck', 'air']));
});

test('whoever jumps ashore from a fast boat does not leap on landing', async () => {
  const { server, run, sailor, watcher } = await swimBesideBoat();
  const boat = server.world.addBoat('zembrick-vehicles.motorboat', { wood: 1, trim: 2 }, 20, 50, Math.PI);
  for (const { real } of [sailor, watcher]) real().board(boat, new V(0, boat.type.deckY, 0));
  sailor.real().sit(boat.helm as NonNullable<typeof boat.helm>);
  run(1);
  sailor.press('KeyW');
  const { body, press, input } = watcher;
  body().yaw = Math.PI / 2;
  while (boat.pos.z > 13) run();
  press('KeyW');
  while (boat.pos.z > 9) run();
  press('Space');
  run(0.3);
  input.down.delete('Space');
  const last = body().pos.clone();
  run(1, () => {
    expect(body().pos.distanceTo(last)).toBeLessThan(0.7);
    last.copy(body().pos);
  });
  expect(body().state).toBe('ground');
});

test('others see who jumps on a deck rise evenly', async () => {
  const { run, sailor, watcher, boat } = await swimBesideBoat();
  sailor.real().board(boat, new V(0, boat.type.deckY, 0));
  run(1);
  const replica = watcher.replicaOf(sailor.real());
  const heights: number[] = [];
  sailor.press('Space');
  run(0.6, () => {
    const { state, boat, local, pos } = replica;
    heights.push(state === 'deck' && boat ? boat.toWorld(local, new V()).y : pos.y);
  });
  const rises = heights.slice(1).map((height, n) => height - Number(heights[n]));
  expect(Math.max(...rises)).toBeGreaterThan(0.03);
  expect(Math.max(...rises)).toBeLessThan(0.12);
});

test('a player who spawns aboard keeps the direction that the mode gave them', async () => {
  const { server, run, join, boat } = await swimBesideBoat();
  server.world.events.on('playerSpawned', ({ character }) =>
    queueMicrotask(() => character.board(boat, new V())),
  );
  const { body, real } = await join('Late');
  run(0.5);
  expect(body().state).toBe('deck');
  for (const character of [body(), real()]) expect(turnBetween(character.worldYaw(), 0)).toBeLessThan(0.05);
});

test('a late joiner finds a body in its boat, and a drowned player afloat', async () => {
  const { run, join, sailor, watcher, boat } = await swimBesideBoat();
  sailor.real().board(boat, new V());
  sailor.real().die();
  watcher.real().pos.set(10, 0, 30);
  run(0.5);
  watcher.real().stamina = 0.01;
  run(6);
  const late = await join('Late');
  for (const { real, session } of [sailor, watcher]) {
    const { alive, lootable, corpse } = late.replicaOf(real());
    expect([alive, lootable, session.hud?.death?.ready]).toEqual([false, true, true]);
    expect(corpse?.position.distanceTo(real().lootPos(new V()))).toBeLessThan(0.3);
  }
  expect(late.replicaOf(sailor.real()).boat).toBe(late.replicaOf(boat));
});

test('a passenger is seen from beside the boat, far from where they boarded, and on deck after a drive', async () => {
  const { run, server, sailor, watcher, boat } = await swimBesideBoat({ interestRange: 20 });
  const passenger = sailor.real();
  watcher.real().pos.set(3, 0, 28);
  server.world.addVehicle('tank', passenger.team, 0, new V(0, 0, -40));
  server.world.vehicles[0]?.enter(passenger);
  run(0.5);
  expect(watcher.replicaOf(passenger)).toBeUndefined();
  passenger.board(boat, new V());
  run(0.5);
  const seen = watcher.replicaOf(passenger);
  expect([seen.state, seen.boat, seen.seat]).toEqual(['deck', watcher.replicaOf(boat), undefined]);
  expect(turnBetween(sailor.body().worldYaw(), passenger.worldYaw())).toBeLessThan(0.01);
});

test.each(['first', 'third'])(
  'from a moving boat, shots in the %s-person view hit, ashore and aboard',
  async (view) => {
    const { run, join, server, sailor, watcher: gunner, boat } = await swimBesideBoat();
    const target = await join('Target');
    target.real().pos.set(15, 1, -2);
    boat.physicsBody?.setTranslation(new V(-20, boat.pos.y, 12), true);
    for (const { real } of [sailor, gunner]) real().board(boat, new V());
    sailor.real().sit(boat.helm as NonNullable<typeof boat.helm>);
    run(5);
    sailor.press('KeyW');
    run(1);
    const hurt: string[] = [];
    server.world.events.on('hurt', ({ character }) => {
      hurt.push(character.name);
      character.health = 100;
    });
    const shootAt = ({ real }: typeof sailor): void => {
      const { hitBase } = gunner.replicaOf(real());
      const aim = () => {
        const body = gunner.body();
        body.firingView = view;
        body.cameraAimPoint = hitBase.clone().setY(hitBase.y + 1);
        body.faceToward(body.cameraAimPoint);
      };
      run(0.3, aim);
      gunner.input.clicked = true;
      run(0.2, aim);
    };
    for (let shot = 0; shot < 8; shot++) shootAt(target);
    expect(hurt.length).toBeGreaterThanOrEqual(6);
    shootAt(sailor);
    expect([boat.speed > 5, hurt.at(-1)]).toEqual([true, 'Sailor']);
  },
);
