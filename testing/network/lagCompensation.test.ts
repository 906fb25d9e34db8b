// Remote players' attacks on what moves, aimed at where their screen shows it.
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { type Object3D, Quaternion } from '#scene/three.ts';
import type { ServerConfig } from '#server/serverConfig.ts';
import type { WireMessage } from '#session/protocol/messages.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { type Line, type SimulatedPlayer, simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

/** Two players with rifles, and the first one's replica of the second. */
async function duel(line: Line, settings: Partial<ServerConfig> = {}) {
  const server = await createTestServer(settings);
  const network = simulateNetwork(server, line);
  const [shooter, runner] = [await network.join('Shooter'), await network.join('Runner')];
  shooter.real().pos.set(0, 0, 20);
  runner.real().pos.set(0, 0, 0);
  network.run(2);
  const drawn = shooter.replicaOf(runner.real());
  const aim = (): void => shooter.body().faceToward(drawn.pos.clone().setY(1.1));
  const hurt: Character[] = [];
  server.world.events.on('hurt', ({ character }) => {
    hurt.push(character);
    character.health = 100;
  });
  return { ...network, server, shooter, runner, drawn, aim, hurt };
}

function sprint({ body, press, input }: SimulatedPlayer, yaw: number): void {
  input.down.clear();
  body().yaw = yaw;
  press('KeyW');
  press('ShiftLeft');
}

/** Shoots ten times at a runner who turns back and forth. */
function hitsOf10({ run, shooter, runner, hurt }: Awaited<ReturnType<typeof duel>>, step: () => void) {
  let hits = 0;
  for (let burst = 0; burst < 10; burst++) {
    sprint(runner, burst % 2 ? Math.PI / 2 : -Math.PI / 2);
    run(0.8, step);
    hurt.length = 0;
    shooter.input.clicked = true;
    run(0.4, step);
    if (hurt.includes(runner.real())) hits++;
  }
  return hits;
}

test("the server knows a player's round-trip time within a second", async () => {
  const server = await createTestServer();
  await simulateNetwork(server, { latency: 150 }).join('Newcomer');
  const [player] = server.state.players.values();
  expect(player?.ping).toBeCloseTo(150, -2);
});

test.each<[Line, Partial<ServerConfig>]>([
  [{ latency: 0 }, {}],
  [{ latency: 60 }, {}],
  [{ latency: 150 }, {}],
  [{ latency: 60, frameRate: 10 }, {}],
  [{ latency: 100 }, { snapshotRate: 5 }],
  [{ latency: 100 }, { tickRate: 20 }],
])('with %j and %j, shots at the drawn body of a runner hit', async (line, settings) => {
  const jitter = (line.latency ?? 0) / 5;
  const players = await duel({ ...line, jitter }, settings);
  expect(hitsOf10(players, players.aim)).toBeGreaterThanOrEqual(9);
});

test('shots hit the drawn body of a runner, too, where late snapshots delay what is drawn', async () => {
  const players = await duel({ latency: 20 });
  const { session } = players.shooter;
  const { onMessage } = session.connection;
  const held: WireMessage[] = [];
  session.connection.onMessage = (message) => held.push(message);
  let frame = 0;
  const holdUpOnceASecond = (): void => {
    players.aim();
    if (frame++ % 60 > 12) for (const message of held.splice(0)) onMessage(message);
  };
  expect(hitsOf10(players, holdUpOnceASecond)).toBeGreaterThanOrEqual(9);
  expect(session.extraDelay).toBeGreaterThan(0.1);
});

