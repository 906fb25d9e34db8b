import '../portableMath.ts';
import { validateBytes } from 'gltf-validator';
import { expect, it } from 'vitest';
import { RenderedCharacter } from '#client/models/characters/testing/animatedCharacter.ts';
import { loadStockCharacters } from '#client/models/characters/testing/stockCharacters.ts';
import { sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
import { newVehicle } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import { Box3, ModelLoader, type Object3D, Vector3 } from '#scene/three.ts';
import generator from './generator.ts';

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

it.each(['car', 'pickup'])('a helmet stays below the roof of a %s', async (id) => {
  await loadStockCharacters();
  const { modelUrl } = VEHICLE_PRESETS.find((preset) => preset.id === id)!;
  const bytes = new Uint8Array(await generator[`bundled/${modelUrl}`]!());
  const { scene } = await new ModelLoader().parseAsync(bytes.buffer, '');
  const driver = new RenderedCharacter();
  driver.model.setGear?.(['helmet']);
  Object.assign(driver.character, { vehicle: { group: scene }, vseat: 0 });
  driver.character.setState('vehicle');
  const top = Math.max(...Array.from(driver.draw().vertices(), ({ y }) => y));
  expect(top).toBeLessThan(1.65);
});
