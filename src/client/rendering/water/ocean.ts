// The sea around the camera: a patch of water that moves by whole cells, so that every wave stays where it is, and a
// flat frame around it that fills the horizon.
import type { Bounds } from '#core/bounds.ts';
import { clock } from '#core/clock.ts';
import { DEPTH_REFRESH_SECONDS, MAX_WAVE_HEIGHT, UNKNOWN_DEPTH } from '#core/waves.ts';
import { BufferAttribute, BufferGeometry, Mesh, type Object3D, Sphere, Vector3 } from '#scene/three.ts';
import { DepthMap, type Seabed } from './depthMap.ts';
import { HullCutouts } from './hullCutouts.ts';
import { createWaterInputs, waterMaterial } from './waterMaterial.ts';

/** Metres. */
const FAR_SEA_SIZE = 5000;
/** Seconds after which the water's waves repeat: all their speeds are multiples of 0.1 radians per second. */
const WAVE_PERIOD = 20 * Math.PI;

export interface Ocean {
  readonly hulls: HullCutouts;
  setVisible(on: boolean): void;
  /**
   * Sets the terrain height function that gives the water's depth; anything but a function means open sea. So does what
   * lies outside the map's bounds.
   */
  setSeabed(seabed?: Seabed, bounds?: Bounds): void;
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

/** Continues a grid's edge outwards to a larger square. They share vertices, so that no gap shows between them. */
function createFrame(size: number, inner: number, segments: number): BufferGeometry {
  const half = segments / 2;
  const cell = inner / segments;
  const positions: number[] = [];
  const indices: number[] = [];
  const count = 4 * segments;
  for (let i = 0; i < count; i++) {
    const along = (i % segments) - half;
    const [x, z] = [
      [along, -half],
      [half, along],
      [-along, half],
      [-half, -along],
    ][Math.floor(i / segments)] as [number, number];
    positions.push(x * cell, 0, z * cell, (x * size) / segments, 0, (z * size) / segments);
    const next = (i + 1) % count;
    indices.push(2 * i, 2 * next, 2 * i + 1, 2 * i + 1, 2 * next, 2 * next + 1);
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(new Float32Array(positions), 3));
  geometry.setAttribute('normal', new BufferAttribute(upwards(2 * count), 3));
  geometry.setIndex(indices);
  return geometry;
}

export function createOcean(scene: Object3D, size = 400, segments = 110): Ocean {
  const count = segments + 1;
  const cell = size / segments;
  const depths = new Float32Array(count * count).fill(UNKNOWN_DEPTH);
  const before = new Float32Array(depths.length);
  const depthAttribute = new BufferAttribute(depths, 1);
  const depthMap = new DepthMap();
  const inputs = { ...createWaterInputs(size), ...depthMap.inputs };
  const hulls = new HullCutouts();
  const material = waterMaterial(inputs, hulls);
  const patch = new Mesh(createGrid(size, segments).setAttribute('waterDepth', depthAttribute), material);
  patch.name = 'ocean';
  const farSea = new Mesh(createFrame(FAR_SEA_SIZE, size, segments), material);
  farSea.name = 'ocean-horizon';
  for (const mesh of [patch, farSea]) {
    mesh.receiveShadow = true;
    // Before all other translucent objects, which are seen against it.
    mesh.renderOrder = -1;
  }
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
    setSeabed(ground, bounds) {
      seabed = typeof ground === 'function' ? ground : undefined;
      depthMap.sample(seabed, bounds, cell);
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
      farSea.position.copy(patch.position);
      // After days of uptime, the shader's 32-bit numbers couldn't tell one frame's time from the next.
      inputs.waterTime.value = clock.t % WAVE_PERIOD;
      inputs.waterStale.value = 0;
      if (!seabed || (sampled?.x === cellX && sampled.z === cellZ)) return;
      if (Math.abs(clock.t - sampledAt) < DEPTH_REFRESH_SECONDS) {
        inputs.waterStale.value = 1;
        return;
      }
      sample(seabed, cellX, cellZ);
      sampled = { x: cellX, z: cellZ };
      sampledAt = clock.t;
    },
    dispose() {
      for (const mesh of [patch, farSea]) {
        mesh.removeFromParent();
        mesh.geometry.dispose();
      }
      material.dispose();
      depthMap.dispose();
    },
  };
}
