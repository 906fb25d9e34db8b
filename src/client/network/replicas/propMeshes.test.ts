import { expect, test, vi } from 'vitest';
import { PHYSICS } from '#content/stock/physics.ts';
import { V } from '#core/vector.ts';
import type { Presentation } from '#game/presentation/presentation.ts';
import { InstancedMesh, Quaternion } from '#scene/three.ts';
import { type PropHandle, PropMeshes } from './propMeshes.ts';

function crates(count: number) {
  const mesh = new InstancedMesh(undefined, undefined, PHYSICS.maxPropsPerType);
  const presentation = { propMesh: vi.fn(() => mesh) } as unknown as Presentation;
  const meshes = new PropMeshes(presentation);
  const handles = Array.from({ length: count }, (_, x) => {
    const handle = meshes.add('crate') as PropHandle;
    meshes.set(handle, new V(x, 0, 0), new Quaternion());
    return handle;
  });
  const drawnX = () => Array.from({ length: mesh.count }, (_, n) => mesh.instanceMatrix.array[n * 16 + 12]);
  return { presentation, meshes, handles: handles as [PropHandle, PropHandle, ...PropHandle[]], drawnX };
}

test('removing a prop, even twice, leaves the others where they were, and they can still move', () => {
  const { meshes, handles, drawnX } = crates(4);
  meshes.remove(handles[1]);
  meshes.remove(handles[1]);
  expect(drawnX()).toEqual([0, 3, 2]);
  meshes.set(handles[3] as PropHandle, new V(9, 0, 0), new Quaternion());
  expect(drawnX()).toEqual([0, 9, 2]);
});

test('refuses unknown types and props beyond the limit, and a later session reuses the mesh', () => {
  const { presentation, meshes, handles } = crates(PHYSICS.maxPropsPerType);
  expect(['crate', 'constructor'].map((type) => meshes.add(type))).toEqual([undefined, undefined]);
  meshes.remove(handles[0]);
  expect(new PropMeshes(presentation).add('crate')).toBeDefined();
  expect(presentation.propMesh).toHaveBeenCalledOnce();
});
