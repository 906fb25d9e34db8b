// Real remote sessions on a real server, over a simulated line.
import { expect, onTestFinished, test, vi } from 'vitest';
import { targetOf } from '#client/screens/inventory/inventoryRequests.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { INVENTORY } from '#content/stock/inventory.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { V } from '#core/vector.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { Object3D } from '#scene/three.ts';
import { startRound } from '#server/rounds.ts';
import type { Player } from '#server/serverState.ts';
import { Character } from '#simulation/characterEntity/character.ts';
import { gunPose } from '#simulation/combat/weapons/gunPose.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import type { InventoryView } from '#simulation/inventory/service/views.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { modePackage } from '../testContent.ts';
import { shortestStep, simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

const BAD_LINE = { latency: 150, jitter: 30 };

test('on a bad line the own body answers at once and never snaps, and others never jump backwards', async () => {
  const { run, join } = simulateNetwork(await createTestServer(), BAD_LINE);
  const [runner, watcher] = [await join('Runner'), await join(' ∞Inf')];
  const { prediction } = runner.session;
  const seen = watcher.replicaOf(runner.real());
  runner.press('KeyW');
  run();
  expect([runner.body().pos.z < -0.05, runner.real().pos.z]).toEqual([true, 0]);

  let [largest, backwards, lastZ] = [0, 0, seen.pos.z];
  const watch = (): void => {
    largest = Math.max(largest, prediction.lastError);
    backwards = Math.max(backwards, seen.pos.z - lastZ);
    lastZ = seen.pos.z;
    expect(prediction.active).toBe(true);
  };
  for (const key of ['ShiftLeft', 'KeyA', 'KeyD', 'Space', 'KeyA', 'KeyC', 'Space', 'KeyD']) {
    runner.press(key);
    run(1.2, watch);
    runner.input.down.delete(key);
  }
  runner.input.down.clear();
  run(1, watch);
  console.log(`The largest correction was ${largest.toFixed(3)} m`);
  expect([prediction.snaps, backwards]).toEqual([0, 0]);
  expect(runner.real().pos.z).toBeLessThan(-20);
  for (const shown of [runner.body(), seen])
    expect(shown.pos.distanceTo(runner.real().pos)).toBeLessThan(0.02);
  expect(runner.session.rtt).toBeGreaterThan(110);
});

test('others walk without halts for a player who gets only every other snapshot', async () => {
  const server = await createTestServer();
  const network = simulateNetwork(server, { latency: 60 });
  const [runner, watcher] = [await network.join('Runner'), await network.join('Watcher')];
  const [, { client }] = [...server.state.players.values()] as [Player, Player];
  vi.spyOn(client, 'isCongested', 'get').mockImplementation(() => server.state.ticks % 6 < 3);
  runner.press('KeyW');
  network.run(3);
  expect(shortestStep(network, watcher.replicaOf(runner.real()), 2)).toBeGreaterThan(0.03);
});

test('on a bad line the own body jumps over low walls without a leap', async () => {
  const objects = [4, 9, 14, 19].map(
    (away): MapObject => ({
      id: `wall-${away}`,
      type: 'block',
      position: [0, 0.45, -away],
      size: [30, 0.9, 2.5],
      yaw: 0,
      color: 0,
      properties: { walkable: false },
    }),
  );
  const { run, join } = simulateNetwork(await createTestServer({}, { mapData: { objects } }), BAD_LINE);
  const runner = await join('Runner');
  const last = runner.body().pos.clone();
  runner.press('KeyW');
  runner.press('ShiftLeft');
  for (let jumps = 0; jumps < 15; jumps++) {
    runner.press('Space');
    run(0.37, () => {
      const { x, z } = runner.body().pos;
      expect(Math.hypot(x - last.x, z - last.z)).toBeLessThan(0.25);
      last.copy(runner.body().pos);
    });
    runner.input.down.delete('Space');
  }
  expect(runner.real().pos.z).toBeLessThan(-21);
});

test('whoever rises in a jump is in the air to others, too', async () => {
  const { run, join } = simulateNetwork(await createTestServer(), { latency: 60 });
  const [jumper, watcher] = [await join('Jumper'), await join('Watcher')];
  const replica = watcher.replicaOf(jumper.real());
  const states = new Set<string>();
  const speeds: number[] = [];
  jumper.press('Space');
  run(0.5, () => {
    if (replica.pos.y > 0.01) states.add(replica.state);
    speeds.push(replica.vel.y);
  });
  expect([...states]).toEqual(['air']);
  // The legs follow the speed.
  expect(Math.max(...speeds.map((speed, n) => speed - (speeds[n - 1] ?? 0)))).toBeLessThan(3);
});

test('whoever comes back to life keeps the direction that the mode gave them', async () => {
  const server = await createTestServer();
  const { run, join, stall } = simulateNetwork(server, { latency: 100 });
  const { body, real, session } = await join('Ann');
  body().yaw = 2;
  run(0.5);
  real().die();
  run(0.5);
  // As after a lost packet.
  stall(0.2);
  const participant = server.world.participants.find(({ id }) => id === session.welcome.id);
  server.world.mode?.join?.(participant as Participant);
  const directions = new Set<number>();
  run(0.5, () => directions.add(real().yaw));
  expect([...directions]).toEqual([0]);
});

test('whoever is shot lying does not stand up first', async () => {
  const { run, join } = simulateNetwork(await createTestServer(), { latency: 60 });
  const [victim, watcher] = [await join('Victim'), await join('Watcher')];
  const replica = watcher.replicaOf(victim.real());
  victim.press('KeyP');
  run(2);
  victim.real().die();
  const stances: number[] = [];
  run(0.5, () => replica.alive && stances.push(replica.prone));
  expect(Math.min(...stances)).toBe(1);
});

test('a player far away gets every snapshot', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, { latency: 650 });
  await join('Ann');
  const [player] = server.state.players.values();
  const ping = vi.spyOn(player!.client, 'ping');
  run(5);
  expect(ping).toHaveBeenCalledTimes(5 * server.state.config.snapshotRate);
});

