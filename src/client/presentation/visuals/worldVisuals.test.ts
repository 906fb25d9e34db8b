import { afterEach, beforeEach, describe, expect, it, onTestFinished, test, vi } from 'vitest';
import { type AuthoredObject, objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { setAssetFiles } from '#content/packages/assetTable.ts';
import { packageAvailability } from '#content/packages/installedPackages.ts';
import { ITEMS } from '#content/stock/items.ts';
import { PROPS, type PropDefinition } from '#content/stock/props.ts';
import { CreatorModels } from '#scene/creatorModels.ts';
import { LAMP_UNITS } from '#scene/light.ts';
import { applyObjectTint } from '#scene/objectTint.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import {
  Box3,
  BoxGeometry,
  Color,
  Group,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  PerspectiveCamera,
  type PointLight,
  Vector3,
} from '#scene/three.ts';
import type { DoorDefinition } from '#simulation/doors/doorRecord.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import type { Pile } from '#simulation/inventory/pickups/pile.ts';
import { type AssetVisual, awaitDoorVisuals } from './doorVisual.ts';
import { WorldVisuals } from './worldVisuals.ts';

const models = {
  has: (id: string) => id === 'pkg.model',
  isLoaded: () => true,
  instance: () => new Group().add(new Mesh(new BoxGeometry(1, 1, 1))),
};
const sizeOf = (visual: Object3D) => new Box3().setFromObject(visual).getSize(new Vector3());
const meshesOf = (visual: Object3D) => visual.getObjectsByProperty('isMesh', true) as Mesh[];

let root: Group;
let visuals: WorldVisuals;
beforeEach(() => {
  root = new Group();
  visuals = new WorldVisuals(root);
});

describe('objects', () => {
  const box: AuthoredObject = { label: 'Thing', size: [0.8, 0.6, 0.4], color: 0x6688aa };
  const shown = (changes: Partial<AuthoredObject>, on = false) =>
    visuals.object({ definition: objectDefinition({ ...box, ...changes }), on }, models);

  it('fill their box, whatever they can do', () => {
    for (const components of [{}, { health: { maximum: 5 } }, { switch: { initial: true } }]) {
      const size = sizeOf(shown({ components, physics: { mode: 'dynamic' } }));
      expect(size.distanceTo(new Vector3(0.8, 0.6, 0.4))).toBeLessThan(0.05);
    }
  });

  it('are painted over without losing their own colours', () => {
    const object = shown({ components: { switch: { initial: true } } });
    const [mesh] = meshesOf(object) as [Mesh<BoxGeometry, MeshStandardMaterial>];
    const color = mesh.material.color.clone();
    expect(color.getHex()).toBe(0x6688aa);
    applyObjectTint(object, 0xff0000);
    applyObjectTint(object, 0x00ff00);
    expect(mesh.material.color).toEqual(color.clone().multiply(new Color(0x00ff00)));
    applyObjectTint(object, null);
    expect(mesh.material.color).toEqual(color);
  });

  it('shine while they are on, over their top, even where nothing else is seen', () => {
    const light = { type: 'point', color: 0xffdfaf, intensity: 2, range: 12, on: true } as const;
    const area = shown({ components: { trigger: { radius: 3 }, light } }, true);
    expect(area.children[0]?.visible).toBe(false);
    const lamp = area.objectLight as PointLight;
    expect([lamp.visible, lamp.intensity, lamp.distance, lamp.decay]).toEqual([true, 2 * LAMP_UNITS, 12, 0]);
    expect(lamp.position.y).toBeCloseTo(0.35);
    const spot = shown({ components: { light: { ...light, type: 'spot' } } });
    expect(spot.objectLight?.visible).toBe(false);
    expect(spot.children.some(({ position }) => position.y === -1)).toBe(true);
  });
});

