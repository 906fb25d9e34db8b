// Static batching of coloured primitives: one mesh per map tile.
import {
  BufferAttribute,
  BufferGeometry,
  Color,
  Euler,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
} from '#scene/three.ts';
import { type ShapeKind, unitShape } from './unitShapes.ts';

/**
 * Every field is optional: `addShape` fills in position 0, scale 1, angle 0 and white.
 */
export interface ShapeOptions {
  x?: number;
  y?: number;
  z?: number;
  sx?: number;
  sy?: number;
  sz?: number;
  /** Euler angles, applied about z, then x, then y. */
  yaw?: number;
  rx?: number;
  rz?: number;
  /** 0xRRGGBB. */
  color?: number;
}

/** Three floats per vertex: world-space positions and linear colours. */
export interface ShapeTile {
  positions: number[];
  colors: number[];
}

const rotation = new Matrix4();
const angles = new Euler();
const paint = new Color();

/**
 * Bakes a transformed copy of a unit shape into the tile that contains its (x, z). The position
 * alone picks the tile, so a shape that crosses a border stays whole in one tile.
 */
export function addShape(
  tiles: Map<string, ShapeTile>,
  tileSize: number,
  kind: ShapeKind,
  { x = 0, y = 0, z = 0, sx = 1, sy = 1, sz = 1, yaw = 0, rx = 0, rz = 0, color = 0xffffff }: ShapeOptions,
): void {
  const vertices = unitShape(kind);
  // Rounds down, not towards zero, so that tiles beside the origin don't merge: with `tileSize`
  // 10, x = -1 gives -1 and x = 1 gives 0.
  const key = `${Math.floor(x / tileSize)},${Math.floor(z / tileSize)}`;
  let tile = tiles.get(key);
  if (!tile) {
    tile = { positions: [], colors: [] };
    tiles.set(key, tile);
  }
  const m = rotation.makeRotationFromEuler(angles.set(rx, yaw, rz, 'YXZ')).elements;
  // The elements are in column order, so m0, m1 and m2 are the rotated x axis. The translation is
  // added by hand below.
  const [m0, m1, m2, , m4, m5, m6, , m8, m9, m10] = m;
  const { r, g, b } = paint.setHex(color);
  const { positions, colors } = tile;
  for (let at = 0; at < vertices.length; at += 3) {
    const px = (vertices[at] ?? 0) * sx;
    const py = (vertices[at + 1] ?? 0) * sy;
    const pz = (vertices[at + 2] ?? 0) * sz;
    positions.push(
      x + m0 * px + m4 * py + m8 * pz,
      y + m1 * px + m5 * py + m9 * pz,
      z + m2 * px + m6 * py + m10 * pz,
    );
    colors.push(r, g, b);
  }
}

/** One mesh per tile; all share one material. */
export function shapeMeshes(tiles: Iterable<ShapeTile>): Mesh[] {
  // Created with the first tile, so that an empty input allocates no material.
  let material: MeshStandardMaterial | undefined;
  return Array.from(tiles, ({ positions, colors }) => {
    material ??= new MeshStandardMaterial({
      vertexColors: true,
      flatShading: true,
      roughness: 0.9,
      metalness: 0,
    });
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new BufferAttribute(Float32Array.from(positions), 3));
    geometry.setAttribute('color', new BufferAttribute(Float32Array.from(colors), 3));
    // Without an index no vertices are shared, so each normal is that of its own triangle.
    geometry.computeVertexNormals();
    geometry.computeBoundingSphere();
    const mesh = new Mesh(geometry, material);
    mesh.castShadow = true;
    mesh.receiveShadow = true;
    return mesh;
  });
}
