// Loads the models beside it in a real page, for the test of the model loader.
import {
  type BufferGeometry,
  type Mesh,
  type MeshStandardMaterial,
  ModelLoader,
  prepareModelLoading,
  WebGLRenderer,
} from '../three.ts';

async function load(name: string) {
  const { scene } = await new ModelLoader().loadAsync(`/src/scene/testing/${name}.glb`);
  const [mesh] = scene.getObjectsByProperty('isMesh', true) as Mesh<BufferGeometry, MeshStandardMaterial>[];
  if (!mesh) throw new Error('There is no mesh');
  const { attributes, index } = mesh.geometry;
  const image = mesh.material.map?.image as { width: number } | undefined;
  return { vertices: attributes.position?.count, indices: index?.count, texture: image?.width ?? 0 };
}

const prepare = () => prepareModelLoading(new WebGLRenderer());

Object.assign(globalThis, { models: { load, prepare } });
