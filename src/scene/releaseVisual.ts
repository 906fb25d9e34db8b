import { Mesh, type Object3D, Texture } from './three.ts';

/**
 * Frees what a visual was drawn with, and marks its nodes, so that whatever still loads for them is thrown away
 * when it arrives. What others share with it is uploaded anew for them. Textures are freed only on request.
 */
export function releaseVisual(visual: Object3D, { textures = false }: { textures?: boolean } = {}): void {
  visual.traverse((node) => {
    node.userData.disposed = true;
    if (!(node instanceof Mesh)) return;
    node.geometry.dispose();
    for (const material of [node.material].flat()) {
      if (textures) {
        for (const value of Object.values(material)) if (value instanceof Texture) value.dispose();
      }
      material.dispose();
    }
  });
}