test('brushing past somebody pushes the own body aside evenly', async () => {
  const { run, join } = simulateNetwork(await createTestServer(), { latency: 60 });
  const [runner, other] = [await join('Runner'), await join('Other')];
  other.real().pos.set(0.3, 0, -3);
  runner.press('KeyW');
  const [last, move] = [runner.body().pos.clone(), new V()];
  run(2, () => {
    const next = runner.body().pos.clone().sub(last);
    expect(move.distanceTo(next)).toBeLessThan(0.06);
    move.copy(next);
    last.add(next);
  });
  expect(runner.real().pos.z).toBeLessThan(-5);
});

test('a player shoots another, searches the body, and the other continues', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, BAD_LINE);
  const [killer, victim] = [await join('Killer'), await join('Victim')];
  const heard = vi.fn();
  const confirmed = vi.fn();
  victim.world.events.on('shot', ({ character }) => heard(character.name));
  killer.world.events.on('hitConfirm', ({ victim, fatal }) => confirmed(victim?.name, fatal));
  const target = killer.replicaOf(victim.real());
  expect([target.item.id, target.inv.weapons.primary1, killer.body().item.ammo]).toEqual([
    'rifle',
    undefined,
    killer.real().item.ammo,
  ]);

  killer.real().pos.x = 8.5;
  run(0.5);
  killer.body().faceToward(target.pos.clone().setY(1.2));
  for (let clicks = 0; clicks < 20 && target.alive; clicks++) {
    // Pressed and released within one frame.
    killer.input.clicked = true;
    run(0.5);
  }
  expect(heard).toHaveBeenCalledWith('Killer');
  expect(confirmed).toHaveBeenLastCalledWith('Victim', true);
  expect([target.alive, victim.body().alive, target.corpse?.phase]).toEqual([false, false, 'body']);
  run(0.5);
  expect(victim.world.status()).toEqual({ kills: 1 });
  expect(killer.session.interaction?.label).toMatch(/Search/);

  const request = { action: 'inspect', target: { kind: 'body', id: target.corpse?.id } } as const;
  const view = killer.session.inventoryRequest<InventoryView>(request);
  run(4);
  expect(JSON.stringify(await view)).toMatch(/"selected":\{.*"rifle"/);
  const answer = victim.session.continueDeath(String(victim.session.hud?.death?.id));
  // Its screen would close those that the mode opens for the new character.
  run(1, () => expect(victim.body().alive && victim.session.hud?.death).toBeFalsy());
  expect(await answer).toMatchObject({ ok: true });
  expect([victim.body().alive, victim.world.status().alive, victim.session.hud?.death]).toEqual([
    true,
    true,
    undefined,
  ]);
});

test('whoever picks something up with full pockets is told so, and nobody else', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, BAD_LINE);
  const [told, others] = [vi.fn(), vi.fn()];
  const ann = await join('Ann', { onNotice: told });
  await join('Bob', { onNotice: others });
  for (let count = 0; count < 2; count++) server.world.pickups.spawnItems([makeItem('rpg')], ann.real().pos);
  for (let press = 0; press < 2; press++) {
    run(0.5);
    ann.press('KeyF');
    run(0.5);
  }
  expect([told.mock.calls, others.mock.calls]).toEqual([[['No room in your pockets']], []]);
});

test('a player can carry any number of bags within each other', async () => {
  const { run, join } = simulateNetwork(await createTestServer());
  const { body, real } = await join('Collector');
  let bag = makeItem('daypack');
  for (let bags = 1; bags < 40; bags++) {
    const outer = makeItem('daypack');
    outer.grids?.[0]?.place(bag, 0, 0);
    bag = outer;
  }
  real().inv.add(bag);
  run(1);
  expect(body().inv.has('daypack')).toBe(true);
});

test('the item in hand appears after a switch, and the next stone after a throw', async () => {
  const { run, join } = simulateNetwork(await createTestServer());
  const { body, real, press, input } = await join('Ann');
  press(`Digit${1 + INVENTORY.keys.indexOf('rocks')}`);
  run();
  const switching = body().cooldown;
  input.down.clear();
  run(0.5);
  expect([real().item.id, switching > 0, body().cooldown]).toEqual(['rock', true, 0]);
  input.clicked = true;
  run(0.2);
  expect(body().cooldown).toBeGreaterThan(0.1);
  run(2);
  expect(body().cooldown).toBe(0);
});

test("a shot kicks the shooter's view, also on the server", async () => {
  const { run, join } = simulateNetwork(await createTestServer());
  const { body, real, input } = await join('Ann');
  input.clicked = true;
  run(0.5);
  expect(body().pitch).toBeGreaterThan(0.001);
  expect(real().pitch).toBeCloseTo(body().pitch, 2);
});

test('the victim hears the fatal shot in the same frame as the death', async () => {
  const { run, join } = simulateNetwork(await createTestServer(), BAD_LINE);
  const [killer, victim] = [await join('Killer'), await join('Victim')];
  killer.real().pos.x = 8.5;
  victim.real().health = 1;
  run(0.5);
  killer.body().faceToward(killer.replicaOf(victim.real()).pos.clone().setY(1.2));
  const frame: string[] = [];
  const frames: string[] = [];
  for (const name of ['shot', 'died'] as const) victim.world.events.on(name, () => frame.push(name));
  killer.input.clicked = true;
  run(1, () => {
    if (frame.length > 0) frames.push(frame.splice(0).sort().join());
  });
  expect(frames).toEqual(['died,shot']);
});

