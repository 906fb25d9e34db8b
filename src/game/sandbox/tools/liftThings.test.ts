import { expect, onTestFinished, test } from 'vitest';
import type { Vector3Tuple } from '#core/vector.ts';
import { captureAssembly } from '#simulation/objects/assemblies/captureAssembly.ts';
import { createSandbox } from '#testing/sandbox/intentPlayer.ts';
import { registerAssemblySpawn } from '../catalog/registerSpawns.ts';
import { spawnRegistry } from '../catalog/spawnRegistry.ts';

test('what lies where a floor or a ramp is put comes to lie on it, and not below the ground', async () => {
  const { world, me } = await createSandbox();
  for (const [piece, height] of [
    ['floor', 0.2],
    ['ramp', 0.1],
  ] as const) {
    me.select('object:fixtures.beam');
    me.clickAt([0, 0, -6]);
    me.select('item:revolver');
    me.clickAt([0.8, 0, -5.5]);
    me.wait(0.5);
    me.select(`object:fixtures.${piece}`);
    me.clickAt([0, 0, -5.8]);
    me.wait(2);
    const [beam] = world.objects.records.values();
    expect(beam?.position[1], piece).toBeGreaterThan(height);
    const pile = world.pickups.list.find(({ body }) => body);
    expect(pile?.local.y, piece).toBeGreaterThan(height);
    me.command('free.cleanup');
  }
});

test('an item stays above the ground when a wall switch is put where it has just been dropped', async () => {
  const { world, me } = await createSandbox();
  for (const x of [-2, -1, 0, 1, 2]) {
    me.select('item:revolver');
    me.clickAt([x, 0, -6]);
    me.wait(0.3);
    me.select('object:fixtures.switch');
    me.clickAt([x, 0, -6]);
  }
  me.wait(1);
  const piles = world.pickups.list.filter(({ body }) => body);
  expect(piles).toHaveLength(5);
  for (let step = 0; step < 120; step++) {
    me.wait(1 / 60);
    for (const { local } of piles) expect(local.y).toBeGreaterThan(-0.1);
  }
});

test('what lies where a saved building is put comes to lie on its floor', async () => {
  const { world, me } = await createSandbox();
  me.select('object:fixtures.floor');
  me.clickAt([0, 0, -6]);
  const saved = captureAssembly(world.objects, world.objects.all());
  me.command('free.undo');
  world.assemblyDefinitions.define('test', 'test.floor', saved);
  onTestFinished(spawnRegistry.capture());
  registerAssemblySpawn('test.floor', saved);
  me.select('item:revolver');
  me.clickAt([0.8, 0, -5.5]);
  me.wait(0.5);
  me.select('assembly:test.floor');
  me.clickAt([0, 0, -5.8]);
  me.wait(2);
  expect(world.objects.records.size).toBe(1);
  expect(world.pickups.list.find(({ body }) => body)?.local.y).toBeGreaterThan(0.2);
});

test('what stands on a floor, over its edge, stays still when the next floor is put there', async () => {
  const { world, me } = await createSandbox();
  me.select('object:fixtures.floor');
  me.clickAt([0, 0, -6]);
  me.select('prop:crate');
  me.clickAt([1.3, 0.2, -6]);
  me.wait(2);
  const body = world.physics?.props[0]?.body;
  const height = body?.translation().y;
  me.select('object:fixtures.floor');
  me.clickAt([2.6, 0, -6]);
  expect(world.objects.records.size).toBe(2);
  expect(body?.translation().y).toBeCloseTo(height ?? 0, 2);
});

test('a floor that is moved, or put back by undo, lifts what lies there', async () => {
  const { world, me } = await createSandbox();
  me.select('object:fixtures.floor');
  me.clickAt([-3, 0, -6]);
  me.select('object:fixtures.beam');
  me.clickAt([3, 0, -6]);
  me.select('prop:crate');
  me.clickAt([-3, 0.2, -6]);
  me.wait(1);
  const [, beam] = world.objects.records.values();
  const crate = world.physics?.props[0]?.body;
  const height = crate?.translation().y;
  me.choose('grab');
  me.clickAt([-3, 0.1, -4.6]);
  me.clickAt([3, 0, -5.8]);
  me.wait(1);
  expect(beam?.position[1]).toBeGreaterThan(0.2);
  me.command('free.undo');
  expect(crate?.translation().y).toBeCloseTo(height ?? 0, 1);
});

test('what stands at the low end of a new ramp is lifted no higher than the ramp is there', async () => {
  const { world, me } = await createSandbox();
  me.select('object:fixtures.crate');
  me.clickAt([0, 0, -5]);
  me.wait(0.5);
  const [crate] = world.objects.records.values();
  me.select('object:fixtures.ramp');
  me.clickAt([0, 0, -7]);
  expect(crate?.body?.translation().y).toBeGreaterThan(0.6);
  expect(crate?.body?.translation().y).toBeLessThan(1);
});

test('undo puts things on the floor that somebody has laid where they were, not into it', async () => {
  const { world, me } = await createSandbox();
  me.select('object:fixtures.beam');
  for (const z of [-5, -4]) me.clickAt([0, 0, z]);
  me.wait(1);
  const [beam, towed] = world.objects.records.values();
  if (beam && towed) world.objects.joint(beam.handle, towed.handle, { type: 'rope', length: 2 });
  me.choose('grab');
  me.clickAt(beam?.position ?? [0, 0, 0]);
  me.aim([6, 1, -5]);
  me.wait(2);
  me.click();
  world.objects.create(world.objectDefinitions.get('fixtures.floor'), {
    position: [0, 0.1, -4.5],
    owner: 99,
  });
  me.wait(0.1);
  me.command('free.undo');
  me.wait(2);
  expect([beam?.position, towed?.position]).toEqual(
    [-5, -4].map((z) => [0, 0.3, z].map((metres) => expect.closeTo(metres, 1))),
  );
});

test('undo puts a thing back beside a low wall that it touches, and a gate on its frozen post', async () => {
  const { world, me } = await createSandbox();
  const { objects } = world;
  const put = (size: Vector3Tuple, mode: 'dynamic' | 'fixed', position: Vector3Tuple) =>
    objects.create(
      { label: 'Part', color: 0, size, physics: { mode } },
      { position, owner: me.participant.id },
    );
  put([2, 1.2, 0.2], 'fixed', [-2, 0.6, -5.595]);
  const crate = put([1, 1, 1], 'dynamic', [-2, 0.5, -5]);
  const post = put([1, 1, 1], 'dynamic', [0, 0.5, -5]);
  objects.freeze(post);
  const gate = put([1, 0.8, 0.1], 'dynamic', [1.1, 0.6, -5]);
  objects.joint(post, gate, { type: 'hinge', anchorA: [0.55, 0, 0] });
  me.wait(1);
  me.choose('grab');
  const heights = () => [crate, gate, post].map((part) => objects.inspect(part).position[1]);
  const before = heights();
  for (const part of [crate, gate]) {
    me.clickAt(objects.inspect(part).position);
    me.aim([3, 2.5, -5]);
    me.wait(1);
    me.click();
    me.command('free.undo');
    me.wait(0.1);
    expect(heights()).toEqual(before.map((height) => expect.closeTo(height, 1)));
  }
});