test('on a very slow line, nobody is hit who has been behind a wall for 400 ms', async () => {
  const { run, server, shooter, runner, drawn, aim, hurt } = await duel({ latency: 1000 });
  const definition = { label: 'Wall', size: [8, 4, 0.5], color: 0, physics: { mode: 'fixed', mass: 1 } };
  server.world.objects.create(definition, { position: [8, 2, 2] });
  sprint(runner, -Math.PI / 2);
  const isCovered = ({ pos }: Character): boolean => pos.x > 5;
  let [coveredFor, shots] = [0, 0];
  shooter.real().item.ammo = 100;
  server.world.events.on('shot', () => {
    if (coveredFor > 0.4) shots++;
  });
  for (let frame = 0; !isCovered(drawn); frame++) {
    shooter.input.clicked = frame % 8 === 0;
    run(1 / 60, aim);
    coveredFor = isCovered(runner.real()) ? coveredFor + 1 / 60 : 0;
    if (coveredFor > 0.4) expect(hurt).toEqual([]);
    hurt.length = 0;
  }
  expect(shots).toBeGreaterThan(0);
});

test('a blow reaches a runner who is drawn within reach', async () => {
  const { run, shooter, runner, hurt } = await duel({ latency: 150 });
  shooter.real().give('knife', 0);
  shooter.real().pos.set(0, 0, 3.2);
  shooter.real().select('melee');
  run(1);
  for (const player of [shooter, runner]) sprint(player, 0);
  run(1);
  shooter.input.clicked = true;
  run(1);
  expect(hurt).toEqual([runner.real()]);
});

test('shots at a moving target that a player has built hit it where it is drawn', async () => {
  const { run, server, shooter } = await duel({ latency: 150 });
  const { objects } = server.world;
  const target = {
    label: 'Target',
    size: [0.6, 1, 0.1],
    color: 0,
    physics: { mode: 'dynamic', mass: 1000 },
    components: { health: { maximum: 1000 } },
  };
  const record = objects.require(objects.create(target, { position: [-6, 1.5, 8] }));
  record.body?.setGravityScale(0, true);
  record.body?.setLinvel({ x: 3, y: 0, z: 0 }, true);
  const aim = (): void => {
    const seen = [...shooter.session.records.byId.values()].find(({ type }) => type === 'object');
    const { node } = (seen?.replica?.entity ?? {}) as { node?: Object3D };
    if (node) shooter.body().faceToward(node.position);
  };
  run(1, aim);
  const healths = Array.from({ length: 5 }, () => {
    shooter.input.clicked = true;
    run(0.5, aim);
    return record.health;
  });
  expect(new Set(healths).size).toBe(5);
  expect(healths[0]).toBeLessThan(1000);
});

test('shots at a driving car hit it where it is drawn, and not who sits in it', async () => {
  const { run, server, shooter, runner, hurt } = await duel({ latency: 150 });
  runner.world.command('car');
  run(1);
  runner.press('KeyF');
  run(0.5);
  const car = server.world.vehicles[0] as Vehicle;
  const seen = shooter.replicaOf(car);
  shooter.real().pos.set(15, 0, -30);
  runner.press('KeyW');
  const aim = () => shooter.body().faceToward(seen.pos.clone().setY(seen.pos.y + 0.8));
  while (seen.pos.z > -25) run(1 / 60, aim);
  const { health } = car;
  shooter.input.clicked = true;
  run(0.5, aim);
  expect([car.health < health, hurt]).toEqual([true, []]);
});

test('a turning jet hits what its nose is drawn pointing at', async () => {
  const { run, server, shooter } = await duel({ latency: 150 });
  const { world } = server;
  const jet = world.addVehicle('jet', shooter.real().team, 0, new V()) as Vehicle;
  const target = world.addVehicle('tank', 'neutral', 0, new V(0, 0, 25), Math.PI / 2) as Vehicle;
  jet.enter(shooter.real());
  let heading = -1.5;
  const turn = (): void => {
    heading += 1 / 60;
    jet.physicsBody?.setTranslation(new V(30 * heading, 0, 0), true);
    jet.physicsBody?.setRotation(new Quaternion().setFromAxisAngle(new V(0, 1, 0), heading), true);
  };
  run(1, turn);
  const seen = shooter.replicaOf(jet);
  while (seen.heading < 0) run(1 / 60, turn);
  shooter.input.clicked = true;
  run(0.5, turn);
  expect(target.health).toBeLessThan(target.maxHealth);
});