test('others learn of a death whose body is gone at once, as in a tank that explodes', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, BAD_LINE);
  const { world } = await join('Watcher');
  const driver = server.world.addCharacter({ team: 'x', shirt: 0, name: 'Driver' });
  const tank = server.world.addVehicle('tank', 'x', 0, new V(14, 0, 4)) as Vehicle;
  tank.enter(driver);
  run(1);
  const names = () => world.characters.map(({ name }) => name);
  expect(names()).toContain('Driver');
  const died = vi.fn();
  world.events.on('died', ({ character }) => died(character.name));
  tank.destroy();
  run(1);
  expect(died.mock.calls).toEqual([['Driver']]);
  expect(names()).not.toContain('Driver');
});

test('a player whose mode takes their body in the moment of death learns of it without delay', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, BAD_LINE);
  const { world, real } = await join('Ann');
  const died = vi.fn();
  world.events.on('died', ({ character }) => died(character.name));
  const body = real();
  body.die();
  server.world.removeCharacter(body);
  // Otherwise the body would stand before the camera for a moment.
  run(1, () => expect(world.characters.filter((one) => one !== world.player).length).toBe(0));
  expect(died.mock.calls).toEqual([['Ann']]);
});

test('automatic fire reaches everybody evenly, and its fatal shot comes with the death', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, { latency: 60 });
  const [shooter, watcher] = [await join('Shooter'), await join('Watcher')];
  const target = server.world.addCharacter({ team: 'x', shirt: 0 });
  target.placeOnGround(new V(0, 0, -5));
  target.health = 10_000;
  let frame = 0;
  const framesOf = ({ world }: typeof shooter, name: 'shot' | 'hitConfirm' | 'died') => {
    const frames: number[] = [];
    world.events.on(name, () => frames.push(frame));
    return frames;
  };
  const [own, hits, seen, deaths] = [
    framesOf(shooter, 'shot'),
    framesOf(shooter, 'hitConfirm'),
    framesOf(watcher, 'shot'),
    framesOf(watcher, 'died'),
  ];
  const fire = (): void => {
    frame++;
    shooter.body().faceToward(new V(0, 1.2, -5));
  };
  shooter.input.mouseHeld = true;
  run(2, fire);
  // The rifle fires every 140 ms, which are 8.4 frames.
  for (const frames of [own, seen]) {
    const gaps = frames.slice(1).map((at, index) => at - Number(frames[index]));
    expect([Math.min(...gaps), Math.max(...gaps)]).toEqual([8, 9]);
  }
  expect(hits).toEqual(own);
  target.health = 1;
  run(0.5, fire);
  expect(seen).toContain(deaths[0]);
});

test('no blast is lost among the automatic fire of a crowd', async () => {
  const { world, ...server } = await createTestServer();
  const { run, join } = simulateNetwork({ world, ...server });
  const watcher = await join('Watcher');
  const crowd = Array.from({ length: 128 }, (_, n) => {
    const shooter = world.addCharacter({ team: 'x', shirt: 0 });
    shooter.placeOnGround(new V(n % 16, 0, -20 - n / 16));
    shooter.inv.weapons.primary1 = makeItem('smg');
    shooter.held = 'primary1';
    return shooter;
  });
  run(0.5);
  const seen = { shots: 0, blasts: 0 };
  watcher.world.events.on('shot', () => seen.shots++);
  watcher.world.events.on('explosion', () => seen.blasts++);
  for (let volley = 0; volley < 10; volley++) {
    for (const shooter of crowd) world.onShot(shooter);
    world.explode(new V(0, 0, 60), { damage: 1, radius: 1 });
    run(1 / 15);
  }
  run(0.5);
  expect(seen).toEqual({ shots: 1280, blasts: 10 });
});

test('others see the flash of an aimed gun at its muzzle', async () => {
  const { run, join } = simulateNetwork(await createTestServer(), { latency: 60 });
  const [shooter, watcher] = [await join('Shooter'), await join('Watcher')];
  const seen = watcher.replicaOf(shooter.real());
  const flashes: number[] = [];
  vi.spyOn(watcher.world.effects, 'shot').mockImplementation((from) => {
    flashes.push(from.distanceTo(gunPose(seen, 'third').muzzle));
  });
  shooter.input.rightHeld = true;
  run(1);
  shooter.input.clicked = true;
  run(0.5);
  expect([seen.aimT, flashes]).toEqual([1, [expect.closeTo(0)]]);
});

test("a player's own shots and switches show without the delay of others' actions", async () => {
  const { run, join } = simulateNetwork(await createTestServer(), BAD_LINE);
  const { world, body, real, press, input } = await join('Ann');
  real().give('shotgun', 3, 20);
  real().select('primary1');
  run(0.5);
  const frame: string[] = [];
  vi.spyOn(world.effects, 'shot').mockImplementation((from) => {
    frame.push(`flash ${from.distanceTo(gunPose(body()).muzzle).toFixed(3)}`);
  });
  world.events.on('shot', () => frame.push('sound'));
  press('KeyD');
  input.mouseHeld = true;
  const frames = new Set<string>();
  const kicks: number[] = [];
  run(1, () => {
    if (frame.length > 0) kicks.push(body().fireAnim);
    frames.add(frame.splice(0).join());
  });
  expect([...frames]).toEqual(['', 'flash 0.000,sound']);
  expect(Math.min(...kicks)).toBeGreaterThan(0.8);

  press(`Digit${1 + INVENTORY.keys.indexOf('primary2')}`);
  const held = new Set<string>();
  run(0.5, () => held.add(body().item.id));
  expect([...held, real().item.id]).toEqual(['shotgun', 'shotgun']);
});