test("a model's bulb glows while its object's light is on", () => {
  const [bulb, stand] = ['bulb', 'matte'].map((name) => new MeshStandardMaterial({ name }));
  const globe = new Mesh(new BoxGeometry(), bulb);
  const instance = () => new Group().add(globe, new Mesh(new BoxGeometry(), stand));
  const light = { type: 'point', color: 0xffdfaf, intensity: 2, range: 12, on: false } as const;
  const definition = objectDefinition({
    label: 'Lamp',
    size: [1, 1, 1],
    color: 0,
    model: 'pkg.model',
    components: { light },
  });
  const { objectLight } = visuals.object({ definition, on: false }, { ...models, instance });
  const glowWhen = (visible: boolean) => {
    Object.assign(objectLight ?? {}, { visible });
    Reflect.apply(globe.onBeforeRender, globe, [{ state: { useProgram() {} } }]);
    return [bulb, stand].map((one) => one && one.emissive.getHex() * one.emissiveIntensity);
  };
  expect([glowWhen(true), glowWhen(false)]).toEqual([
    [0xffdfaf, 0],
    [0, 0],
  ]);
});

test.each([
  ['a stock model points down while its object is off', 0, undefined],
  ["a package's model stays", 0.4, 'pkg'],
])('the lever of %s', async (_, heightWhenOff, pack) => {
  const creator = { label: 'Lever', size: [1, 1, 1], offset: [0, 0, 0], footprint: [] } as const;
  const file = { type: 'model', url: 'lever.glb', creator, ...(pack && { package: pack }) };
  setAssetFiles(new Map([['pkg:lever', file]]), new Map());
  onTestFinished(() => setAssetFiles(new Map(), new Map()));
  const material = new MeshStandardMaterial({ name: 'lever' });
  const model = new Mesh(new BoxGeometry(0.1, 0.2, 0.2).translate(0, 0.3, 0.1), material);
  visuals = new WorldVisuals(root, new CreatorModels(() => Promise.resolve(new Group().add(model))));
  const components = { switch: { initial: true } };
  const definition = objectDefinition({
    label: 'Lever',
    size: [1, 1, 1],
    color: 0,
    asset: 'pkg:lever',
    components,
  });
  const object = visuals.object({ definition, on: true }, models);
  await (object.children[0] as AssetVisual).ready;
  const [lever] = meshesOf(object) as [Mesh];
  const endWhen = (visible: boolean): number[] => {
    Object.assign(object.objectLight ?? {}, { visible });
    Reflect.apply(lever.onBeforeRender, lever, []);
    return lever.localToWorld(new Vector3(0, 0.4, 0.2)).toArray();
  };
  // The hinge is 0.2 m above the ground, which is 0.5 m below the object's middle.
  expect([true, false, true].map(endWhen)).toEqual(
    [0.4, heightWhenOff, 0.4].map((height) => [0, height - 0.5, 0.2].map((metres) => expect.closeTo(metres))),
  );
});

