import { expect, test } from 'vitest';
import { readModelMeshes } from './modelFiles/modelMeshes.ts';
import { parseOutsideModel } from './modelFiles/outsideModel.ts';
import { placedParts } from './staticModels/modelParts.ts';
import { glbOf } from './testing/glbFile.ts';
import { Float32BufferAttribute, type Mesh, MeshBasicMaterial, PlaneGeometry } from './three.ts';

/** An upright square facing +z, whose first vertex has this normal and tangent. */
function square(normal: number[], tangent: number[]): PlaneGeometry {
  const geometry = new PlaneGeometry(1, 1);
  const sound = [0, 1, 0, -1];
  geometry.setAttribute('tangent', new Float32BufferAttribute([...tangent, ...sound, ...sound, ...sound], 4));
  geometry.getAttribute('normal').setXYZ(0, normal[0] ?? 0, normal[1] ?? 0, normal[2] ?? 0);
  return geometry;
}

const { NaN: nan, POSITIVE_INFINITY: infinity } = Number;
const broken: [problem: string, normal: number[], tangent: number[]][] = [
  ['no length', [0, 0, 0], [0, 0, 0, 0]],
  ['no number', [nan, 0, 1], [nan, nan, nan, nan]],
  ['no end', [0, infinity, 0], [infinity, 0, 0, 1]],
  ['a tangent along its normal', [0, 0, 1], [0, 0, 1, 1]],
  ['a tangent without a side', [0, 0, 1], [0, 1, 0, 0]],
];

test.each(broken)(
  'a loaded model has usable normals and tangents in place of %s',
  async (_, normal, tangent) => {
    const glb = await glbOf({ geometry: square(normal, tangent) });
    const { scene } = await parseOutsideModel(new Uint8Array(glb).buffer);
    const [mesh] = scene.getObjectsByProperty('isMesh', true) as Mesh[];
    const { normal: normals, tangent: tangents } = mesh?.geometry.attributes ?? {};
    expect([0, 1, 2].map((part) => normals?.getComponent(0, part))).toEqual([0, 0, 1]);
    expect([0, 1, 2, 3].map((part) => tangents?.getComponent(0, part))).toEqual([0, 1, 0, -1]);
  },
);

test.each(broken)('so has a static model (%s)', async (_, normal, tangent) => {
  const { meshes } = await readModelMeshes(
    await glbOf({ geometry: square(normal, tangent) }),
    'a.glb',
    never,
  );
  const [part] = placedParts(new Map([[new MeshBasicMaterial(), meshes]]), 1).parts;
  expect([...(part?.normal ?? [])]).toEqual([0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1]);
});

async function never(): Promise<never> {
  throw new Error('The model needs no other file');
}