test('a player sees the end of every reload, also of the weapons of a vehicle', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server);
  const ann = await join('Ann');
  const tank = server.world.addVehicle('tank', ann.real().team, 0, new V(0, 0, -20), 0) as Vehicle;
  const seen = () => {
    const [cannon] = ann.replicaOf(tank).seats[0]?.weapons ?? [];
    return [ann.body().reloading, cannon?.reloadT, cannon?.cooldown];
  };
  for (let rest = 0; rest < 0.01; rest += 0.001) {
    ann.real().reloadT = 0.2 + rest;
    run(0.4);
    expect(seen()[0]).toBe(false);
  }
  tank.enter(ann.real());
  run(1);
  for (let rest = 0; rest < 0.01; rest += 0.001) {
    Object.assign(tank.seats[0]!.weapons[0]!, { reloadT: 0.2 + rest, cooldown: 0.2 + rest });
    run(0.4);
    expect(seen()).toEqual([false, 0, 0]);
  }
});

test('others see a rocket leave with its shot, move at once and meet its explosion', async () => {
  const { run, join } = simulateNetwork(await createTestServer(), BAD_LINE);
  const [shooter, watcher] = [await join('Shooter'), await join('Watcher')];
  const { world, session } = watcher;
  shooter.real().give('rpg', 1);
  shooter.body().pitch = -0.05;
  run(1);
  const seen: string[] = [];
  world.events.on('shot', () => seen.push('shot'));
  world.events.on('explosion', ({ owner }) => seen.push(`explosion by ${owner?.name}`));
  const path: number[] = [];
  shooter.input.clicked = true;
  run(2, () => {
    const rocket = [...session.records.byId.values()].find(({ type }) => type === 'ordnance')?.replica;
    const { mesh } = (rocket?.entity ?? {}) as { mesh?: Object3D };
    if (mesh?.visible) path.push(mesh.position.z);
    const state = mesh?.visible ? 'rocket' : 'nothing';
    if (seen.findLast((name) => name === 'rocket' || name === 'nothing') !== state) seen.push(state);
  });
  expect(seen).toEqual(['nothing', 'shot', 'rocket', 'explosion by Shooter', 'nothing']);
  expect(watcher.replicaOf(shooter.real()).item.ammo).toBe(0);
  expect(path[1]).toBeLessThan(Number(path[0]));
});

test('a blast shows in the same frame as what it does, to who is hit, who threw it and who watches', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, BAD_LINE);
  const players = [await join('Thrower'), await join('Victim'), await join('Watcher')];
  const [thrower, victim, watcher] = players.map(({ real }) => real()) as [Character, Character, Character];
  watcher.pos.x = 50;
  const heli = server.world.addVehicle('heli', 'x', 0, new V(14, 0, 4)) as Vehicle;
  heli.health = 1;
  const { objects, objectDefinitions } = server.world;
  const crate = objects.create(objectDefinitions.get('engine.crate'), { position: [12, 0.5, 2] });
  const crateId = server.world.replication.id(objects.require(crate));
  run(1);
  const seen = players.map(({ world, session, replicaOf }) => {
    const frames: string[][] = [];
    const events: string[] = [];
    world.events.on('explosion', () => events.push('blast'));
    world.events.on('hitConfirm', () => events.push('hit'));
    const [target, craft] = [replicaOf(victim), replicaOf(heli)];
    const isWhole = {
      body: () => target.alive,
      heli: () => craft.alive,
      crate: () => !!session.entity(crateId),
    };
    return { frames, events, isWhole, gone: new Set<string>() };
  });
  const off = server.world.events.on('simulationStep', () => {
    off();
    server.world.explode(new V(11, 0.3, 1), { damage: 400, radius: 9, owner: thrower });
  });
  run(1, () => {
    for (const { frames, events, isWhole, gone } of seen) {
      for (const [name, check] of Object.entries(isWhole)) {
        if (gone.has(name) || check()) continue;
        gone.add(name);
        events.push(name);
      }
      if (events.length > 0) frames.push([...new Set(events.splice(0))].sort());
    }
  });
  expect(seen.map(({ frames }) => frames)).toEqual([
    [['blast', 'body', 'crate', 'heli', 'hit']],
    [['blast', 'body', 'crate', 'heli']],
    [['blast', 'body', 'crate', 'heli']],
  ]);
});

test('packages read the same of everybody in a window as on the server', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server);
  const { world } = await join('Ann');
  const bob = await join('Bob');
  const goat = server.world.addCharacter({ team: 'herd', shirt: 0, name: 'Goat' });
  goat.placeOnGround({ x: 5, y: 0, z: 5 });
  bob.press('KeyC');
  run(1);
  const members = ['id', 'name', 'team', 'isPlayer', 'bodyId', 'alive', 'state', 'stance'] as const;
  const read = (character: Character) => members.map((name) => character[name]);
  expect(world.characters.map(read)).toEqual(server.world.characters.map(read));
});

test('others see the model that a player has chosen', async () => {
  const { join } = simulateNetwork(await createTestServer());
  const { world } = await join('Watcher');
  const created = vi.spyOn(world.presentation, 'character');
  await join('Chosen', {}, { modelId: 'suit' });
  expect(created.mock.calls.map(([, , modelId, , variation]) => ({ modelId, variation }))).toEqual([
    { modelId: 'suit', variation: 0 },
  ]);
});