describe('doors', () => {
  const def = {
    id: 'gate',
    type: 'door',
    position: [0, 0, 0],
    size: [1, 2.1, 0.08],
    yaw: 0,
    color: 0x8a5a34,
  };
  const door = (changes: object) =>
    visuals.door({ ...def, ...changes } as unknown as DoorDefinition, undefined, models);

  it('are leaves of their size, but for the handles', () => {
    const { x, y, z } = sizeOf(door({}));
    expect([x, y]).toEqual([expect.closeTo(1, 3), expect.closeTo(2.1, 3)]);
    expect(z).toBeGreaterThan(0.08);
    expect(sizeOf(door({ size: [0.5, 0.5, 0.05] })).z).toBeCloseTo(0.05);
  });

  it('are the model or the triangles that they name', () => {
    expect(sizeOf(door({ model: 'pkg.model', modelScale: 3 })).x).toBeCloseTo(3);
    const positions = [0, 0, 0, 0.5, 0, 0, 0.5, 0.5, 0.5];
    const size = sizeOf(door({ geometry: { positions } }));
    expect(size.toArray()).toEqual([0.5, 1.05, 0.04].map((value) => expect.closeTo(value, 5)));
  });

  describe('with an installed model', () => {
    const creator = { label: 'Box', size: [1, 1, 1], offset: [0, 0, 0], footprint: [] } as const;
    beforeEach(() =>
      setAssetFiles(new Map([['a:box', { type: 'model', url: 'box.glb', creator }]]), new Map()),
    );
    afterEach(() => setAssetFiles(new Map(), new Map()));
    const load = vi.fn<(url: string) => Promise<Object3D>>();
    const asset = () => {
      visuals = new WorldVisuals(root, new CreatorModels(load));
      return door({ asset: 'a:box' }) as AssetVisual;
    };

    it('get it later, with paint of their own', async () => {
      const original = new Mesh(new BoxGeometry(1, 1, 1));
      load.mockResolvedValue(original);
      const place = asset();
      expect(place.children).toEqual([]);
      await place.ready;
      const [mesh] = meshesOf(place);
      expect(mesh?.userData.id).toBe('gate');
      expect(mesh?.material).not.toBe(original.material);
    });

    it('tint an object that was tinted before its model arrived', async () => {
      load.mockResolvedValue(new Mesh(new BoxGeometry(1, 1, 1), new MeshStandardMaterial()));
      visuals = new WorldVisuals(root, new CreatorModels(load));
      const definition = objectDefinition({ label: 'Box', size: [1, 1, 1], color: 0, asset: 'a:box' });
      const object = visuals.object({ definition, on: false }, models);
      applyObjectTint(object, 0xff0000);
      await (object.children[0] as AssetVisual).ready;
      const [mesh] = meshesOf(object) as [Mesh<BoxGeometry, MeshStandardMaterial>];
      expect(mesh.material.color.getHex()).toBe(0xff0000);
    });

    it('throw it away when they are gone by then', async () => {
      const original = new Mesh(new BoxGeometry(1, 1, 1));
      const freed = vi.fn();
      original.geometry.addEventListener('dispose', freed);
      load.mockResolvedValue(original);
      const place = asset();
      releaseVisual(place);
      await place.ready;
      expect(place.children).toEqual([]);
      expect(freed).toHaveBeenCalled();
    });

    it('are plain leaves and say why when it does not come', async () => {
      const told = vi.spyOn(console, 'error').mockImplementation(() => {});
      const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
      load.mockRejectedValue(new Error('404'));
      const place = asset();
      await expect(awaitDoorVisuals([{ group: place }])).rejects.toThrow('404');
      expect(place.loadError).toEqual(new Error('404'));
      expect(told).toHaveBeenCalledWith('Door model could not load', place.loadError);
      expect(packageAvailability().issues).toContain('Asset a:box: box.glb: 404');
      expect(sizeOf(place).y).toBeCloseTo(2.1, 3);
      told.mockRestore();
      warned.mockRestore();
    });
  });
});

test('a pile shows what is on top of it', () => {
  const glock = makeItem('glock');
  const group = visuals.pickup(glock, true);
  expect(group.model.scale.x).toBe(2.2);
  expect(group.model.position.y).toBe(0.55);
  const pile = { items: [makeItem('knife'), glock], group, model: group.model } as unknown as Pile;
  const freed = vi.fn();
  for (const { geometry } of meshesOf(group.model)) geometry.addEventListener('dispose', freed);
  visuals.refreshPickup(pile);
  expect(freed).toHaveBeenCalled();
  expect(group.children).toContain(pile.model);
  expect(group.children).not.toContain(group.model);
  expect(pile.model.scale.x).toBe(ITEMS.knife.pickupScale);
  pile.items.shift();
  visuals.refreshPickup(pile);
  expect(pile.model.scale.x).toBe(1.6);
});

test.each(['rifle', 'creatorTool', 'daypack'])('a thrown %s comes to rest on the ground', (id) => {
  const { model } = visuals.pickup(makeItem(id), false);
  // Its body is 16 cm high, and drawn 6 cm lower.
  model.position.y = 0.08 - 0.06;
  for (const upsideDown of [0, Math.PI]) {
    model.rotation.x = upsideDown;
    expect(new Box3().setFromObject(model).min.y).toBeCloseTo(0);
  }
});

test('what is thrown comes to rest on its side', () => {
  const { model, children } = visuals.pickup(makeItem('rifle'), false);
  expect(children).toEqual([model]);
  const { x, y, z } = sizeOf(model);
  expect(y).toBeLessThan(x);
  expect(x).toBeLessThan(z);
  const { x: aside, z: ahead } = new Box3().setFromObject(model).getCenter(new Vector3());
  expect([aside, ahead]).toEqual([expect.closeTo(0), expect.closeTo(0)]);
});

