import { mkdirSync, mkdtempSync, rmSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { beforeEach, expect, it } from 'vitest';
import type { Vector3Tuple } from '#core/vector.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { editGlb } from '#scene/modelFiles/editGlb.ts';
import { box, glbOf } from '#scene/testing/glbFile.ts';
import { Box3, Mesh, type Object3D, Vector3 } from '#scene/three.ts';
import { VehicleRegistry } from './vehicleRegistry.ts';

/** A hull of two boxes, and a turret whose name the loader changes. */
const glb = editGlb(
  await glbOf(
    { geometry: box(2, 1, 2), translation: [0, 0, 1] },
    { geometry: box(2, 1, 2), translation: [0, 0, -1] },
    { geometry: box(1, 1, 1), translation: [0, 1, 1] },
  ),
  ({ nodes }) => Object.assign((nodes as object[])[2] ?? {}, { name: 'Turret.001' }),
);

const tank = (url = 'tank.glb', node = 'Turret.001') => ({
  kind: 'tank',
  model: { apiVersion: 1, url, scale: 2 },
  seats: [{}],
  rig: {
    parts: { turret: { nodes: [node], pivot: [0, 2, 0] } },
    anchors: { muzzle: { part: 'turret', position: [0, 0, 3] } },
  },
});

const meshesOf = (root?: Object3D) =>
  root?.getObjectsByProperty('isMesh', true).filter((node) => node instanceof Mesh) ?? [];

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zembrick-vehicles-'));
  mkdirSync(join(folder, 'app'));
  for (const file of ['app/tank.glb', 'app-secret.glb']) writeFileSync(join(folder, file), glb);
  const restore = readAssetsFrom(join(folder, 'app'));
  return () => {
    restore();
    rmSync(folder, { recursive: true });
  };
});

it.each([false, true])('rigs a model by the names in its file (headless: %s)', async (headless) => {
  const registry = new VehicleRegistry({ headless });
  registry.define('a', 'a.tank', tank());
  await registry.ready('a.tank');
  const { parts, anchors } = registry.instance('a.tank')!;
  parts.turret!.rotation.y = Math.PI / 2;
  const isAt = (point: Vector3, ...at: Vector3Tuple) => point.distanceTo(new Vector3(...at)) < 1e-6;
  expect(isAt(anchors.muzzle!.getWorldPosition(new Vector3()), 3, 2, 0)).toBe(true);
  if (headless) expect(meshesOf(parts.turret)).toEqual([]);
  else expect(isAt(new Box3().setFromObject(parts.turret!).getCenter(new Vector3()), 2, 3, 0)).toBe(true);
});

it('merges static meshes, shares geometry between instances, and gives each its own materials', async () => {
  const registry = new VehicleRegistry();
  registry.define('a', 'a.tank', tank());
  expect(() => registry.instance('a.tank')).toThrow('Vehicle model is not ready: a.tank.');
  await Promise.all([registry.ready('a.tank'), registry.ready('a.tank')]);
  const [one, other] = [registry.instance('a.tank')!, registry.instance('a.tank')!];
  expect(meshesOf(one.group)).toHaveLength(2);
  expect(new Box3().setFromObject(one.group).getSize(new Vector3()).toArray()).toEqual([4, 4, 8]);
  expect(meshesOf(one.group)[0]?.geometry).toBe(meshesOf(other.group)[0]?.geometry);
  for (const { material } of meshesOf(one.group)) {
    expect([one.ownedMaterials.has(material), other.ownedMaterials.has(material)]).toEqual([true, false]);
  }
});

it('builds a model without moving parts, although merging leaves none of its names', async () => {
  const registry = new VehicleRegistry();
  const { kind, model, seats } = tank();
  registry.define('a', 'a.tank', { kind, model, seats });
  await registry.ready('a.tank');
  expect(meshesOf(registry.instance('a.tank')?.group)).toHaveLength(1);
});

it('reads no file outside the application and content folders, nor a huge one', async () => {
  // Windows lets only administrators create links; there, the file is missing.
  if (process.platform !== 'win32') symlinkSync(join(folder, 'app-secret.glb'), join(folder, 'app/link.glb'));
  writeFileSync(join(folder, 'app/huge.glb'), glb);
  truncateSync(join(folder, 'app/huge.glb'), 41 * 1024 * 1024);
  const outside = [
    '../app-secret.glb',
    '%2e%2e/app-secret.glb',
    pathToFileURL(join(folder, 'app-secret.glb')).href,
    'link.glb',
  ];
  const registry = new VehicleRegistry({ headless: true });
  for (const [index, url] of [...outside, 'huge.glb'].entries())
    registry.define('a', `a.${index}`, tank(url));
  expect((await registry.loadAll()).map(({ error }) => error.message)).toEqual([
    ...outside.map((_url, index) => expect.stringContaining(`Vehicle model could not load: a.${index} (`)),
    'Vehicle GLB exceeds 40MiB',
  ]);
});

it('retries after a failed `ready`, but not after a failed `loadAll`', async () => {
  const registry = new VehicleRegistry({ headless: true });
  registry.define('a', 'a.late', tank('late.glb'));
  registry.define('a', 'a.bad', tank('tank.glb', 'Turret001'));
  await expect(registry.ready('a.late')).rejects.toThrow('could not load');
  writeFileSync(join(folder, 'app/late.glb'), glb);
  await registry.loadAll();
  expect(registry.list()).toEqual(['tank', 'heli', 'jet', 'rowboat', 'a.late']);
  expect(() => registry.get('a.bad')).toThrow(
    'Vehicle unavailable: a.bad: Missing model object for turret: Turret001',
  );
  expect(() => registry.instance('a.bad')).toThrow('Vehicle model unavailable: a.bad');
  for (const id of ['a.bad', 'b.tank', 'tank'])
    expect(() => registry.define('a', id, tank())).toThrow('must be unique');
});

it('fails a load that outlives the registry', async () => {
  const registry = new VehicleRegistry();
  registry.define('a', 'a.tank', tank());
  const load = registry.ready('a.tank');
  registry.dispose();
  await expect(load).rejects.toThrow('Vehicle library closed during model loading');
  await expect(registry.ready('tank')).rejects.toThrow('Vehicle library is closed');
});