test('a player looks alike to everybody, also when coming back into range and in the next life', async () => {
  const server = await createTestServer({ interestRange: 20 });
  const { run, join } = simulateNetwork(server);
  const watch = async (name: string) => {
    const { world } = await join(name);
    const created = vi.spyOn(world.presentation, 'character');
    return () => created.mock.calls.splice(0).map(([, , modelId, , variation]) => ({ modelId, variation }));
  };
  const seenByAnn = await watch('Ann');
  const seenByBob = await watch('Bob');
  seenByAnn();
  const { real } = await join('Any');
  const faces = seenByAnn();
  expect(faces).toEqual([{ modelId: real().modelId, variation: expect.any(Number) }]);
  expect(seenByBob()).toEqual(faces);
  const { x } = real().pos;
  for (const place of [x + 100, x]) {
    real().pos.x = place;
    run(0.5);
  }
  expect([seenByAnn(), seenByBob()]).toEqual([faces, faces]);
  const { participant, pos } = real();
  (server.world.mode as GameMode).spawnParticipant(participant as Participant, pos);
  run(0.5);
  expect([seenByAnn(), seenByBob()]).toEqual([faces, faces]);
});

test("a player's window knows the factions that the mode has made", async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server);
  const [ann, bob] = [await join('Ann'), await join('Bob')];
  const [reds, blues] = [ann.real().team, bob.real().team];
  server.world.factions.define(reds, { label: 'Reds', color: 0xff0000, relations: { [blues]: 'hostile' } });
  // A script's colour may be anything.
  server.world.factions.define(blues, { color: new V() as unknown as number });
  run(0.5);
  const { factions } = ann.world;
  expect(factions.isTarget(ann.body(), ann.replicaOf(bob.real()))).toBe(true);
  expect(factions.get(reds)).toEqual(server.world.factions.get(reds));
});

test('night falls for the players when the mode says so', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server);
  const { daylight } = (await join('Ann')).world;
  server.world.daylight.start(22);
  run(0.5);
  expect([daylight.running, daylight.isNight]).toEqual([true, true]);
  server.world.daylight.stop();
  run(0.5);
  expect([daylight.running, daylight.isNight]).toEqual([false, false]);
});

test('a player can have endless health, money and rounds, and no team any more', async () => {
  const { run, join } = simulateNetwork(await createTestServer());
  const [watcher, { real, body }] = [await join('Watcher'), await join('Ann')];
  const seen = watcher.replicaOf(real());
  const controllerState = { limit: Number.MAX_VALUE };
  Object.assign(real(), { health: Infinity, cash: Infinity, team: undefined, controllerState });
  real().item.ammo = Infinity;
  run(0.5);
  expect(watcher.replicaOf(real())).toBe(seen);
  expect(seen.team).toBe('');
  expect(body()).toMatchObject({ health: Infinity, cash: Infinity, team: '', controllerState });
  expect(body().item.ammo).toBe(Infinity);
});

test('a player and the server agree on which throwable is in hand', async () => {
  const { run, join } = simulateNetwork(await createTestServer());
  const { real, body, press, input } = await join('Ann');
  for (const id of ['duffel', 'grenade', 'smokeGrenade']) real().inv.addNew(id);
  run(0.5);
  const held = () => [real().item.id, body().item.id];
  for (const item of ['grenade', 'smokeGrenade']) {
    press('Digit5');
    run(0.5);
    input.down.clear();
    expect(held()).toEqual([item, item]);
  }
  real().selectThrowable('grenade');
  run(0.5);
  expect(held()).toEqual(['grenade', 'grenade']);
});

test('a medic sees whom to heal, and heals', async () => {
  const { run, join } = simulateNetwork(await createTestServer());
  const [medic, patient] = [await join('Medic'), await join('Pat')];
  Object.assign(patient.real(), { team: medic.real().team, health: 50 });
  patient.real().pos.set(0, 0, -2);
  medic.real().inv.addNew('healTool');
  medic.real().equipSlot(1 + INVENTORY.keys.indexOf('tool'));
  run(0.5);
  expect(medic.session.hud?.patient).toEqual({ name: 'Pat', health: 50, treated: false });
  medic.input.mouseHeld = true;
  run(1);
  expect(medic.session.hud?.patient).toMatchObject({ treated: true });
  expect(patient.session.hud?.help).toBe('Healed by Medic');
  expect(patient.body().health).toBeGreaterThan(55);
  expect(patient.replicaOf(medic.real()).healingTarget).toBe(patient.body());
  medic.input.mouseHeld = false;
  run(1);
  expect(patient.session.hud?.help).toBeUndefined();
});

test('a placed object stops the player at once, and no longer when it is gone', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, BAD_LINE);
  const { session, body, press } = await join('Ann');
  const definition = { label: 'Wall', size: [4, 3, 1], color: 0, physics: { mode: 'fixed', mass: 1 } };
  const wall = server.world.objects.create(definition, { position: [0, 1.5, -3] });
  run(0.5);
  press('KeyW');
  let largest = 0;
  run(2, () => {
    largest = Math.max(largest, session.prediction.lastError);
  });
  expect(largest).toBeLessThan(0.1);
  expect(body().pos.z).toBeCloseTo(-2.05);
  server.world.objects.remove(wall);
  run(2);
  expect(body().pos.z).toBeLessThan(-4);
});

test('a thrown object moves and turns in every frame, not only with each snapshot', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server);
  const { session } = await join('Ann');
  const { objects, replication } = server.world;
  const handle = objects.create(server.world.objectDefinitions.get('engine.crate'), {
    position: [0, 30, -5],
  });
  const record = objects.require(handle);
  record.body?.setLinvel(new V(6, 0, 0), true);
  record.body?.setAngvel(new V(0, 3, 0), true);
  run(0.5);
  const { node } = session.entity(replication.id(record)) as { node?: Object3D };
  const poses = new Set<string>();
  run(0.5, () => poses.add(JSON.stringify([node?.position.x, node?.quaternion.y])));
  expect(poses.size).toBe(30);
  run(6);
  expect(node?.position.distanceTo(new V(...objects.inspect(handle).position))).toBeLessThan(0.01);
});

