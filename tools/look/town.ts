// A small place by the sea in which to judge light: a street of houses, trees, a pier, posts as tall as people.

import { smoothstep } from '#core/math.ts';
import { mulberry32 } from '#core/random.ts';
import type { V } from '#core/vector.ts';
import { shade } from '#scene/materials.ts';
import { PartBuilder } from '#scene/partBuilder.ts';
import {
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  Color,
  ConeGeometry,
  CylinderGeometry,
  IcosahedronGeometry,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
} from '#scene/three.ts';
import { lightWindows } from '#scene/windowLight.ts';

/**
 * Side of the square ground in metres, centred on the origin. With cells of 2 m that makes 150 ×
 * 150 cells of six vertices each.
 */
const SIZE = 300;
const CELL = 2;

/** The ground's height: land in the north (−z), a beach, the sea in the south. */
export function heightAt(x: number, z: number): number {
  // How far a point lies beyond a wavy shoreline near z = 30; the two sines shift the line by at
  // most 9 m.
  const shore = z - 30 + 6 * Math.sin(x * 0.05) + 3 * Math.sin(x * 0.13 + 2);
  // Nothing south of z = −45, then a rise that is complete at z = −130 and between 5.4 and 9 m
  // high there.
  const hill = 9 * smoothstep(-45, -130, z) * (0.8 + 0.2 * Math.sin(x * 0.04));
  // Level land lies at 1.4 m, which the street, the hall and the pier assume in their fixed
  // heights. The seabed ends at 1.4 − 8.5 = −7.1 m.
  return 1.4 + hill - 8.5 * smoothstep(-6, 55, shore);
}

