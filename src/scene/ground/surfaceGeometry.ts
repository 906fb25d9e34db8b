/*
 * Fills the UVs and eight surface weights of each vertex, with the weights split over two
 * four-component attributes. The caller's callback decides the weights, while this code supplies a
 * cleared buffer and copies the result. Attributes already on the geometry are written in place,
 * so a caller can choose their storage type by adding them first.
 */
import { BufferAttribute, type BufferGeometry } from '#scene/three.ts';

/** Writes the weights of the surfaces at a vertex into `weights`, which starts as eight zeros. */
type SurfaceWeights = (x: number, y: number, z: number, weights: Float32Array, vertex: number) => void;

/** Sets the UVs and splat weights of a world-space terrain geometry. */
export function updateSurfaceGeometry(
  geometry: BufferGeometry,
  textureScale: number,
  weightsAt: SurfaceWeights,
): void {
  const position = geometry.getAttribute('position');
  const uv = attributeOf(geometry, 'uv', 2, position.count);
  const weightsA = attributeOf(geometry, 'surfaceWeightsA', 4, position.count);
  const weightsB = attributeOf(geometry, 'surfaceWeightsB', 4, position.count);
  // One buffer serves all vertices, so a callback must not keep a reference to it.
  const weights = new Float32Array(8);
  for (let vertex = 0; vertex < position.count; vertex++) {
    const x = position.getX(vertex);
    const z = position.getZ(vertex);
    // Callbacks may add to a slot or set just one, so the previous vertex's values have to go.
    weights.fill(0);
    weightsAt(x, position.getY(vertex), z, weights, vertex);
    const [w0 = 0, w1 = 0, w2 = 0, w3 = 0, w4 = 0, w5 = 0, w6 = 0, w7 = 0] = weights;
    uv.setXY(vertex, x / textureScale, z / textureScale);
    weightsA.setXYZW(vertex, w0, w1, w2, w3);
    weightsB.setXYZW(vertex, w4, w5, w6, w7);
  }
  uv.needsUpdate = true;
  weightsA.needsUpdate = true;
  weightsB.needsUpdate = true;
}

function attributeOf(geometry: BufferGeometry, name: string, size: number, count: number): BufferAttribute {
  const known = geometry.getAttribute(name);
  // An existing attribute is used as it is, so it must have room for every vertex.
  if (known instanceof BufferAttribute) return known;
  const made = new BufferAttribute(new Float32Array(count * size), size);
  geometry.setAttribute(name, made);
  return made;
}