test('a player drives a car that the other sees move', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, BAD_LINE);
  const [driver, watcher] = [await join('Driver'), await join('Watcher')];
  driver.world.command('car');
  run(1);
  const seen = watcher.replicaOf(driver.real());
  const start = seen.pos.clone();
  const moves: number[] = [];
  driver.press('KeyF');
  run(0.5, () => seen.vehicle || moves.push(seen.pos.distanceTo(start)));
  // Nobody slides through the roof on the way in.
  expect(Math.max(...moves)).toBeLessThan(0.01);
  driver.press('KeyW');
  run(3);
  const [car] = watcher.world.vehicles;
  const [ownCar] = driver.world.vehicles;
  expect(car?.driver?.name).toBe('Driver');
  expect(car?.pos.z).toBeLessThan(-10);
  expect([driver.body().vehicle, driver.session.prediction.active]).toEqual([ownCar, false]);
  server.world.vehicles[0]?.destroy();
  run(0.5);
  expect(car?.alive).toBe(false);
  // The death camera looks at the wreck.
  const { diedOn, diedIn } = driver.body();
  expect({ diedOn, isOwnCar: diedIn === ownCar, alive: diedIn?.alive }).toEqual({
    diedOn: 'vehicle',
    isOwnCar: true,
    alive: false,
  });
});

test("getting into a jet turns the player's view, and not the jet", async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server, BAD_LINE);
  const { body, real } = await join('Pilot');
  const jet = server.world.addVehicle('jet', real().team, 0, new V(20, 0, 0)) as Vehicle;
  body().yaw = Math.PI / 2;
  run(1);
  jet.enter(real());
  run(1);
  for (const { yaw } of [body(), real()]) expect(Math.cos(yaw)).toBeCloseTo(-1, 4);
  expect(jet.heading).toBeCloseTo(0, 2);
});

test("a pilot has the jet's direction, warnings and gear", async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server);
  const { replicaOf } = await join('Pilot');
  const jet = server.world.addVehicle('jet', 'neutral', 0, new V(20, 0, 0)) as Vehicle;
  run(0.5);
  const seen = replicaOf(jet);
  expect([seen.warning, seen.parts.gear?.visible]).toEqual(['', true]);
  jet.physicsBody?.setTranslation(new V(20, 700, 0), true);
  jet.physicsBody?.setRotation({ x: 0, y: Math.SQRT1_2, z: 0, w: Math.SQRT1_2 }, true);
  run(0.5);
  expect([seen.warning, seen.parts.gear?.visible]).toEqual(['Altitude limit · descend', false]);
  expect(seen.forward(new V()).angleTo(new V(1, 0, 0))).toBeLessThan(0.3);
});

test('doors, objects, props, piles, boats, rocks and smoke appear, and go with the round', async () => {
  const server = await createTestServer(
    { roundRestartDelay: 3 },
    { mapData: { objects: [{ type: 'door', position: [0, 0, -5], size: [1, 2.2, 0.1] }] } },
  );
  const { run, join } = simulateNetwork(server);
  // A dialog of the last round may send a command as it closes.
  const onRound = vi.fn(() => world.command('refuse'));
  const hooks = { onEnded: vi.fn(), onRound, onNotice: vi.fn(), onChat: vi.fn() };
  const { world, session, real, body } = await join('Player', hooks);
  const nodes = world.scene.children.length;
  const { game } = server.world.mode as GameMode;
  game.objects.create('engine.lamp', { position: [5, 1, 5] });
  server.world.physics?.addProp('crate', new V(3, 1, 3), 0);
  server.world.pickups.spawnCash(new V(-4, 0, 4), 25);
  server.world.addBoat('rowboat', { wood: 1, trim: 2 }, 30, 30);
  server.world.smoke.add(new V(9, 0, 9));
  server.world.doors.setOpen(String(server.world.doors.list[0]?.id), true);
  real().select('rocks');
  body().pitch = 1;
  run(0.6);
  real().attack();
  run(1);
  const shown = [...session.records.byId.values()].filter(({ replica }) => replica).map(({ type }) => type);
  expect(new Set(shown)).toEqual(
    new Set(['match', 'character', 'door', 'object', 'prop', 'pickup', 'boat', 'smoke', 'projectile']),
  );
  expect([world.doors.list[0]?.fraction, world.smoke.clouds[0]?.pos.x]).toEqual([1, 9]);

  world.command('refuse');
  const reply = session.chatRequest({ channel: 'public', text: '∞Inf', request: 'c1' });
  world.command('finish');
  run(3);
  expect(await reply).toMatchObject({ ok: true });
  expect(hooks.onChat).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ label: 'Public' }));
  expect(hooks.onNotice).toHaveBeenCalledWith('Not now');
  expect(hooks.onEnded).toHaveBeenCalledWith(expect.objectContaining({ text: '', result: 'draw', next: 3 }));
  expect([world.state, world.result]).toEqual(['over', 'draw']);
  run(3.5);
  expect([world.state, body().alive, world.status(), hooks.onRound.mock.calls.length]).toEqual([
    'play',
    true,
    { kills: 0, alive: true },
    1,
  ]);
  expect(hooks.onNotice).toHaveBeenCalledOnce();
  expect([world.boats, world.smoke.clouds, world.scene.children.length]).toEqual([[], [], nodes]);

  session.leave();
  run(0.1);
  expect([world.characters, world.remote, server.world.participants]).toEqual([[], undefined, []]);
});

