import { expect, it, test, vi } from 'vitest';
import { BOAT_TYPES } from '#content/stock/boats.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import {
  Box3,
  BoxGeometry,
  Group,
  type Material,
  Mesh,
  Object3D,
  ShaderLib,
  SkinnedMesh,
  Sphere,
} from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { gunPose } from '#simulation/combat/weapons/gunPose.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { waterPlanes } from '#simulation/map/document/documentGround.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { testDoor } from '#simulation/testing/testDoor.ts';
import type { Effects } from '../effects/effects.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { BrowserPresentation } from './browserPresentation.ts';
import { testStage } from './testing/testStage.ts';
import { PropBatch } from './visuals/propBatch.ts';

function open({ graphics = {}, chunks = [] as Object3D[] } = {}) {
  const stage = testStage(graphics);
  const before = stage.scene.children.length;
  const presentation = new BrowserPresentation(stage);
  const world = new SmallWorld(
    kitMap(() => {}, { size: 200, navCell: 8, chunks }),
    { presentation },
  );
  return { stage, presentation, world, before };
}
const modelOf = (actor: Character) => actor.model as CharacterModel;
const shadows = (actor: Character) => {
  const casting = new Set<boolean>();
  drawn(actor).traverse((node) => {
    if (node instanceof Mesh) casting.add(node.castShadow);
  });
  return [...casting];
};

const drawn = ({ ragdoll, model }: Character) => (ragdoll ?? model).group;

test('distant characters animate less often; the player animates every frame', () => {
  const { world } = open();
  const steps = [0, 50, 50].map((x, i) => {
    const actor = world.character(x, 0);
    if (i === 2) {
      actor.participant = { character: actor };
      world.viewer = actor.participant as never;
    }
    const animate = vi.fn();
    modelOf(actor).updateAnimation = animate;
    return animate;
  });
  for (const dt of [0.01, 0.02, 0.03, 0.04]) world.present(dt);
  const times = steps.map(({ mock }) => mock.calls.map(([dt]) => Math.round((dt as number) * 100)));
  expect(times).toEqual([
    [1, 2, 3, 4],
    [1, 9],
    [1, 2, 3, 4],
  ]);
});

test.each([0, 1])('a flash is at the gun that low shoulders hold lower, lying %d', (prone) => {
  const { world } = open();
  const actor = world.character(0, 0);
  const model = Object.assign(modelOf(actor), { shoulderHeight: 0.9 });
  const def = ITEMS.rifle;
  actor.heldOverride = { id: 'rifle', def, ammo: 1, count: 1 };
  model.setHeld(def.model, [], def);
  actor.prone = prone;
  for (let n = 0; n < 60; n++) world.present(1 / 60);
  const { muzzle } = gunPose(actor, 'third');
  world.effects.shot(muzzle, muzzle.clone().setZ(-90), undefined, false);
  const gun = new Box3();
  model.group.traverseVisible((node) => {
    if (node instanceof Mesh && !(node instanceof SkinnedMesh)) gun.expandByObject(node);
  });
  const [flash] = (world.effects as Effects).flashes;
  expect(gun.distanceToPoint(flash?.position ?? new V())).toBeLessThan(0.05);
});

test('characters near the camera cast shadows, and far ones are not drawn', () => {
  const { world, stage } = open();
  const places = [
    [39, 39],
    [41, 0],
    [161, 0],
    [-161, 0],
  ] as const;
  const actors = places.map(([x, z]) => world.character(x, z));
  actors[3]!.die();
  world.present();
  expect(actors.map(shadows)).toEqual([[true], [false], [false], [false]]);
  expect(actors.map((actor) => drawn(actor).visible)).toEqual([true, true, false, true]);

  stage.camera.position.x = 100;
  world.present(0.2);
  expect(shadows(actors[1]!)).toEqual([false]);
  world.present(0.2);
  expect(actors.map((actor) => drawn(actor).visible)).toEqual([true, true, true, true]);

  modelOf(actors[1]!).setHeld('rifle', [], ITEMS.rifle);
  world.present(0.3);
  expect(shadows(actors[1]!)).toEqual([false]);

  const { world: plain } = open({ graphics: { shadowQuality: 'off' } });
  const actor = plain.character();
  plain.present();
  expect(shadows(actor)).toEqual([false]);
});

test('a rope between two things lies on the ground, and not on top of the fence that it is tied to', () => {
  const { world, stage } = open();
  world.groundHeight = (_x, _z, fromY = 0) => (fromY + CHARACTER.stepUp >= 1 ? 1 : 0);
  const [from, to] = [-2, 2].map((x) => ({ node: new Object3D().translateX(x).translateY(0.6) }));
  world.ropes = [{ from, to, anchorA: [0, 0, 0], anchorB: [0, 0, 0], length: 4.5 }];
  world.present();
  const [ropes] = stage.scene.children
    .flatMap(({ children }) => children)
    .filter((node) => node instanceof PropBatch);
  const heights = Array.from({ length: 16 }, (_, n) => ropes?.instanceMatrix.array[n * 16 + 13] ?? 0);
  expect(Math.min(...heights)).toBeLessThan(0.1);
  expect(Math.max(...heights)).toBeLessThan(0.6);
});

test('a rowboat is drawn as one mesh and two oars, and keeps its pieces', () => {
  const { presentation } = open();
  const { group } = presentation.boat(BOAT_TYPES.rowboat, { wood: 1, trim: 2 });
  const drawn = group.children.filter(({ visible }) => visible);
  expect([drawn.length, group.children.length]).toEqual([3, 27]);
  const boxAround = (nodes: readonly Object3D[]) =>
    nodes.reduce((box, node) => box.expandByObject(node, true), new Box3());
  const [all, seen] = [boxAround(group.children), boxAround(drawn)];
  expect(all.min.distanceTo(seen.min) + all.max.distanceTo(seen.max)).toBeLessThan(1e-5);
});

