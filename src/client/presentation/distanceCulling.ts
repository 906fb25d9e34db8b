// Hides what is too far from the camera to be seen.
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { BufferGeometry, Object3D, Sphere } from '#scene/three.ts';
import { type Pile, worldPos } from '#simulation/inventory/pickups/pile.ts';

/** Chunks are still rendered this far beyond the fog, in metres. */
const FOG_MARGIN = 10;
/** In metres; beyond it a pickup covers only a few pixels. */
const MAX_PICKUP_DISTANCE = 100;

const position = new V();

/** A chunk's bounding sphere, in world space. */
const sphereOf = (chunk: Object3D & { readonly geometry?: BufferGeometry }): Sphere | null | undefined =>
  (chunk.userData.chunkSphere as Sphere | undefined) ?? chunk.geometry?.boundingSphere;

/** Hides the chunks that fog covers entirely; `fogFar` is in metres. */
export function cullChunks(chunks: readonly Object3D[], eye: V, fogFar: number): void {
  for (const chunk of chunks) {
    const sphere = sphereOf(chunk);
    if (!sphere) continue;
    const { center, radius } = sphere;
    chunk.visible = flatDistance(center, eye) - radius < fogFar + FOG_MARGIN;
  }
}

export function hideFarPiles(piles: readonly Pile[], eye: V): void {
  for (const pile of piles)
    pile.group.visible = worldPos(pile, position).distanceTo(eye) < MAX_PICKUP_DISTANCE;
}
