// GPU resources that a template shares with its copies. While they are kept, disposing a copy leaves them alone.
import { detailLevelsOf } from './detailLevels/detailLevels.ts';
import { type BufferGeometry, type Material, Mesh, type Object3D, Texture } from './three.ts';

type Shared = BufferGeometry | Texture;

/** The distinct resources under a root, including the geometries of its detail levels. */
function modelResources(root: Object3D): { materials: Set<Material>; shared: Set<Shared> } {
  const [materials, shared] = [new Set<Material>(), new Set<Shared>()];
  root.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    shared.add(node.geometry);
    for (const { geometry } of detailLevelsOf(node.geometry)) shared.add(geometry);
    for (const material of [(node as Mesh).material].flat()) {
      materials.add(material);
      for (const value of Object.values(material)) if (value instanceof Texture) shared.add(value);
    }
  });
  return { materials, shared };
}

/** Disposes everything under a root, except what a template keeps. */
export function disposeObjectModel(root: Object3D): void {
  const { materials, shared } = modelResources(root);
  for (const resource of [...materials, ...shared]) resource.dispose();
}

/** Shadows `dispose` on the template's geometries and textures until `freeTemplate`. */
export function keepTemplate(root: Object3D): void {
  for (const resource of modelResources(root).shared) resource.dispose = () => {};
}

export function freeTemplate(root: Object3D): void {
  for (const resource of modelResources(root).shared) Reflect.deleteProperty(resource, 'dispose');
  disposeObjectModel(root);
}