test('a broken record costs only its replica, and a broken packet one resync', async () => {
  const server = await createTestServer();
  const { run, join } = simulateNetwork(server);
  const { session, world } = await join('Player');
  const { round, sequence = 0, time } = session.store;
  // The forged packet takes the next number.
  server.world.replication.sequence++;
  const head = {
    version: 1,
    round,
    sequence: sequence + 1,
    base: sequence,
    full: false,
    tick: 1,
    time,
    removed: [],
  };
  const upserts = [
    { id: 900, type: 'door', all: 1, f: { definition: 7 } },
    { id: 901, type: '__proto__', all: 1, f: {} },
    {
      id: 902,
      type: 'character',
      all: 1,
      f: { identity: { name: 7 }, pose: { state: 'ground', held: 'constructor' } },
    },
  ];
  session.receive({
    t: 'snapshot',
    p: { ...head, upserts },
    you: session.you,
    ev: [null, { e: 'fx', k: 'clear', a: [] }],
  });
  session.receive({
    t: 'status',
    mode: JSON.parse('{"__proto__":{"shop":1}}'),
    hud: 7,
    players: [{ name: {} }, 3],
  });
  expect(world.characters.map(({ name, item }) => [name, item.id])).toEqual([
    ['Player', 'rifle'],
    ['7', 'rock'],
  ]);
  expect([world.status().shop, session.players.length]).toEqual([undefined, 1]);
  expect(server.problems.splice(0)).toEqual([expect.stringContaining('The replica of a "door" failed')]);

  // The server's next deltas don't fit the forged baseline.
  const send = vi.spyOn(session.connection, 'send');
  session.receive({ t: 'snapshot', p: 7 });
  session.receive({ t: 'snapshot', p: 7 });
  run(0.5);
  expect(send.mock.calls.filter(([{ t }]) => t === 'resync')).toHaveLength(1);
  run(1.5);
  expect(world.characters.map(({ name }) => name)).toEqual(['Player']);
});

test('while the server is silent no inputs pile up, which would arrive as a flood', async () => {
  const { run, join } = simulateNetwork(await createTestServer());
  const { connection } = (await join('Player')).session;
  const send = vi.spyOn(connection, 'send');
  const inputsIn = (seconds: number): number => {
    send.mockClear();
    run(seconds);
    return send.mock.calls.filter(([{ t }]) => t === 'input').length;
  };
  const { onMessage } = connection;
  connection.onMessage = () => {};
  run(4);
  expect(inputsIn(1)).toBe(0);
  connection.onMessage = onMessage;
  expect(inputsIn(1)).toBeGreaterThan(50);
});

test.each([2.5, 5])(
  'a runner stays in place while the line is dead for %d s, and only what was pressed last is done after it',
  async (seconds) => {
    const server = await createTestServer();
    const { run, join, stall } = simulateNetwork(server, { latency: 60 });
    const { input, press, body, real } = await join('Ann');
    const fired = vi.fn();
    server.world.events.on('shot', fired);
    press('KeyW');
    run(1);
    stall(seconds);
    run(0.4);
    const { z } = body().pos;
    press('Space');
    run(0.1);
    input.down.clear();
    run(seconds - 0.9);
    input.clicked = true;
    run(0.3);
    expect(body().pos.z).toBeCloseTo(z, 3);
    run(1, () => expect(real().state).toBe('ground'));
    expect(fired).toHaveBeenCalledOnce();
  },
);

test('requests are limited, time out, and fail when the session ends', async () => {
  const { session } = await simulateNetwork(await createTestServer()).join('Player');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const failures = (count: number, request: () => Promise<unknown>) =>
    Promise.all(Array.from({ length: count }, () => request().catch(reasonOf)));
  const lines = failures(9, () => session.consoleRequest());
  const services = failures(17, () => session.continueDeath(''));
  vi.advanceTimersByTime(6000);
  expect(await lines).toEqual([
    ...Array(8).fill('Console request timed out'),
    'Too many pending console requests',
  ]);
  expect(await services).toEqual([...Array(16).fill('Request timed out'), 'Too many pending requests']);

  const waiting = failures(1, () => session.consoleRequest());
  session.leave();
  expect([await waiting, await failures(1, () => session.continueDeath(''))].flat()).toEqual([
    'Disconnected',
    'Disconnected',
  ]);
});

