// Bakes many small coloured shapes into one mesh: a gun of a dozen boxes costs one draw call.
import { shade, vertexColorMat } from './materials.ts';
import {
  BufferAttribute,
  BufferGeometry,
  Color,
  Euler,
  Matrix4,
  Mesh,
  type MeshStandardMaterial,
} from './three.ts';

export interface Part {
  /** In the part's own space; the builder takes it over and releases it when it builds. */
  geo: BufferGeometry;
  /** 0xRRGGBB */
  color: number;
  /** Metres. */
  x: number;
  y: number;
  z: number;
  /** Radians, turned about Z first, then Y, then X. */
  rx: number;
  ry: number;
  rz: number;
}

const color = new Color();
const turn = new Euler();
const place = new Matrix4();

export class PartBuilder {
  readonly parts: Part[] = [];

  add(geo: BufferGeometry, color: number, x = 0, y = 0, z = 0, rx = 0, ry = 0, rz = 0): this {
    this.parts.push({ geo, color, x, y, z, rx, ry, rz });
    return this;
  }

  /** Makes the mesh and releases the parts; a builder builds once. The mesh's owner disposes its geometry. */
  build(): Mesh<BufferGeometry, MeshStandardMaterial> {
    const total = this.parts.reduce((sum, { geo }) => sum + cornerCount(geo), 0);
    const positions = new Float32Array(total * 3);
    const colors = new Float32Array(total * 3);
    let corner = 0;
    for (const part of this.parts) corner = bake(part, positions, colors, corner);
    for (const { geo } of this.parts) geo.dispose();

    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new BufferAttribute(positions, 3));
    geometry.setAttribute('color', new BufferAttribute(colors, 3));
    geometry.computeVertexNormals();
    return shade(new Mesh(geometry, vertexColorMat));
  }
}

const cornerCount = (geo: BufferGeometry): number =>
  geo.index?.count ?? geo.getAttribute('position')?.count ?? 0;

/** Writes a part's triangles from the given corner on and returns the next free corner. */
function bake(part: Part, positions: Float32Array, colors: Float32Array, first: number): number {
  const { geo } = part;
  const count = cornerCount(geo);
  if (count === 0) return first;
  const position = geo.getAttribute('position');
  place.makeRotationFromEuler(turn.set(part.rx, part.ry, part.rz)).setPosition(part.x, part.y, part.z);
  const [m0, m1, m2, , m4, m5, m6, , m8, m9, m10, , m12, m13, m14] = place.elements;
  color.setHex(part.color);
  for (let i = 0; i < count; i++) {
    const vertex = geo.index ? geo.index.getX(i) : i;
    const x = position.getX(vertex);
    const y = position.getY(vertex);
    const z = position.getZ(vertex);
    const at = (first + i) * 3;
    positions[at] = m0 * x + m4 * y + m8 * z + m12;
    positions[at + 1] = m1 * x + m5 * y + m9 * z + m13;
    positions[at + 2] = m2 * x + m6 * y + m10 * z + m14;
    colors[at] = color.r;
    colors[at + 1] = color.g;
    colors[at + 2] = color.b;
  }
  return first + count;
}
