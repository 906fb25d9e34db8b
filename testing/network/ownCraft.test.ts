// The vehicle or boat that a player sits in, as their own window draws it.
import { expect, test } from 'vitest';
import { cameraContext } from '#client/camera/cameraContext.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

const FRAME = 1 / 60;
const { bounds, terrain } = newMap({ size: 2048 }).data;

async function drive(mapData: object, line: { latency: number; jitter?: number; loss?: number }) {
  const server = await createTestServer({}, { mapData: { bounds, terrain, ...mapData } });
  const network = simulateNetwork(server, line);
  return { ...network, world: server.world, player: await network.join('Driver') };
}

/** Watches the longest change of speed from one frame to the next, in metres. */
function watchJerks({ pos }: Pick<Vehicle, 'pos'>) {
  let [last, step] = [pos.clone(), undefined as V | undefined];
  const watch = {
    worst: 0,
    frame(): void {
      const next = pos.clone().sub(last);
      if (step) watch.worst = Math.max(watch.worst, next.distanceTo(step));
      [last, step] = [pos.clone(), next];
    },
  };
  return watch;
}

test("a package's camera has the driver's keys, and none after their death", async () => {
  const { run, world, player } = await drive({}, { latency: 40 });
  const { press, real, body } = player;
  const car = world.addVehicle('zembrick-vehicles.car', real().team, 0, new V()) as Vehicle;
  car.enter(real());
  run(0.5);
  press('KeyW');
  run(0.5);
  const actions = () => cameraContext(body(), player.world).context.actions;
  expect(actions().moveY).toBe(1);
  real().die();
  run(0.5);
  expect(actions()).toEqual({});
});

test("the player's own car steers soon after the server's, never halts, and pushes what it hits", async () => {
  const { run, stall, world, player } = await drive({}, { latency: 40 });
  const { session, press, input, real, replicaOf } = player;
  const car = world.addVehicle('zembrick-vehicles.car', real().team, 0, new V()) as Vehicle;
  car.enter(real());
  press('KeyW');
  run(3);
  const drawn = replicaOf(car);
  const jerks = watchJerks(drawn);
  for (const key of ['KeyA', 'KeyD', 'KeyA', 'KeyD']) {
    const start = car.heading;
    const turnedAfter = { server: 0, window: 0 };
    press(key);
    run(0.5, () => {
      jerks.frame();
      if (Math.abs(wrapAngle(car.heading - start)) < 0.02) turnedAfter.server += FRAME;
      if (Math.abs(wrapAngle(drawn.heading - start)) < 0.02) turnedAfter.window += FRAME;
    });
    expect(turnedAfter.window - turnedAfter.server).toBeLessThan(0.11);
    input.down.delete(key);
    // As after a lost packet.
    stall(0.1);
    run(0.7, jerks.frame);
  }
  // Half a metre a frame.
  expect(car.speed()).toBeGreaterThan(25);
  expect(jerks.worst).toBeLessThan(0.25);

  world.physics?.addProp('crate', car.toWorld(new V(0, 0.6, 40), new V()));
  run(0.5);
  let gap = Infinity;
  run(1.5, () => {
    for (const { matrix } of session.props())
      gap = Math.min(gap, drawn.toLocal(new V().setFromMatrixPosition(matrix), new V()).z);
  });
  // They touch at 2.6 m. If the crate were drawn in the past, it would get to the seats.
  expect(gap).toBeGreaterThan(1.5);
  expect(gap).toBeLessThan(3);
});

test('whoever gets up in a moving boat stays in the same place on the sea', async () => {
  const heights = terrain.heights.map(() => -12);
  const sea = { ocean: true, terrain: { ...terrain, heights } };
  const { run, world, player } = await drive(sea, { latency: 40 });
  const { press, real, body, replicaOf } = player;
  const boat = world.addBoat('rowboat', { wood: 1, trim: 2 }, 0, 0) as Boat;
  real().board(boat, boat.helm?.standSpot ?? new V());
  if (boat.helm) real().sit(boat.helm);
  press('KeyW');
  run(4);
  const jerks = watchJerks(replicaOf(boat));
  press('KeyF');
  run(1, jerks.frame);
  expect(body().state).toBe('deck');
  expect(jerks.worst).toBeLessThan(0.02);
});