test('a screen waits for the status and the characters that its mode has just created, but not into the next round', async () => {
  const files = modePackage(
    'greeter',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static multiplayer = true;
      static commands = { find: { run: 'find' } };
      join(participant) {
        super.join(participant);
        this.game.screens.open(participant, 'inventory');
      }
      find(participant) {
        const body = this.world.addCharacter({ team: 'neutral', shirt: 0 });
        body.name = 'Bob';
        body.damage(1000);
        this.world.openScreen(participant, 'inventory', { body });
      }
    }`,
  );
  const server = await createTestServer({}, { mode: 'greeter', files });
  const { run, join } = simulateNetwork(server, BAD_LINE);
  const seen: unknown[] = [];
  let hasStatus = (): boolean => true;
  /** Whom the inventory screen would search, by what it asks the server for. */
  const searched = (body: unknown) => {
    if (!(body instanceof Character)) return false;
    const { id } = targetOf(body.world as World, { body }) as { readonly id: number };
    return (server.world.replication.get(id) as Character | undefined)?.name;
  };
  const { session } = await join('Ann', {
    onYou: (character) => seen.push(character?.name),
    onScreen: ({ screen, args: { body } }) => hasStatus() && seen.push(`${screen} ${searched(body)}`),
  });
  hasStatus = () => session.statusData !== undefined;
  const find = () =>
    server.world.participants.map((participant) => server.world.commandFrom(participant, 'find', []));
  find();
  run(1);
  expect(seen.splice(0)).toEqual(['Ann', 'inventory false', 'inventory Bob']);
  find();
  startRound(server.state);
  run(1);
  expect(seen).toEqual([undefined, 'Ann', 'inventory false']);
});

test('a server that falls silent is reported after 3 s and given up after 30 s, but sleep is no silence', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { run, join } = simulateNetwork(await createTestServer());
  const hooks = { onSilence: vi.fn(), onClosed: vi.fn() };
  const { session, press, real } = await join('Ann', hooks);
  const runAwake = (seconds: number) => run(seconds, () => vi.advanceTimersByTime(1000 / 60));
  const { connection } = session;
  const { onMessage } = connection;
  const cutLine = (): void => {
    connection.onMessage = () => {};
  };

  cutLine();
  run(60);
  // The first timer runs before the messages that wait.
  vi.advanceTimersByTime(500);
  expect(hooks.onSilence).not.toHaveBeenCalled();

  runAwake(3.5);
  expect(hooks.onSilence.mock.calls).toEqual([[true]]);
  connection.onMessage = onMessage;
  press('KeyW');
  runAwake(1.5);
  expect(hooks.onSilence.mock.calls).toEqual([[true], [false]]);
  expect(real().pos.z).toBeLessThan(-1);

  cutLine();
  runAwake(29);
  expect(hooks.onClosed).not.toHaveBeenCalled();
  runAwake(2);
  expect(hooks.onSilence.mock.calls.slice(2)).toEqual([[true], [false]]);
  expect(hooks.onClosed.mock.calls).toEqual([[expect.objectContaining({ expected: false, reason: '' })]]);
  expect([session.closed, session.world.remote]).toEqual([true, undefined]);
});

test('a hidden window, which has neither frames nor punctual timers, stays on the server', async () => {
  const { run, join } = simulateNetwork(await createTestServer());
  const [{ session, world }, { input }] = [await join('Ann'), await join('Bob')];
  const heard = vi.fn();
  world.events.on('shot', heard);
  const { frame } = session;
  session.frame = () => {};
  run(65);
  run(4, () => {
    input.clicked = true;
  });
  run(1);
  session.frame = frame;
  run(0.5);
  // All the shots would sound at once.
  expect([session.closed, heard.mock.calls]).toEqual([false, []]);
});

test("a package's movement is predicted from the same input that the server gives it", async () => {
  const files = modePackage(
    'dash',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static multiplayer = true;
      static provides = { movementControllers: ['dash.dash'] };
      static controls = { movement: 'dash.dash' };
      static install(api) {
        api.controls.movement.define('dash.dash', {
          apiVersion: 1,
          // The trigger dashes once for each press, and the other keys push for as long as they are held.
          step({ input, memory, dt, move, ground }) {
            ground();
            const isPressed = input.fire && !memory.wasFiring;
            memory.wasFiring = input.fire;
            const push = 3 * dt;
            move([isPressed ? 0.5 : 0, 0, input.lean * push + (input.controlActions.reload ? push : 0)]);
          },
        });
      }
      join(participant) {
        super.join(participant);
        this.game.equipment.give(participant.character, 'rifle');
      }
    }`,
  );
  const server = await createTestServer({}, { mode: 'dash', files });
  const { run, join } = simulateNetwork(server, BAD_LINE);
  const { session, input, press, body, real } = await join('Ann');
  const from = real().pos.clone();
  let largest = 0;
  const watch = (): void => {
    largest = Math.max(largest, session.prediction.lastError);
  };
  for (const key of ['KeyE', 'KeyR']) {
    input.clicked = true;
    press(key);
    run(0.5, watch);
    input.down.delete(key);
    run(0.5, watch);
  }
  expect(real().pos.x - from.x).toBeCloseTo(1, 1);
  expect(real().pos.z - from.z).toBeGreaterThan(1);
  expect(body().pos.distanceTo(real().pos)).toBeLessThan(0.02);
  expect(largest).toBeLessThan(0.1);
});

test.each([
  [20, 60],
  [60, 20],
  [120, 60],
])(
  "a package's movement gets each notch of the tool's wheel once, at %i frames and %i ticks a second",
  async (frameRate, tickRate) => {
    const files = modePackage(
      'wheel',
      `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static multiplayer = true;
      static provides = { movementControllers: ['wheel.slide'] };
      static controls = { movement: 'wheel.slide' };
      static install(api) {
        api.controls.movement.define('wheel.slide', {
          apiVersion: 1,
          step({ input, move, ground }) {
            ground();
            move([0.5 * input.toolWheel, 0, 0.01 * (input.toolRotate?.[0] ?? 0)]);
          },
        });
      }
      join(participant) {
        super.join(participant);
        this.game.equipment.tool(participant.character, 'gravityTool');
      }
    }`,
    );
    const server = await createTestServer({ tickRate }, { mode: 'wheel', files });
    const { run, join } = simulateNetwork(server, { ...BAD_LINE, frameRate: Math.min(60, frameRate) });
    const { session, input, press, body, real } = await join('Ann');
    // At 20 ticks a second, the notch is in the first of the three inputs of a tick.
    run();
    const from = real().pos.clone();
    // Frames between two messages.
    const frameBetween = (): void => {
      if (frameRate > 60) session.frame(1 / frameRate);
    };
    frameBetween();
    press('KeyR');
    Object.assign(input, { wheel: 1, mouseDX: 30 });
    frameBetween();
    if (frameRate > 60) input.endFrame();
    let largest = 0;
    run(1, () => {
      largest = Math.max(largest, session.prediction.lastError);
    });
    expect(real().pos.x - from.x).toBeCloseTo(0.5);
    expect(real().pos.z - from.z).toBeCloseTo(0.3);
    expect(body().pos.distanceTo(real().pos)).toBeLessThan(0.02);
    expect(largest).toBeLessThan(0.01);
  },
);
