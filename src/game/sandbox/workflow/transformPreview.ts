// The placement and move rules that the hosts of the creator tool share. Plain values in, plain values out.
import type { EditorCommand } from '#content/documents/editorCommand.ts';
import type { MapObject, Shared } from '#content/documents/mapDocument.ts';
import { roundFloatNoise } from '#content/documents/placement.ts';
import type { Bounds } from '#core/bounds.ts';
import { isVector3Tuple, isWithin } from '#core/checks.ts';
import type { Vector3Tuple } from '#core/vector.ts';

/** An oriented box: all that the rules read of a map object. */
export type Box = Pick<Shared<MapObject>, 'position' | 'size' | 'yaw'>;
type IdentifiedBox = Box & { readonly id: string };

const MAX_STEP_METRES = 100;
const FINE_STEP_METRES = 0.01;
/** The wheel's step while snapping is off. */
const FREE_STEP_METRES = 0.1;
/** Rotating a box that touches the bounds must not push it out by a rounding error. */
const BOUNDS_TOLERANCE_METRES = 1e-9;

/** The height offset after a wheel movement. A negative movement is upward, and raises. */
export function adjustPreviewHeight(height: number, wheel: number, { step = 0, fine = false } = {}): number {
  if (!Number.isFinite(height) || !Number.isFinite(wheel) || !isWithin(step, 0, MAX_STEP_METRES)) {
    throw new Error('Invalid preview height adjustment');
  }
  if (wheel === 0) return height;
  const increment = fine ? FINE_STEP_METRES : step || FREE_STEP_METRES;
  const base = step > 0 && !fine ? Math.round(height / step) * step : height;
  return roundFloatNoise(base - Math.sign(wheel) * increment);
}

export function placementWithHeight(position: readonly number[], offset = 0): Vector3Tuple {
  if (!isVector3Tuple(position) || !Number.isFinite(offset)) throw new Error('Invalid placement height');
  return [position[0], position[1] + offset, position[2]];
}

/** Moved copies of a selection: the primary object lands on the raised target, the others keep their layout. */
export function selectionPreview<Moved extends IdentifiedBox>(
  objects: readonly Moved[],
  ids: readonly string[],
  primaryId: string,
  target: readonly number[],
  turn = 0,
  height = 0,
): Moved[] {
  const primary = objects.find(({ id }) => id === primaryId);
  if (!primary || !isVector3Tuple(target) || !Number.isFinite(turn) || !Number.isFinite(height)) return [];
  const moved = new Set(ids);
  const cos = Math.cos(turn);
  const sin = Math.sin(turn);
  return objects
    .filter(({ id }) => moved.has(id))
    .map((object) => {
      const dx = object.position[0] - primary.position[0];
      const dy = object.position[1] - primary.position[1];
      const dz = object.position[2] - primary.position[2];
      const position = [
        target[0] + dx * cos + dz * sin,
        target[1] + height + dy,
        target[2] - dx * sin + dz * cos,
      ].map(roundFloatNoise);
      return { ...object, position, yaw: object.yaw + turn };
    });
}

/** Commits moved copies as one undo step. */
export function previewCommand(copies: readonly IdentifiedBox[]): EditorCommand {
  if (copies.length === 0) throw new Error('No valid transform preview');
  return {
    action: 'batch',
    commands: copies.map(({ id, position, yaw }) => ({
      action: 'manipulate',
      id,
      transform: { position: [...position], yaw },
    })),
  };
}

/** Why the boxes can't stand where they are; empty if they can. Height is not tested. */
export function transformProblem(boxes: readonly Box[], bounds: Bounds): string {
  if (boxes.length === 0) return 'No selected objects';
  for (const { position, size, yaw } of boxes) {
    if (!isVector3Tuple(position) || !Number.isFinite(yaw)) return 'Invalid transform';
    const [x, , z] = position;
    const cos = Math.abs(Math.cos(yaw));
    const sin = Math.abs(Math.sin(yaw));
    const halfX = (size[0] * cos + size[2] * sin) / 2 - BOUNDS_TOLERANCE_METRES;
    const halfZ = (size[0] * sin + size[2] * cos) / 2 - BOUNDS_TOLERANCE_METRES;
    const isInside =
      x - halfX >= bounds.minX &&
      x + halfX <= bounds.maxX &&
      z - halfZ >= bounds.minZ &&
      z + halfZ <= bounds.maxZ;
    if (!isInside) return 'Preview extends outside map bounds';
  }
  return '';
}
