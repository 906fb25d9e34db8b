// The sea around the camera: a patch of water that moves by whole cells, so that every wave stays where it is, and a
// flat frame around it that fills the horizon and leaves the seabed under the patch in sight.
import { clock } from '#core/clock.ts';
import { DEPTH_REFRESH_SECONDS, MAX_WAVE_HEIGHT, UNKNOWN_DEPTH, WATER_LOOK } from '#core/waves.ts';
import { withWhiteVertices } from '#scene/materials.ts';
import {
  BufferAttribute,
  BufferGeometry,
  Color,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  Sphere,
  Vector3,
} from '#scene/three.ts';
import { HullCutouts } from './hullCutouts.ts';
import { createWaterInputs, waterMaterial } from './waterMaterial.ts';

/** Metres. */
const FAR_SEA_SIZE = 5000;
const FAR_SEA_HEIGHT = -0.7;

/** The height of the ground at a ground point, in metres; below 0 under the sea. */
type Seabed = (x: number, z: number) => number;

export interface Ocean {
  readonly hulls: HullCutouts;
  setVisible(on: boolean): void;
  /** Sets the terrain height function that gives the water's depth; anything but a function means open sea. */
  setSeabed(seabed?: Seabed): void;
  /** Call once a frame after the camera is placed. */
  update(x: number, z: number): void;
  dispose(): void;
}

/** A flat square grid; its vertices stand row by row from −x and −z on. */
function createGrid(size: number, segments: number): BufferGeometry {
  const count = segments + 1;
  const cell = size / segments;
  const positions = new Float32Array(count * count * 3);
  const indices = new Uint32Array(segments * segments * 6);
  for (let row = 0, vertex = 0, corner = 0; row < count; row++) {
    for (let column = 0; column < count; column++, vertex++) {
      positions[vertex * 3] = (column - segments / 2) * cell;
      positions[vertex * 3 + 2] = (row - segments / 2) * cell;
      if (row === segments || column === segments) continue;
      const below = vertex + count;
      indices.set([vertex, below, vertex + 1, below, below + 1, vertex + 1], corner);
      corner += 6;
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(positions, 3));
  geometry.setAttribute('normal', new BufferAttribute(upwards(count * count), 3));
  geometry.setIndex(new BufferAttribute(indices, 1));
  geometry.boundingSphere = new Sphere(new Vector3(), (size / 2) * Math.SQRT2 + MAX_WAVE_HEIGHT);
  return geometry;
}

const upwards = (count: number): Float32Array => {
  const normals = new Float32Array(count * 3);
  for (let i = 1; i < normals.length; i += 3) normals[i] = 1;
  return normals;
};

/** A flat square with a square hole. */
function createFrame(size: number, hole: number): BufferGeometry {
  const [outer, inner] = [size / 2, hole / 2];
  const corners = [
    ...[-outer, -outer, outer, -outer, outer, outer, -outer, outer],
    ...[-inner, -inner, inner, -inner, inner, inner, -inner, inner],
  ];
  const positions = new Float32Array(8 * 3);
  for (let i = 0; i < 8; i++) {
    positions[i * 3] = corners[i * 2] ?? 0;
    positions[i * 3 + 2] = corners[i * 2 + 1] ?? 0;
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(positions, 3));
  geometry.setAttribute('normal', new BufferAttribute(upwards(8), 3));
  geometry.setIndex(
    [0, 1, 2, 3].flatMap((side) => {
      const next = (side + 1) % 4;
      return [side, side + 4, next, next, side + 4, next + 4];
    }),
  );
  return geometry;
}

export function createOcean(scene: Object3D, size = 400, segments = 110): Ocean {
  const count = segments + 1;
  const cell = size / segments;
  const depths = new Float32Array(count * count).fill(UNKNOWN_DEPTH);
  const before = new Float32Array(depths.length);
  const depthAttribute = new BufferAttribute(depths, 1);
  const inputs = createWaterInputs(size);
  const hulls = new HullCutouts();
  const patch = new Mesh(
    createGrid(size, segments).setAttribute('waterDepth', depthAttribute),
    waterMaterial(inputs, hulls),
  );
  patch.name = 'ocean';
  patch.receiveShadow = true;
  const farSea = new Mesh(
    withWhiteVertices(createFrame(FAR_SEA_SIZE, size - 4 * cell)),
    new MeshStandardMaterial({
      vertexColors: true,
      color: new Color(...WATER_LOOK.deep),
      roughness: WATER_LOOK.roughness,
      envMapIntensity: WATER_LOOK.reflection,
    }),
  );
  farSea.name = 'ocean-horizon';
  farSea.position.y = FAR_SEA_HEIGHT;
  scene.add(patch, farSea);

  let seabed: Seabed | undefined;
  /** The cell and the time of the last depth update. */
  let sampled: { readonly x: number; readonly z: number } | undefined;
  let sampledAt = Number.NEGATIVE_INFINITY;

  /** Updates the depths. Samples the seabed only for vertices that weren't in the patch at the last update. */
  const sample = (ground: Seabed, cellX: number, cellZ: number) => {
    const shiftX = sampled ? cellX - sampled.x : count;
    const shiftZ = sampled ? cellZ - sampled.z : count;
    const firstKept = Math.max(0, -shiftX);
    const lastKept = Math.min(count, count - shiftX);
    const keeps = firstKept < lastKept && Math.abs(shiftZ) < count;
    if (keeps) before.set(depths);
    for (let row = 0; row < count; row++) {
      const oldRow = row + shiftZ;
      const keepsRow = keeps && oldRow >= 0 && oldRow < count;
      const z = (cellZ + row - segments / 2) * cell;
      for (let column = 0; column < count; column++) {
        const at = row * count + column;
        depths[at] =
          keepsRow && column >= firstKept && column < lastKept
            ? (before[oldRow * count + column + shiftX] ?? UNKNOWN_DEPTH)
            : -ground((cellX + column - segments / 2) * cell, z);
      }
    }
    depthAttribute.needsUpdate = true;
  };

  return {
    hulls,
    setVisible(on) {
      patch.visible = farSea.visible = on;
    },
    setSeabed(ground) {
      seabed = typeof ground === 'function' ? ground : undefined;
      sampled = undefined;
      sampledAt = Number.NEGATIVE_INFINITY;
      if (seabed) return;
      depths.fill(UNKNOWN_DEPTH);
      depthAttribute.needsUpdate = true;
    },
    update(x, z) {
      if (!patch.visible) return;
      const cellX = Math.round(x / cell);
      const cellZ = Math.round(z / cell);
      patch.position.set(cellX * cell, 0, cellZ * cell);
      farSea.position.set(cellX * cell, FAR_SEA_HEIGHT, cellZ * cell);
      inputs.waterTime.value = clock.t;
      if (!seabed || (sampled?.x === cellX && sampled.z === cellZ)) return;
      if (Math.abs(clock.t - sampledAt) < DEPTH_REFRESH_SECONDS) return;
      sample(seabed, cellX, cellZ);
      sampled = { x: cellX, z: cellZ };
      sampledAt = clock.t;
    },
    dispose() {
      for (const mesh of [patch, farSea]) {
        mesh.removeFromParent();
        mesh.geometry.dispose();
        mesh.material.dispose();
      }
    },
  };
}
