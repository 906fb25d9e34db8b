// The flat-shaded shapes of the menu's island, in metres.
import type { Vector3Tuple } from '#core/vector.ts';
import { shade, withWhiteVertices } from '#scene/materials.ts';
import {
  BoxGeometry,
  type BufferGeometry,
  Color,
  CylinderGeometry,
  IcosahedronGeometry,
  Mesh,
  MeshStandardMaterial,
} from '#scene/three.ts';

/** Converted to linear twice, on purpose: it makes the diorama deep and saturated. */
export const deepColor = (hex: number): Color => new Color(hex).convertSRGBToLinear();

/**
 * Each call creates a new material. It multiplies its colour by the vertex colours, so a geometry
 * needs a `color` attribute, which mesh() supplies.
 */
export const material = (hex: number): MeshStandardMaterial =>
  new MeshStandardMaterial({ color: deepColor(hex), vertexColors: true, flatShading: true, roughness: 1 });

export function mesh(
  geometry: BufferGeometry,
  surface: MeshStandardMaterial,
  at: Vector3Tuple = [0, 0, 0],
): Mesh {
  // A missing attribute would read as black. White leaves the material's colour unchanged, and a
  // geometry that brings its own colours keeps them.
  if (!geometry.hasAttribute('color')) withWhiteVertices(geometry);
  const solid = shade(new Mesh(geometry, surface));
  solid.position.set(...at);
  return solid;
}

export const box = (centre: Vector3Tuple, size: Vector3Tuple, color: number): Mesh =>
  mesh(new BoxGeometry(...size), material(color), centre);

/**
 * The turn about the y axis comes from the x position, so rocks along x differ yet look the same
 * on each run: x = 2 gives 0.6 radians.
 */
export function rock(centre: Vector3Tuple, radius: number, color: number): Mesh {
  const solid = mesh(new IcosahedronGeometry(radius), material(color), centre);
  solid.scale.set(1, 0.85, 0.9);
  solid.rotation.set(0.25, 0.3 * centre[0], 0.1);
  return solid;
}

/**
 * The position is the foot of the trunk. At scale 1 the trunk is 2.7 m tall and centred at 1.35,
 * so it ends inside the crown, whose centre is at 3.3.
 */
export function tree([x, y, z]: Vector3Tuple, scale: number): Mesh[] {
  const trunk = new CylinderGeometry(0.22 * scale, 0.32 * scale, 2.7 * scale, 5);
  const leaves = material(x < 0 ? 0x93a83f : 0x6f923f);
  const crown = mesh(new IcosahedronGeometry(1.5 * scale), leaves, [x, y + 3.3 * scale, z]);
  crown.scale.set(0.88, 1.25, 0.85);
  return [mesh(trunk, material(0x9e7046), [x, y + 1.35 * scale, z]), crown];
}

/**
 * The position is the middle of the base, and part() takes offsets and sizes as fractions of
 * `size`. The boards are on the +z side only. The slat's front is at 0.575 and the boards' at
 * 0.555, so the two don't flicker where they cross.
 */
export function crate([x, y, z]: Vector3Tuple, size: number): Mesh[] {
  const part = ([dx, dy, dz]: Vector3Tuple, [width, height, depth]: Vector3Tuple, color: number): Mesh =>
    box([x + dx * size, y + dy * size, z + dz * size], [width * size, height * size, depth * size], color);
  const slat = part([0, 0.5, 0.54], [0.13, 1.12, 0.07], 0xbd8a54);
  slat.rotation.z = -0.65;
  return [
    part([0, 0.5, 0], [1, 1, 1], 0xb98149),
    ...[-0.42, 0.42].map((dx) => part([dx, 0.5, 0.51], [0.13, 1, 0.09], 0xa06b3b)),
    ...[0.08, 0.92].map((dy) => part([0, dy, 0.51], [1, 0.14, 0.09], 0xa06b3b)),
    slat,
  ];
}

const PUFFS = [
  [-1, 0, 1.3],
  [0, 0.3, 1.7],
  [1.3, -0.1, 1.1],
] as const;

/**
 * The puffs share the caller's material, so a change to it shows on all of them.
 */
export const cloud = ([x, y, z]: Vector3Tuple, scale: number, surface: MeshStandardMaterial): Mesh[] =>
  PUFFS.map(([dx, dy, radius]) => {
    const puff = mesh(new IcosahedronGeometry(radius * scale), surface, [x + dx * scale, y + dy * scale, z]);
    puff.scale.set(1, 0.65, 0.65);
    return puff;
  });