function ground(): Mesh {
  const count = SIZE / CELL;
  const positions: number[] = [];
  const colors: number[] = [];
  const grass = new Color(0x7ea352);
  const sand = new Color(0xd9c196);
  const color = new Color();
  const corner = (x: number, z: number) => {
    const y = heightAt(x, z);
    positions.push(x, y, z);
    // Sand up to a height of 0.9 m, grass from 1.35 m, a blend between. The speckle of ±3 % is
    // computed from the position, so triangles that share a corner agree on its colour.
    color
      .lerpColors(sand, grass, smoothstep(0.9, 1.35, y))
      .multiplyScalar(0.97 + 0.06 * Math.abs(Math.sin(x * 7.1 + z * 3.7)));
    colors.push(color.r, color.g, color.b);
  };
  for (let row = 0; row < count; row++) {
    for (let column = 0; column < count; column++) {
      const x = column * CELL - SIZE / 2;
      const z = row * CELL - SIZE / 2;
      // Two triangles, each counter-clockwise from above, so that their front and their normals
      // point up.
      for (const [dx, dz] of [
        [0, 0],
        [0, CELL],
        [CELL, 0],
        [CELL, 0],
        [0, CELL],
        [CELL, CELL],
      ] as const)
        corner(x + dx, z + dz);
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(new Float32Array(positions), 3));
  geometry.setAttribute('color', new BufferAttribute(new Float32Array(colors), 3));
  // No vertex is shared between triangles, so each gets its own normal and the ground looks
  // faceted.
  geometry.computeVertexNormals();
  return shade(new Mesh(geometry, new MeshStandardMaterial({ vertexColors: true, roughness: 1 })));
}

/**
 * Triangles of all window panes, collected into one mesh. Every vertex adds three positions and
 * two UVs, so both lists have to grow together.
 */
interface Panes {
  readonly positions: number[];
  readonly uvs: number[];
}

const WALLS = [0xf2ecdf, 0xecdcbc, 0xac5642, 0xdba28f, 0xb3cad3, 0xa7b494];
const ROOFS = [0xb85c3e, 0x8a4632, 0x5d6871, 0x55715f];

function house(
  parts: PartBuilder,
  panes: Panes,
  x: number,
  z: number,
  random: () => number,
  storeys: number,
): void {
  const w = 8 + Math.floor(random() * 3);
  const d = 8;
  const h = storeys * 3;
  // Sunk by 0.2 m, so that the base still meets the ground where it slopes a little. All heights
  // below count from here.
  const y = heightAt(x, z) - 0.2;
  const wall = WALLS[Math.floor(random() * WALLS.length)] ?? 0xf2ecdf;
  parts.add(new BoxGeometry(w + 0.3, 0.6, d + 0.3), 0x8b8375, x, y + 0.3, z);
  parts.add(new BoxGeometry(w, h, d), wall, x, y + h / 2 + 0.3, z);
  if (storeys < 4) {
    // A four-sided cone with radius √½ has a base of 1 × 1 once it's turned by 45°, so the scale
    // is simply the roof's size in metres: 9.2 × 3 × 9.2 for a house 8 m wide.
    const roof = new CylinderGeometry(0.01, Math.SQRT1_2, 1, 4, 1)
      .rotateY(Math.PI / 4)
      .scale(w + 1.2, 3, d + 1.2);
    parts.add(roof, ROOFS[Math.floor(random() * ROOFS.length)] ?? 0xb85c3e, x, y + h + 1.8, z);
    parts.add(new BoxGeometry(0.8, 2, 0.8), 0x7d4237, x + w * 0.25, y + h + 2.2, z - 1.5);
  } else {
    parts.add(new BoxGeometry(w + 0.4, 0.5, d + 0.4), 0xb9b0a0, x, y + h + 0.5, z);
    parts.add(new BoxGeometry(2, 1.2, 2), 0xa3acb1, x - 1.5, y + h + 1.3, z);
  }
  const front = z + d / 2;
  parts.add(new BoxGeometry(1.2, 2.3, 0.12), 0x1f8789, x, y + 1.45, front + 0.04);
  parts.add(new BoxGeometry(2.2, 0.15, 1.2), 0xd0402d, x, y + 2.9, front + 0.6, 0.2);
  for (let storey = 0; storey < storeys; storey++) {
    // Four windows per storey, at −1.5, −0.5, 0.5 and 1.5. For a width of 8 m they sit about 0.95
    // and 2.86 m from the middle.
    for (let i = -1.5; i <= 1.5; i++) {
      const at = x + (i * w) / 4.2;
      // The two middle windows would run into the door on the ground floor.
      if (storey === 0 && Math.abs(i) < 1) continue;
      const foot = y + storey * 3 + 1.25;
      parts.add(new BoxGeometry(1.4, 0.12, 0.3), 0xfaf6ec, at, foot - 0.06, front + 0.1);
      parts.add(new BoxGeometry(1.4, 0.12, 0.16), 0xfaf6ec, at, foot + 1.46, front + 0.06);
      parts.add(new BoxGeometry(0.1, 1.5, 0.12), 0xfaf6ec, at - 0.6, foot + 0.7, front + 0.04);
      parts.add(new BoxGeometry(0.1, 1.5, 0.12), 0xfaf6ec, at + 0.6, foot + 0.7, front + 0.04);
      // 2 cm in front of the wall, so that the two surfaces don't flicker through each other.
      pane(panes, at, foot, front + 0.02, 1.2, 1.4, Math.floor(random() * 8));
    }
  }
}

function pane(
  { positions, uvs }: Panes,
  x: number,
  y: number,
  z: number,
  w: number,
  h: number,
  shade: number,
): void {
  // The centre of one texel in a row of 128: shades 0 to 7 pick texels 1 to 8. The whole pane
  // shares this `u`, so it doesn't blend with its neighbours.
  const u = (shade + 1.5) / 128;
  for (const [cx, cy] of [
    [-0.5, 0],
    [0.5, 0],
    [0.5, 1],
    [-0.5, 0],
    [0.5, 1],
    [-0.5, 1],
  ] as const) {
    positions.push(x + cx * w, y + cy * h, z);
    // `v` runs downwards, from 0 at the top of the pane to 1 at its foot.
    uvs.push(u, 1 - cy);
  }
}

function tree(parts: PartBuilder, x: number, z: number, random: () => number): void {
  const y = heightAt(x, z);
  const s = 0.8 + random() * 0.6;
  // The trunk's lower end is 0.1 × `s` below the ground, which leaves no gap on a slope.
  parts.add(new CylinderGeometry(0.14 * s, 0.22 * s, 2.4 * s, 6), 0x75563c, x, y + 1.1 * s, z);
  // About three trees in ten are conifers. They take no further draws, while a broad-leaved tree
  // takes eight more for its crown.
  if (random() < 0.3) {
    for (let i = 0; i < 3; i++)
      parts.add(new ConeGeometry((1.7 - i * 0.4) * s, 2 * s, 7), 0x35604a, x, y + (2.4 + i * 1.1) * s, z);
    return;
  }
  for (let i = 0; i < 4; i++) {
    const color = [0x5f8f43, 0x8eb24d, 0x43713f, 0x5f8f43][i] ?? 0x5f8f43;
    parts.add(
      new IcosahedronGeometry((1.5 - i * 0.2) * s, 1),
      color,
      x + (random() - 0.5) * 1.6 * s,
      y + (2.8 + i * 0.7) * s,
      z + (random() - 0.5) * 1.6 * s,
    );
  }
}

/**
 * What the caller needs to light the place: the objects that were added to the scene, and the
 * position of each lamp's head.
 */
export interface Town {
  readonly chunks: readonly Object3D[];
  readonly lamps: readonly { x: number; y: number; z: number }[];
}

export function buildTown(scene: Object3D): Town {
  // One seeded generator serves houses and trees in turn, so the town is the same every time. One
  // more draw anywhere changes all that is built after it.
  const random = mulberry32(7);
  const parts = new PartBuilder();
  const panes: Panes = { positions: [], uvs: [] };
  for (let i = -6; i <= 6; i++) {
    house(parts, panes, i * 15 + 4, -18, random, 2 + Math.floor(random() * 2));
    // The back row has three storeys, except for its three middle houses, which tower above it
    // with six to nine.
    house(parts, panes, i * 15 + 2, -52, random, Math.abs(i) < 2 ? 6 + Math.floor(random() * 4) : 3);
  }
  // An open hall: a roof on posts, with a wall behind.
  for (const [x, z] of [
    [-6, 4],
    [6, 4],
    [-6, 12],
    [6, 12],
  ] as const)
    parts.add(new BoxGeometry(0.4, 3.4, 0.4), 0x6d4c32, x - 22, 3, z);
  parts.add(new BoxGeometry(14, 0.4, 10), 0xb85c3e, -22, 4.9, 8);
  parts.add(new BoxGeometry(13, 3.4, 0.3), 0xecdcbc, -22, 3, 3.8);
  // The street, the pier with its posts, and people.
  parts.add(new BoxGeometry(220, 0.06, 7), 0x595c60, 0, 1.42, -3);
  // The marks reach 2 cm above the road's surface at 1.45 m, enough to stay visible on it.
  for (let i = -30; i <= 30; i++) parts.add(new BoxGeometry(1.6, 0.02, 0.14), 0xefeadd, i * 3.5, 1.46, -3);
  for (let i = 0; i < 22; i++) {
    // Planks of 1.8 m every 1.85 m leave gaps of 5 cm. Their top is at 1.5 + 0.08 = 1.58 m.
    parts.add(new BoxGeometry(3.2, 0.16, 1.8), i % 2 ? 0xb07f4c : 0xa57545, 18, 1.5, 26 + i * 1.85);
    if (i % 3 === 0)
      for (const side of [-1.5, 1.5])
        parts.add(new CylinderGeometry(0.16, 0.16, 7, 7), 0x6d4c32, 18 + side, -1.3, 26 + i * 1.85);
  }
  const people = [
    [3, 2],
    [5, 3],
    [9, 7],
    [17.5, 40],
    [-20, 9],
    [-8, -2],
    [-2, 18],
    [24, 12],
  ] as const;
  people.forEach(([x, z], i) => {
    // Whoever is beyond z = 26 stands on the pier's planks at 1.58 m instead of on the seabed. For
    // the others −9 lies below any ground, so the terrain decides.
    const y = Math.max(heightAt(x, z), z > 26 ? 1.58 : -9);
    parts.add(
      new CylinderGeometry(0.2, 0.22, 1.55, 8),
      [0xd0402d, 0x2f6db0, 0xf3bd39, 0x3f8f58][i % 4] ?? 0xd0402d,
      x,
      y + 0.78,
      z,
    );
    parts.add(new IcosahedronGeometry(0.19, 1), 0xd6a273, x, y + 1.74, z);
  });
  for (let i = 0; i < 70; i++) {
    const x = (random() - 0.5) * 240;
    // The first 16 trees stand between street and sea, the others on the hill behind the houses.
    const z = i < 16 ? 6 + random() * 10 : -66 - random() * 60;
    // Keeps trees out of the hall around x = −22. A rejected spot isn't replaced, so there may be
    // fewer than 70.
    if (Math.abs(x + 22) > 9 || z < 0) tree(parts, x, z, random);
  }
  // Every 16 m from −104 to 104, alternating between z = 2 and z = −8, the two sides of the
  // street.
  const lamps = Array.from({ length: 14 }, (_, i) => ({ x: i * 16 - 104, y: 7.8, z: 2 - (i % 2) * 10 }));
  for (const { x, z } of lamps) {
    // Points from the post towards the street. The lamp at z = 2 has its post at 3.6 and its arm
    // between, so that the head hangs on the street's side.
    const reach = z > 0 ? -1 : 1;
    parts.add(new CylinderGeometry(0.07, 0.1, 6.6, 7), 0x3d4247, x, 4.6, z + reach * -1.6);
    parts.add(new BoxGeometry(0.1, 0.1, 1.9), 0x3d4247, x, 7.9, z + reach * -0.8);
    parts.add(new BoxGeometry(0.3, 0.12, 0.6), 0xfff0c8, x, 7.84, z);
  }

  const windows = new BufferGeometry();
  windows.setAttribute('position', new BufferAttribute(new Float32Array(panes.positions), 3));
  windows.setAttribute('uv', new BufferAttribute(new Float32Array(panes.uvs), 2));
  windows.computeVertexNormals();
  // The panes stay a mesh of their own because `lightWindows` treats their material differently
  // from the walls'.
  const glass = new Mesh(
    windows,
    lightWindows(new MeshStandardMaterial({ color: 0x425966, roughness: 0.25 })),
  );
  const chunks = [ground(), parts.build(), glass];
  scene.add(...chunks);
  return { chunks, lamps };
}

export type Look = { readonly from: V; readonly to: V };
