// Deaths, respawns and round changes, as the players of a server see them.
import { expect, test, vi } from 'vitest';
import { startRound } from '#server/rounds.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

async function twoPlayers(jitter = 30) {
  const server = await createTestServer({ roundRestartDelay: 3 });
  const network = simulateNetwork(server, { latency: 150, jitter });
  return { ...network, server, ann: await network.join('Ann'), bob: await network.join('Bob') };
}

test("a new character faces where the mode turned it, whatever the old one's inputs said", async () => {
  const { server, run, ann } = await twoPlayers();
  // In every phase of the snapshot interval.
  for (let phase = 0; phase < 3; phase++) {
    ann.body().yaw = 2;
    run(0.5 + 1 / 60);
    startRound(server.state);
    run(1);
    expect([ann.body().yaw, ann.real().yaw]).toEqual([0, 0]);
  }
  ann.body().yaw = 2;
  ann.real().die();
  run(5);
  const answer = ann.session.continueDeath(String(ann.session.hud?.death?.id));
  run(1);
  expect([(await answer).ok, ann.body().alive, ann.body().yaw, ann.real().yaw]).toEqual([true, true, 0, 0]);
});

test('the HUD of a death ends with the first frame of the new life', async () => {
  const { run, ann } = await twoPlayers(0);
  // In every phase of the status interval.
  for (let phase = 0; phase < 4; phase++) {
    ann.real().die();
    run(5);
    void ann.session.continueDeath(String(ann.session.hud?.death?.id));
    while (!ann.body().alive) run(1 / 60);
    expect(ann.world.status()).toMatchObject({ alive: true });
    run(0.05);
  }
});

test('a driver looks ahead on getting in, learns who destroyed the car, and leaves no body', async () => {
  const { server, run, join, ann, bob } = await twoPlayers();
  ann.world.command('car');
  run(1);
  ann.body().yaw = 0.4;
  ann.press('KeyF');
  run(1);
  expect([ann.body().inVehicle, Math.cos(ann.body().yaw)]).toEqual([true, expect.closeTo(1)]);

  server.world.vehicles[0]?.damage(1e5, 'bullet', bob.real());
  run(1);
  expect(ann.session.hud?.death?.cause).toEqual({
    text: expect.stringMatching(/^Bob destroyed your .+: Rifle, \d+ m$/),
    from: bob
      .real()
      .pos.toArray()
      .map((value) => expect.closeTo(value, 1)),
  });
  const late = await join('Late');
  for (const { replicaOf } of [bob, late]) {
    const { alive, corpse, model } = replicaOf(ann.real());
    expect([alive, corpse, model.group.visible]).toEqual([false, undefined, false]);
  }
});

test('a body becomes a bag and goes, also after its player has left', async () => {
  const { server, run, ann, bob } = await twoPlayers();
  server.world.corpses.configure({ bodyLifetime: 2, lootLifetime: 4 });
  const seen = bob.replicaOf(ann.real());
  ann.real().die();
  ann.session.leave();
  run(1);
  expect([seen.corpse?.phase, seen.lootable]).toEqual(['body', true]);
  run(2);
  expect([seen.corpse?.phase, seen.model.group.visible]).toEqual(['bag', false]);
  run(3);
  expect([bob.world.corpses.all(), bob.world.characters]).toEqual([[], [bob.body()]]);
});

test('a round changes under a driver, a dead player, a waiting request and a joining player', async () => {
  const { server, run, join, ann, bob } = await twoPlayers();
  ann.world.command('car');
  run(1);
  ann.press('KeyF');
  bob.real().die();
  run(5);
  const stale = bob.session.continueDeath(String(bob.session.hud?.death?.id));
  const hide = vi.fn();
  ann.world.packages.untilRoundEnds(hide);
  // It arrives in the new round.
  ann.world.command('car');
  startRound(server.state);
  startRound(server.state);
  run(1);
  expect(hide).toHaveBeenCalledOnce();
  expect(server.world.vehicles).toEqual([]);
  expect(await stale).toMatchObject({ ok: false });

  ann.world.command('finish');
  run(3);
  const onEnded = vi.fn();
  const late = await join('Late', { onEnded });
  expect([late.world.state, onEnded.mock.calls.length]).toEqual(['over', 1]);
  run(3);
  for (const { world, session, body } of [ann, bob, late]) {
    expect([world.state, body().state, session.prediction.active]).toEqual(['play', 'ground', true]);
    expect([world.characters.length, world.vehicles, world.corpses.all()]).toEqual([3, [], []]);
    expect([world.status(), session.hud?.death]).toEqual([{ kills: 0, alive: true }, undefined]);
  }
});
