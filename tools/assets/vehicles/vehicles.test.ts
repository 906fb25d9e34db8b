import '../portableMath.ts';
import { validateBytes } from 'gltf-validator';
import { expect, it } from 'vitest';
import { PALM } from '#client/models/characters/animation/gunHands.ts';
import { RenderedCharacter } from '#client/models/characters/testing/animatedCharacter.ts';
import { loadStockCharacters } from '#client/models/characters/testing/stockCharacters.ts';
import { sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
import { newVehicle } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import type { BoatSeat } from '#content/stock/boats.ts';
import { Box3, type Mesh, ModelLoader, type Object3D, Raycaster, Vector3 } from '#scene/three.ts';
import generator from './generator.ts';

it.each(['plane', 'jet'])('the pilot of a %s sits in an open cockpit', async (id) => {
  const { modelUrl } = VEHICLE_PRESETS.find((preset) => preset.id === id)!;
  const bytes = new Uint8Array(await generator[`bundled/${modelUrl}`]!());
  const { scene } = await new ModelLoader().parseAsync(bytes.buffer, '');
  scene.updateMatrixWorld(true);
  const lap = scene.getObjectByName('occupant-0')!.localToWorld(new Vector3(0, 0.3, 0.3));
  const above = new Raycaster(lap.clone().setY(3), new Vector3(0, -1, 0), 0, 3 - lap.y);
  expect(above.intersectObject(scene.getObjectByName('fuselage')!)).toEqual([]);
});

it.each(['rowboat', 'motorboat'])('nothing is where the driver of a %s gets up', async (id) => {
  const { modelUrl } = VEHICLE_PRESETS.find((preset) => preset.id === id)!;
  const bytes = new Uint8Array(await generator[`bundled/${modelUrl}`]!());
  const { scene } = await new ModelLoader().parseAsync(bytes.buffer, '');
  scene.updateMatrixWorld(true);
  const { seats } = vehicleDefinition(newVehicle(id).definition);
  const spot = new Vector3(...(seats as readonly BoatSeat[])[0]!.standSpot);
  const across = new Vector3(1, 0, 0);
  for (let height = 0.1; height < 1.7; height += 0.02) {
    const from = new Vector3(-0.15, height, 0).add(spot);
    expect(new Raycaster(from, across, 0, 0.3).intersectObject(scene), `${height} m`).toEqual([]);
  }
});

it.each(VEHICLE_PRESETS)(
  '$id is valid, deterministic, above the ground, and has its parts at their pivots',
  async ({ id, modelUrl }) => {
    const generate = generator[`bundled/${modelUrl}`]!;
    const bytes = new Uint8Array(await generate());
    expect(Buffer.compare(bytes, await generate())).toBe(0);
    expect(
      (await validateBytes(bytes, {})).issues.messages.filter(({ code }) => code !== 'NODE_EMPTY'),
    ).toEqual([]);

    const { kind, rig, model } = vehicleDefinition(newVehicle(id).definition);
    const { scene } = await new ModelLoader().parseAsync(bytes.buffer, '');
    scene.scale.setScalar(model!.scale);
    if (kind !== 'boat') expect(new Box3().setFromObject(scene, true).min.y).toBeGreaterThan(-0.01);
    const objects = new Map(sceneObjects<Object3D>(scene).map(({ name, node }) => [name, node]));
    for (const [part, { nodes, pivot }] of Object.entries(rig.parts)) {
      const position = objects.get(nodes[0]!)?.getWorldPosition(new Vector3());
      expect(position?.distanceTo(new Vector3(...pivot)), part).toBeLessThan(1e-4);
    }
  },
);

it.each([
  ['car', 1.65],
  ['pickup', 1.65],
  ['apc', 2.16],
])(
  "the driver's helmet stays below the roof or gun of a %s, and the hands at any wheel",
  async (id, height) => {
    await loadStockCharacters();
    const { modelUrl } = VEHICLE_PRESETS.find((preset) => preset.id === id)!;
    const bytes = new Uint8Array(await generator[`bundled/${modelUrl}`]!());
    const { scene } = await new ModelLoader().parseAsync(bytes.buffer, '');
    const driver = new RenderedCharacter();
    driver.model.setGear?.(['helmet']);
    Object.assign(driver.character, { vehicle: { group: scene, kind: 'car' }, vseat: 0 });
    driver.character.setState('vehicle');
    const top = Math.max(...Array.from(driver.draw().vertices(), ({ y }) => y));
    expect(top).toBeLessThan(height);
    if (id === 'apc') return;
    driver.character.pitch = 0.8;
    const palm = driver.draw().at('PalmL', ...PALM.L);
    const trim = scene.getObjectByName('trim') as Mesh;
    const corner = new Vector3();
    const distances = Array.from({ length: trim.geometry.attributes.position!.count }, (_, i) =>
      trim.localToWorld(trim.getVertexPosition(i, corner)).distanceTo(palm),
    );
    expect(Math.min(...distances)).toBeLessThan(0.05);
  },
);

it.each([
  ['apc', 1],
  ['tank', 0],
])('the knees of those who sit in the hatch of a %s stay under its roof', async (id, vseat) => {
  await loadStockCharacters();
  const { modelUrl } = VEHICLE_PRESETS.find((preset) => preset.id === id)!;
  const bytes = new Uint8Array(await generator[`bundled/${modelUrl}`]!());
  const { scene } = await new ModelLoader().parseAsync(bytes.buffer, '');
  const occupant = new RenderedCharacter();
  Object.assign(occupant.character, { vehicle: { group: scene, kind: id }, vseat });
  occupant.character.setState('vehicle');
  const knee = occupant
    .draw()
    .vertices('KneeL')
    .reduce((top, at) => (at.y > top.y ? at : top));
  scene.updateMatrixWorld(true);
  const above = new Raycaster(knee.clone().setY(knee.y + 1), new Vector3(0, -1, 0), 0, 1);
  expect(above.intersectObject(scene)).not.toEqual([]);
});
