// Building pieces are fixed objects that people can stand on. They go on a grid, where they may touch.
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { assetCollision, creatorAsset } from '#content/documents/creatorProps.ts';
import type { V, Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';

const QUARTER_TURN = Math.PI / 2;
/** Metres within which two pieces stand on the same spot. */
const SAME_SPOT = 0.05;

/** The piece's step on the grid, in metres; undefined for anything that is no building piece. */
export function pieceStep(definition: ObjectDefinition | undefined): number | undefined {
  if (definition?.physics.mode !== 'fixed' || assetCollision(definition) !== 'footprint') return undefined;
  return creatorAsset(definition.asset ?? '').creator.snap || undefined;
}

export const nearestQuarterTurn = (yaw: number): number => Math.round(yaw / QUARTER_TURN) * QUARTER_TURN;

/**
 * Whether a piece of this size stands at the point already: two walls would flicker, but a door fits in a doorway. Clients
 * don't know, since they have no objects.
 */
export function isPieceAt({ objects }: World, size: Vector3Tuple, { x, y, z }: V): boolean {
  for (const { definition, position } of objects.records.values()) {
    const height = definition.size[1];
    const base = position[1] - height / 2;
    // A wall on a floor's edge also fills the place of one beside the floor, a little lower.
    const overlaps = Math.abs(base - y) < Math.max(SAME_SPOT, height / 2);
    const isHere = overlaps && Math.hypot(position[0] - x, position[2] - z) < SAME_SPOT;
    if (isHere && size.every((extent, axis) => extent === definition.size[axis])) return true;
  }
  return false;
}
