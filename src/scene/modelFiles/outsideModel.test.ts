/*
 * Checks what `parseOutsideModel` lets through from a GLB that is changed in memory. Each test
 * builds a box with `glbOf`, writes names, extras or an extension into its JSON with `editGlb`,
 * and looks at the scene that comes out. The first also compares the scene's names with those read
 * from the JSON alone, which must agree in number and order.
 */
import { expect, test } from 'vitest';
import { inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { describedObjects, sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import type { BufferGeometry, Material, Mesh } from '#scene/three.ts';
import { box, glbOf } from '../testing/glbFile.ts';
import { editGlb } from './editGlb.ts';
import { parseOutsideModel } from './outsideModel.ts';

test('a loaded model has the names of its file, whatever its extras say', async () => {
  const glb = await glbOf({ geometry: box(1, 1, 1) }, { geometry: box(1, 1, 1) });
  const named = editGlb(glb, (description) => {
    const { nodes, meshes } = description as Record<string, object[]>;
    // Both `extras.name` values are decoys: one competes with a real name, the other sits on the
    // mesh of a nameless node. The dot matters, as the loader drops it from scene names.
    Object.assign(nodes?.[0] ?? {}, { name: 'Wheel.L', extras: { name: 'Circle', seat: 1 } });
    Object.assign(meshes?.[1] ?? {}, { extras: { name: 'Cube' } });
  });
  const file = new Uint8Array(named).buffer;
  const { scene } = await parseOutsideModel(file);
  // The first entry is skipped; the two boxes follow it.
  const [, wheel, unnamed] = sceneObjects(scene);
  expect([wheel?.name, unnamed?.name]).toEqual(['Wheel.L', '']);
  // Extras other than the name still reach `userData`.
  expect(wheel?.node.userData).toMatchObject({ seat: 1 });
  expect(describedObjects(inspectSelfContainedGlb(file)).map(({ name }) => name)).toEqual(['Wheel.L', '']);
});

test("a model brings none of its file's lights, which would light the whole world", async () => {
  const lit = editGlb(await glbOf({ geometry: box(1, 1, 1) }), (description) => {
    const [node = {}] = description.nodes as object[];
    // The node refers to light 0 of the list declared at the root of the JSON below.
    Object.assign(node, { extensions: { KHR_lights_punctual: { light: 0 } } });
    description.extensionsUsed = ['KHR_lights_punctual'];
    description.extensions = { KHR_lights_punctual: { lights: [{ type: 'point', intensity: 54_351 }] } };
  });
  const { scene } = await parseOutsideModel(new Uint8Array(lit).buffer);
  const types = new Set<string>();
  scene.traverse(({ type }) => types.add(type));
  // A surviving light would add its own type to the set.
  expect([...types]).toEqual(['Group', 'Mesh']);
});

test("a model's transmission becomes transparency, since it would draw the whole world twice", async () => {
  const material = { name: 'glass', color: [0.5, 1, 1] as [number, number, number] };
  const glazed = editGlb(await glbOf({ geometry: box(1, 1, 1), material }), (description) => {
    const [glass = {}] = description.materials as object[];
    // Full transmission is asked for, yet the result must be a standard material with ordinary
    // blending at an opacity of about 0.3.
    Object.assign(glass, { extensions: { KHR_materials_transmission: { transmissionFactor: 1 } } });
    description.extensionsUsed = ['KHR_materials_transmission'];
  });
  const { scene } = await parseOutsideModel(new Uint8Array(glazed).buffer);
  // Finds the first mesh wherever it lies below the root.
  const { material: glass } = scene.getObjectByProperty('isMesh', true) as Mesh<BufferGeometry, Material>;
  expect(glass).toMatchObject({
    type: 'MeshStandardMaterial',
    transparent: true,
    opacity: expect.closeTo(0.3),
  });
});
