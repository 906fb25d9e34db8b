import { Line, Mesh, type Object3D, Texture } from './three.ts';

/** Disposes a visual's geometries. Its materials may be shared. */
export function releaseGeometries(visual: Object3D): void {
  visual.traverse((node) => {
    if (node instanceof Mesh) node.geometry.dispose();
  });
}

/**
 * Disposes a visual's GPU resources and marks its nodes, so that pending loads for them are discarded. Shared
 * resources are uploaded again for their other users. Textures are disposed only on request.
 */
export function releaseVisual(visual: Object3D, { textures = false }: { textures?: boolean } = {}): void {
  visual.traverse((node) => {
    node.userData.disposed = true;
    if (!(node instanceof Mesh || node instanceof Line)) return;
    node.geometry.dispose();
    for (const material of [node.material].flat()) {
      if (textures) {
        for (const value of Object.values(material)) if (value instanceof Texture) value.dispose();
      }
      material.dispose();
    }
  });
}
