import {
  type BufferGeometry,
  Color,
  type Mesh,
  type MeshStandardMaterial,
  type Object3D,
  Triangle,
  Vector3,
} from '#scene/three.ts';
import { paletteColor } from '../../tools/assets/palette/image.ts';

export interface PaintedFace {
  /** In metres. */
  readonly corners: Triangle;
  /** The sRGB colour at each corner: red, green and blue from 0 to 1. */
  readonly colors: Triangle;
}

/** The triangles of a scene whose only texture is the palette. */
export function paintedFaces(scene: Object3D): PaintedFace[] {
  const faces: PaintedFace[] = [];
  scene.updateMatrixWorld(true);
  scene.traverse((node) => {
    if (!(node as Partial<Mesh>).isMesh) return;
    const { geometry, material, matrixWorld } = node as Mesh<BufferGeometry, MeshStandardMaterial>;
    const { position, color, uv } = (geometry.index ? geometry.toNonIndexed() : geometry).attributes;
    if (!position) return;
    const cornerAt = (vertex: number) =>
      new Vector3().fromBufferAttribute(position, vertex).applyMatrix4(matrixWorld);
    const colorAt = (vertex: number) => {
      const paint = material.color.clone();
      if (color) paint.multiply(new Color().fromBufferAttribute(color, vertex));
      if (uv) paint.multiply(paletteColor(uv.getX(vertex), uv.getY(vertex)));
      return new Vector3(...paint.convertLinearToSRGB().toArray());
    };
    for (let first = 0; first < position.count; first += 3) {
      const triangle = (at: (vertex: number) => Vector3) =>
        new Triangle(at(first), at(first + 1), at(first + 2));
      faces.push({ corners: triangle(cornerAt), colors: triangle(colorAt) });
    }
  });
  return faces;
}
