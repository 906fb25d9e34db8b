import { expect, it } from 'vitest';
import { exportVehicleFiles } from '#content/projects/vehicles/exportVehicles.ts';
import { loadVehiclePreset, newVehicleProject } from '#content/projects/vehicles/newVehicle.ts';
import { V } from '#core/vector.ts';
import { addonPackage, bundledPackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import type { PackageManager } from '../packageManager.ts';

const addon = (id: string, vehicles: Record<string, object>) =>
  addonPackage(
    id,
    `const vehicles = ${JSON.stringify(vehicles)};
    export default {
      id: '${id}', version: '1.0.0', provides: { vehicles: Object.keys(vehicles) },
      install(api) {
        for (const [id, { file, ...fields }] of Object.entries(vehicles)) {
          api.vehicles.define(id, { ...fields, model: { apiVersion: 1, url: new URL(file, import.meta.url).href } });
        }
      },
    };`,
  );
const boat = { kind: 'boat', file: '../zembrick-vehicles/models/rowboat.glb' };

it('loses only the vehicle with a bad model, and only the package with a bad definition', async () => {
  const { world, problems } = await createTestWorld({
    files: {
      ...addon('models', { 'models.torn': { ...boat, file: 'torn.glb' }, 'models.good': boat }),
      'addons/models/torn.glb': 'This is no model, but it is long enough.',
      ...addon('heavy', { 'heavy.first': boat, 'heavy.second': { ...boat, mass: 0 } }),
    },
  });
  const ids = world.vehicleDefinitions.list();
  expect(ids).toEqual(expect.arrayContaining(['models.good', 'zembrick-vehicles.car', 'brisco-truck.truck']));
  expect(ids.filter((id) => /^(heavy\.|models\.torn)/.test(id))).toEqual([]);
  expect((world.packages as PackageManager).issues).toEqual([
    expect.stringContaining('Invalid vehicle mass'),
    'Vehicle models.torn unavailable: Choose a valid glTF 2 GLB',
  ]);
  problems.splice(0);
});

it('gives a vehicle the controller that its definition names, if that can drive it', async () => {
  const source = `export default {
    id: 'sails', version: '1.0.0',
    provides: { vehicleControllers: ['sails.tack'], vehicles: ['sails.sloop', 'sails.cart'] },
    install(api) {
      const url = new URL('${boat.file}', import.meta.url).href;
      api.controls.vehicles.define('sails.tack', { apiVersion: 1, step() {} });
      for (const [id, controller] of [['sails.sloop', 'sails.tack'], ['sails.cart', 'car']])
        api.vehicles.define(id, { kind: 'boat', controller, model: { apiVersion: 1, url } });
    },
  };`;
  const { world, problems } = await createTestWorld({ files: addonPackage('sails', source) });
  const controllers = ['sails.sloop', 'sails.cart'].map(
    (type) => world.addVehicle(type, 'red', 0, new V()).vehicleController,
  );
  expect(controllers).toEqual(['sails.tack', undefined]);
  expect(problems.splice(0)).toEqual([
    'The controller of sails.cart failed: Vehicle controller does not support boat',
  ]);
});

it('installs an addon that was exported from a preset', async () => {
  await createTestWorld();
  const vehicles = [{ ...(await loadVehiclePreset('brisco-truck')), id: 'van', label: 'Van' }];
  const pack = exportVehicleFiles({ ...newVehicleProject(), packageConfigured: true, vehicles });
  const { world } = await createTestWorld({
    files: bundledPackage(pack),
  });
  expect(world.vehicleDefinitions.get('my-vehicles.van')).toMatchObject({
    name: 'Van',
    mass: 1900,
    model: { scale: 1.5 },
  });
});
