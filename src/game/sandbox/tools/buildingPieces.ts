// Building pieces are fixed objects that people can stand on. They go on a grid, where they may touch.
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { assetCollision, creatorAsset } from '#content/documents/creatorProps.ts';
import type { V, Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';

const QUARTER_TURN = Math.PI / 2;
/** Metres by which neighbours may reach into each other. */
const MAX_OVERLAP = 0.05;

/** The piece's step on the grid, in metres; undefined for anything that is no building piece. */
export function pieceStep(definition: ObjectDefinition | undefined): number | undefined {
  if (definition?.physics.mode !== 'fixed' || assetCollision(definition) !== 'footprint') return undefined;
  return creatorAsset(definition.asset ?? '').creator.snap || undefined;
}

export const nearestQuarterTurn = (yaw: number): number => Math.round(yaw / QUARTER_TURN) * QUARTER_TURN;

/** The size along the world's axes after a turn by quarter turns. */
const turnedSize = ([width, height, depth]: Vector3Tuple, yaw: number): Vector3Tuple =>
  Math.round(yaw / QUARTER_TURN) % 2 === 0 ? [width, height, depth] : [depth, height, width];

/**
 * Whether a piece would stand within another one of its thickness: two walls would flicker, but a door fits in a doorway.
 * Clients don't know, since they have no objects.
 */
export function isPieceAt({ objects }: World, size: Vector3Tuple, { x, y, z }: V, yaw: number): boolean {
  const extents = turnedSize(size, yaw);
  const centre = [x, y + size[1] / 2, z] as const;
  const thickness = Math.min(...size);
  for (const { definition, position, rotation } of objects.records.values()) {
    if (pieceStep(definition) === undefined) continue;
    const others = turnedSize(definition.size, rotation[1]);
    const isParallel = extents.some((extent, axis) => extent === thickness && others[axis] === thickness);
    if (!isParallel || Math.min(...others) !== thickness) continue;
    const shared = (axis: 0 | 1 | 2): number =>
      (extents[axis] + others[axis]) / 2 - Math.abs(position[axis] - centre[axis]);
    // A wall on a floor's edge also fills the place of one beside the floor, a little lower.
    const isLevel = shared(1) > Math.min(extents[1], others[1]) / 2;
    if (isLevel && shared(0) > MAX_OVERLAP && shared(2) > MAX_OVERLAP) return true;
  }
  return false;
}