test("boats cut their hulls out of a lake's surface, too", () => {
  const [lake] = waterPlanes([{ x: 0, z: 0, width: 9, depth: 9, level: 1 }]) as [Mesh];
  const { presentation } = open({ chunks: [lake] });
  const { vertexShader, fragmentShader } = ShaderLib.standard;
  const shader = { uniforms: {}, vertexShader, fragmentShader };
  Reflect.apply((lake.material as Material).onBeforeCompile, undefined, [shader]);
  expect(shader.uniforms).toMatchObject(presentation.ocean.hulls.uniforms);
  expect(shader.fragmentShader).toContain('isInsideHull( vPlace )');
});

test('map chunks beyond the fog are culled', () => {
  const chunk = (x: number) => {
    const mesh = new Mesh(new BoxGeometry());
    mesh.geometry.boundingSphere = new Sphere(new V(x, 500, 0), 20);
    return mesh;
  };
  const group = new Group();
  group.userData.chunkSphere = new Sphere(new V(0, 0, 375), 20);
  const chunks = [chunk(340 + 20 + 5), chunk(340 + 20 + 15), group, new Group()];
  const { world, stage } = open({ chunks });
  const visible = () => chunks.map((one) => one.visible);
  world.present();
  expect(visible()).toEqual([true, false, false, true]);
  stage.camera.position.x = 10;
  world.present(0.2);
  expect(visible()[1]).toBe(false);
  world.present(0.2);
  expect(visible()).toEqual([true, true, false, true]);
  // The fog recedes for people in the air.
  stage.camera.position.y = 60;
  world.present(0.3);
  expect(visible()).toEqual([true, true, true, true]);
  world.map.heightAt = (x, z) => (Math.hypot(x, z) < 100 ? 58 : 0);
  world.present(0.3);
  expect(visible()[2], 'from a mountain').toBe(true);
  world.map.heightAt = () => 58;
  world.present(0.3);
  expect(visible()[2], 'on a plateau').toBe(false);
});

test.each([
  [2, -8],
  [-0.3, -8],
  [-20, -20],
])('beyond an edge at a height of %d m the seabed lies at %d m', (edge, outside) => {
  const { presentation, world } = open();
  const setSeabed = vi.spyOn(presentation.ocean, 'setSeabed');
  presentation.showSeabed({ ...world.map, heightAt: () => edge });
  const seabed = setSeabed.mock.calls[0]?.[0];
  expect([seabed?.(199, 0), seabed?.(201, 0)]).toEqual([edge, outside]);
});

it('applies changed looks once per frame, also before the first step, and skips removed characters', () => {
  const { world, presentation } = open();
  const [stays, goes, waits] = [world.character(), world.character(5), world.character(9)];
  const looks = [stays, goes, waits].map((actor) => vi.spyOn(modelOf(actor), 'setLook'));
  stays.inv.add(makeItem('jeans'));
  presentation.lookChanged(stays);
  presentation.lookChanged(stays);
  presentation.lookChanged(goes);
  world.removeCharacter(goes);
  world.present();
  world.present();
  expect(looks.map(({ mock }) => mock.calls.length)).toEqual([1, 0, 1]);
  expect(looks[0]!.mock.calls[0]![0]).toMatchObject({ pants: expect.any(Number), shoes: undefined });
});

it('shows everybody else when one body can’t be shown', () => {
  const { world } = open();
  const [broken, fine] = [world.character(), world.character(3, 4)];
  modelOf(broken).setLean = () => {
    throw new Error('no spine');
  };
  world.present();
  expect(fine.model.group.position.toArray()).toEqual([3, 0, 4]);
  expect(world.problems).toEqual(['The body of a character failed: no spine']);
});

it('follows the clock of the world, and its light', () => {
  const { world, stage } = open();
  world.daylight.start(0);
  world.present();
  expect(stage.skySun!.y).toBeLessThan(0);
  world.daylight.stop();
  world.lighting.configure({ fogFar: 120 });
  world.present();
  expect([stage.skySun, stage.air.far]).toEqual([undefined, 120]);
});

it('disposes everything with its world', () => {
  const { world, stage, before, presentation } = open({ chunks: [new Mesh(new BoxGeometry())] });
  world.character().inv.add(makeItem('rifle'));
  world.pickups.spawnItems([makeItem('jeans')], new V());
  world.doors.create(testDoor({ position: [4, 1, 4] }));
  world.daylight.start(22);
  world.effects.explosion(new V(0, 1, 0), 5);
  presentation.sandboxVisuals();
  world.present(0.1);
  const geometries = new Set<object>();
  const freed = new Set<object>();
  stage.scene.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    const { geometry } = node as Mesh;
    geometry.addEventListener('dispose', () => freed.add(geometry));
    geometries.add(geometry);
  });
  world.dispose();
  expect(stage.scene.children).toHaveLength(before);
  expect(stage.scene.getObjectsByProperty('isPointLight', true as never)).toEqual([]);
  expect(freed.size).toBe(geometries.size);
  expect(geometries.size).toBeGreaterThan(10);
  expect([stage.mapGeometry, stage.skySun]).toEqual([undefined, undefined]);
});

test('a player who chose a model looks the same in every life; others vary', () => {
  const { world } = open();
  const looks = (options: object) =>
    new Set(
      Array.from({ length: 4 }, () => {
        const { model } = world.addCharacter({ team: 'red', shirt: 0, modelId: 'suit', ...options });
        return (model as CharacterModel).materials?.skin.color.getHex();
      }),
    ).size;
  expect(looks({ isPlayer: true })).toBe(1);
  expect(looks({})).toBeGreaterThan(1);
});
