// A map is rendered as merged meshes, called chunks. Their size decides whether they cast shadows.
import type { Object3D } from './three.ts';

/** A chunk whose bounding sphere has at least this radius in metres counts as large. */
export const LARGE_CHUNK_RADIUS = 24;

/** Whether every chunk casts shadows, or only the large ones. */
export const CHUNK_SHADOWS = ['all', 'large'] as const;
export type ChunkShadows = (typeof CHUNK_SHADOWS)[number];

/** Whether a chunk casts shadows. A saved map's blocks and meshes always do; one of unknown size counts as large. */
export function chunkCastsShadow(chunk: Object3D, mode: ChunkShadows): boolean {
  if (mode === 'all' || chunk.userData.structuralShadow === true) return true;
  const marked: unknown = chunk.userData.largeChunkShadow;
  if (typeof marked === 'boolean') return marked;
  const { geometry } = chunk as Object3D & {
    geometry?: { boundingSphere: { radius: number } | null };
  };
  const radius = geometry?.boundingSphere?.radius;
  return radius === undefined || radius >= LARGE_CHUNK_RADIUS;
}
