import { expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { InstancedMesh, Matrix4, Scene } from '#scene/three.ts';
import { Effects } from './effects.ts';
import { PARTICLE_KINDS, stylesOf } from './particleKinds.ts';

const open = () => {
  const scene = new Scene();
  const effects = new Effects(scene);
  effects.water = () => 0;
  return { scene, effects };
};
const high = new V(0, 50, 0);
/** The number of rendered instances across all meshes. */
const drawn = (scene: Scene) =>
  scene.children.reduce((sum, child) => sum + (child instanceof InstancedMesh ? child.count : 0), 0);

it('emits the particles of each event', () => {
  const { effects } = open();
  const seen = () => {
    const counts = [effects.list.length, effects.flashes.length, effects.tracers.length];
    effects.clear();
    return counts;
  };
  const to = new V(0, 50, 9);
  effects.shot(high, to, 'wood');
  expect(seen()).toEqual([6, 1, 1]);
  effects.shot(high, to, 'stone', true);
  expect(seen()).toEqual([2, 0, 1]);
  effects.shot(high, to, 'blood');
  expect(seen()).toEqual([0, 1, 1]);
  effects.shot(high, to);
  expect(seen()).toEqual([0, 1, 1]);
  effects.explosion(high, 4.5);
  expect(seen()).toEqual([15 + 17 + 11, 1, 0]);
  expect(stylesOf('glass')).toBe(PARTICLE_KINDS.stone);
  expect(stylesOf('constructor')).toBe(PARTICLE_KINDS.stone);
});

it('keeps blood that flies past the eye from filling the view', () => {
  const [scene, eye, matrix] = [new Scene(), new V(), new Matrix4()];
  const effects = new Effects(scene, eye);
  effects.burst(high, 'blood', 1, 0, 0);
  const radiusFrom = (metres: number): number => {
    eye.copy(high).setZ(metres);
    effects.update(0);
    const batch = scene.children.find((child) => child instanceof InstancedMesh && child.count > 0);
    (batch as InstancedMesh).getMatrixAt(0, matrix);
    return matrix.getMaxScaleOnAxis();
  };
  for (const metres of [0.1, 0.5, 1, 2]) expect(radiusFrom(metres) / metres).toBeLessThan(0.035);
  expect(radiusFrom(3)).toBe(radiusFrom(50));
  expect(radiusFrom(3)).toBeGreaterThan(0.013);
});

it("keeps the viewer's muzzle flashes at their muzzles, which the recoil moves", () => {
  const { effects } = open();
  const rest = [new V(0, 50, -1), new V(0.2, 50, -1)];
  const kicked = [new V(0, 50.1, -0.9), new V(0.2, 50.1, -0.9)];
  const other = new V(4, 50, -1);
  effects.ownMuzzles = rest;
  for (const muzzle of [...rest, other]) effects.shot(muzzle, new V(0, 50, -90));
  effects.ownMuzzles = kicked;
  effects.update(0.01);
  const places = () => effects.flashes.map(({ position }) => position);
  expect(places()).toEqual([...kicked, other]);
  effects.moveOwnFlashes(rest);
  expect(places()).toEqual([...rest, other]);
  // The hands are hidden behind a scope.
  effects.moveOwnFlashes([]);
  expect(places()).toEqual([...rest, other]);
});

it('shows a muzzle flash in front of the silencer, but not behind what is hit', () => {
  const { effects } = open();
  effects.muzzleReachAt = () => 0.2;
  for (const z of [-90, -0.1]) effects.shot(high, high.clone().setZ(high.z + z));
  expect(effects.flashes.map(({ position }) => position.z - high.z)).toEqual([
    expect.closeTo(-0.2),
    expect.closeTo(-0.1),
  ]);
});

it('shows flash and tracer at a gun that is drawn lower than it fires', () => {
  const { effects } = open();
  effects.drawnMuzzle = ({ x, y, z }) => new V(x, y - 0.5, z);
  effects.muzzleReachAt = (at) => (at.equals(high) ? 0.2 : 0);
  effects.shot(high, high.clone().setZ(-90));
  const [flash, tracer] = [effects.flashes[0], effects.tracers[0]];
  expect([flash?.position.y, tracer?.from.y]).toEqual([expect.closeTo(high.y - 0.5), high.y - 0.5]);
  expect(flash?.position.z).toBeCloseTo(high.z - 0.2);
});

it("dims the viewer's muzzle flash behind the sights, and nobody else's", () => {
  const { effects, scene } = open();
  effects.ownMuzzles = [high];
  effects.shot(high, new V(0, 50, -90));
  effects.shot(new V(4, 50, -1), new V(0, 50, -90));
  const brightness = (aim: number) => {
    effects.ownAim = aim;
    effects.update(0);
    const flames = scene.children.find((child) => child instanceof InstancedMesh && child.count === 2);
    const { array } = (flames as InstancedMesh).geometry.getAttribute('color');
    return [array[3], array[7]];
  };
  expect(brightness(0)).toEqual([1, 1]);
  const [own, other] = brightness(1);
  expect(own).toBeLessThan(0.2);
  expect(other).toBe(1);
});

it('emits less when many particles are live, and stays within bounds', () => {
  const { effects } = open();
  effects.burst(high, 'dirt', 701, 1, 1);
  effects.burst(high, 'blood', 12, 1, 1);
  expect(effects.list).toHaveLength(703);
  effects.clear();
  for (const count of [1e9, Number.NaN, -3]) effects.burst(high, 'dirt', count, 1, 1);
  expect(effects.list).toHaveLength(1024);
});

it('lets particles fall or rise until they are gone, in water, in the ground or with time', () => {
  const { effects, scene } = open();
  effects.burst(high, 'smoke', 1, 0, 0, { gravity: -1.5, life: 9 });
  effects.update(1);
  expect(effects.list[0]?.position.y).toBeCloseTo(51.5);
  expect(drawn(scene)).toBe(1);
  effects.clear();
  expect(drawn(scene)).toBe(0);

  effects.burst(new V(0, -0.5, 0), 'dirt', 5, 0, 0);
  effects.update(0.001);
  expect(effects.list).toHaveLength(0);
  // A dry pit below sea level.
  effects.water = () => Number.NEGATIVE_INFINITY;
  effects.floor = () => -9;
  effects.burst(new V(0, -5, 0), 'dirt', 5, 0, 0);
  effects.update(0.001);
  expect(effects.list).toHaveLength(5);
  effects.floor = () => -4;
  effects.update(0.001);
  expect(effects.list).toHaveLength(0);
  effects.burst(high, 'metal', 5, 0, 0);
  effects.update(1.4);
  expect(effects.list).toHaveLength(0);
});

it('leaves nothing in the scene', () => {
  const { effects, scene } = open();
  effects.explosion(high, 6);
  effects.update(0.1);
  effects.dispose();
  expect(scene.children).toEqual([]);
});
