import { expect, it } from 'vitest';
import { embedModel } from '../embeddedModel.ts';
import { exportVehicleFiles, vehiclePackage } from './exportVehicles.ts';
import { newVehicle, newVehicleProject } from './newVehicle.ts';
import { readVehicleProjectDraft, validateVehicleProject, vehicleModelBytes } from './vehicleProject.ts';

/** A GLB that describes the car preset's wheels. */
function carModel(more: object = {}) {
  const nodes = ['FL', 'FR', 'RL', 'RR'].map((corner) => ({ name: `wheel_${corner}`, mesh: 0 }));
  const meshes = [{ primitives: [{ attributes: { POSITION: 0 } }] }];
  const json = Buffer.from(JSON.stringify({ nodes, meshes, ...more }));
  const header = Uint32Array.of(0x46546c67, 2, 20 + json.length, json.length, 0x4e4f534a);
  return embedModel('car.glb', Buffer.concat([new Uint8Array(header.buffer), json]));
}

const car = { ...newVehicle(), model: carModel() };
const project = (...vehicles: unknown[]) => ({ ...newVehicleProject(), packageConfigured: true, vehicles });

it('saves a new project, but test-drives it only with a model and exports it only with details', () => {
  expect(readVehicleProjectDraft(newVehicleProject())).toEqual(newVehicleProject());
  expect(() => vehiclePackage(newVehicleProject())).toThrow(
    'Choose a self-contained vehicle GLB up to 40 MiB',
  );
  const draft = { ...newVehicleProject(), vehicles: [car] };
  const defined: unknown[] = [];
  vehiclePackage(draft, { modelURL: ({ id }) => `blob:${id}` }).install({
    vehicles: { define: (...args) => defined.push(args) },
  });
  expect(defined).toMatchObject([['my-vehicles.car', { model: { url: 'blob:car' } }]]);
  expect(() => exportVehicleFiles(draft)).toThrow('Complete package details');
});

it('exports a model that the definition does not place', () => {
  const { model: _, ...definition } = car.definition;
  const vehicles = [definition, { ...definition, model: { scale: 2 } }].map((definition, index) => ({
    ...car,
    id: `car-${index}`,
    definition,
  }));
  expect(vehiclePackage(project(...vehicles)).vehicles).toMatchObject({
    'my-vehicles.car-0': { model: { url: 'models/car-0.glb', scale: 1 } },
    'my-vehicles.car-1': { model: { url: 'models/car-1.glb', scale: 2 } },
  });
});

it('lets a description file replace the read-me', () => {
  const { description: _, ...fields } = project(car);
  const { files } = exportVehicleFiles({
    ...fields,
    descriptionFile: 'README.md',
    descriptionContent: 'Mine',
  });
  const paths = ['manifest.json', 'package.json', 'vehicles.json', 'index.js', 'models/car.glb'];
  expect(files).toMatchObject([...paths.map((path) => ({ path })), { path: 'README.md', text: 'Mine' }]);
});

it.each([
  [{ ...project(car), formatVersion: '1' }, 'Choose a Zembrick vehicle project (version 1)'],
  [project(), 'A vehicle project needs 1–32 vehicles'],
  [project([]), 'Invalid vehicle entry'],
  [project(car, car), 'Vehicle IDs must be unique lowercase names up to 32 characters'],
  [project({ ...car, id: '../car' }), 'Vehicle IDs must be unique lowercase names up to 32 characters'],
  [project({ ...car, label: '   ' }), 'Give each vehicle a name'],
  [project({ ...car, model: { data: 'AA=A' } }), 'Choose a self-contained vehicle GLB up to 40 MiB'],
  [project({ ...car, model: { data: '' } }), 'Choose a GLB up to 40 MiB'],
  [project({ ...car, model: carModel({ skins: [{}] }) }), 'Car: Use a rigid vehicle model'],
  [
    project({ ...car, definition: { ...car.definition, seats: [{}, {}, {}] } }),
    'Car: Place seat 3 in the model.',
  ],
])('refuses bad project %#', (value, message) => {
  expect(() => validateVehicleProject(value)).toThrow(message);
});

it('checks the size of models before it decodes them', () => {
  const ofLength = (mebibytes: number) => ({ data: 'A'.repeat(mebibytes * 1024 * 1024) });
  expect(() => vehicleModelBytes(ofLength(57))).toThrow('Choose a self-contained vehicle GLB');
  expect(() => readVehicleProjectDraft(project({ model: ofLength(81) }))).toThrow(
    'Vehicle models exceed 80 MiB',
  );
});