test('projectiles of one kind share their resources', () => {
  const [one, other, odd] = ['rock', 'rock', 'constructor'].map((kind) => visuals.projectile(kind));
  expect(one?.geometry).toBe(other?.geometry);
  expect(one?.material).toBe(other?.material);
  expect((odd!.material as MeshStandardMaterial).color.getHex()).toBe(0xffffff);
  expect(sizeOf(odd!).z).toBeCloseTo(0.9, 1);
  // The tip points along the flight direction.
  const shell = new Box3().setFromObject(visuals.projectile('rocket'));
  expect(shell.max.z).toBeCloseTo(0.45);
});

const bodyOf = ({ size, radius = 0, height = radius * 2 }: PropDefinition) =>
  new Vector3(...(size ?? [radius * 2, height, radius * 2]));

test('loose props are as large as their bodies, and none is drawn before it lies there', () => {
  const rows = Object.entries(PROPS) as [string, PropDefinition][];
  rows.push(['pkg.drum', { shape: 'cylinder', radius: 0.2, height: 0.5, mass: 1, color: 0 }]);
  rows.push(['pkg.box', { size: [0.1, 0.2, 0.3], mass: 1, color: 0 }]);
  for (const [type, def] of rows) {
    const batch = visuals.propMesh(type, def, 400);
    const { mesh, count, parent } = batch;
    batch.update(new PerspectiveCamera());
    expect([count, mesh.visible, parent]).toEqual([0, false, root]);
    mesh.geometry.computeBoundingBox();
    const drawn = mesh.geometry.boundingBox?.getSize(new Vector3()) ?? new Vector3();
    const body = bodyOf(def);
    for (const axis of ['x', 'y', 'z'] as const) {
      expect(drawn[axis], `${type} ${axis}`).toBeLessThan(body[axis] * 1.02);
      expect(drawn[axis], `${type} ${axis}`).toBeGreaterThan(body[axis] * 0.82);
    }
    expect(mesh.geometry.getAttribute('position').count / 3).toBeLessThan(260);
  }
});

test('draws the props in view, and those whose shadows may reach into it', () => {
  const crates = visuals.propMesh('crate', PROPS.crate, 4);
  const camera = new PerspectiveCamera(60, 1, 0.1, 1000);
  const place = new Matrix4();
  for (const [x, z] of [
    [0, 300],
    [0, -300],
    [0, 5],
    [200, -40],
  ] as const)
    place.setPosition(x, 0, z).toArray(crates.instanceMatrix.array, crates.count++ * 16);
  const drawn = () => {
    camera.updateMatrixWorld();
    crates.update(camera);
    const { visible, count, instanceMatrix } = crates.mesh;
    return visible ? Array.from({ length: count }, (_, n) => instanceMatrix.array[n * 16 + 14]) : [];
  };
  expect(drawn()).toEqual([-300, 5]);
  camera.rotation.y = Math.PI;
  expect(drawn()).toEqual([300, 5]);
  camera.position.z = 400;
  expect(drawn()).toEqual([]);
});

test('everything is disposed with the world', () => {
  const { preview, beam, destinationBeam } = visuals.sandboxVisuals();
  expect([preview, beam, destinationBeam].map(({ visible }) => visible)).toEqual([false, false, false]);
  expect(beam.material).not.toBe(destinationBeam.material);
  const vehicle = { group: new Group().add(new Mesh(), new Mesh()) };
  visuals.wreck(vehicle);
  const [one, other] = meshesOf(vehicle.group);
  expect(one?.material).toBe(other?.material);
  const crates = visuals.propMesh('crate', PROPS.crate, 4);
  const freed = vi.fn();
  for (const thing of [
    crates.mesh.geometry,
    visuals.projectile('bomb').geometry,
    preview.geometry,
    beam.geometry,
    one?.material,
  ]) {
    (thing as Mesh['geometry']).addEventListener('dispose', freed);
  }
  visuals.dispose();
  expect(root.children).toEqual([]);
  expect(freed).toHaveBeenCalledTimes(5);
});
