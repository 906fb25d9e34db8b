// Contact sheets of every vehicle model, from the front and from behind.
import { BOAT_MODELS, VEHICLE_MODELS } from '#client/models/vehicles/vehicleModels.ts';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { shade } from '#scene/materials.ts';
import { Mesh, ModelLoader } from '#scene/three.ts';
import { contactSheet } from '../itemSheet.ts';

/**
 * Importers of this module wait here until every preset is loaded, and a single failed load fails
 * the whole module.
 */
const presets = await Promise.all(
  VEHICLE_PRESETS.map(async ({ id, modelUrl }) => {
    const { scene } = await new ModelLoader().loadAsync(`/dist/assets/bundled/${modelUrl}`);
    // Done once, before any copy is made: clones share their materials, while each make still
    // gives an object that can be placed alone.
    scene.traverse((node) => node instanceof Mesh && shade(node));
    return { name: id, make: () => scene.clone() };
  }),
);
const colors = { wood: 0x89664c, trim: 0xc6baa1 };
const models = [
  ...presets,
  ...Object.entries(VEHICLE_MODELS).map(([id, build]) => ({
    name: `stock ${id}`,
    make: () => build(0x3a6fd0).group,
  })),
  ...Object.entries(BOAT_MODELS).map(([id, build]) => ({
    name: `stock ${id}`,
    make: () => build(colors).group,
  })),
];

/**
 * Both sheets show the same models in the same order and differ only in the direction of view.
 */
const sheet = (name: string, from: Vector3Tuple) =>
  contactSheet(
    name,
    models.map((model) => ({ ...model, from })),
    4,
    [500, 340],
  );

export default [sheet('vehicle-models', [-0.9, 0.45, 1]), sheet('vehicle-models-rear', [1, 0.4, -0.75])];
