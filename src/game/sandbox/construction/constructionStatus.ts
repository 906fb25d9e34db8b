import type { Vector3Tuple } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';
import { type ActionAvailability, availability } from './availability.ts';
import { PARTICIPANT_JOINT_LIMIT } from './connections.ts';
import type { ConstructionAction, ConstructionSettings } from './constructionSettings.ts';
import type { ConstructionOwner, ConstructionState } from './constructionState.ts';
import { moveProblem } from './moveProblem.ts';
import { isAllowed } from './permission.ts';
import { pointAhead } from './picking.ts';
import { heldSize, isLive, poseOf } from './target.ts';

/** A box at the destination of something that is being moved. */
interface MovePreview {
  readonly position: Vector3Tuple;
  readonly rotation: readonly [x: number, y: number, z: number, w: number];
  /** Where the thing is now. */
  readonly origin: Vector3Tuple;
  readonly size: Vector3Tuple;
  /** Metres between the surface and the box. */
  readonly lift?: number;
  /** The id of the moved object. */
  readonly object?: number | undefined;
  /** Why the destination is refused. */
  readonly problem?: string;
}

/** Plain data for the player's menu, HUD and preview. */
export interface ConstructionStatus extends ConstructionSettings {
  readonly action: ConstructionAction;
  readonly joints: { readonly count: number; readonly limit: number };
  /** The first endpoint of a two-click action. */
  readonly first: { readonly label: string; readonly position: Vector3Tuple } | undefined;
  /** The staged move. */
  readonly preview: MovePreview | undefined;
  readonly availability: readonly ActionAvailability[];
  /** The gravity tool's hold. */
  readonly heldPreview: MovePreview | undefined;
}

const components = ({ x, y, z, w }: Quaternion): MovePreview['rotation'] => [x, y, z, w];

/** Also drops a selection or staged move that is no longer valid. */
export function constructionStatus(state: ConstructionState): ConstructionStatus {
  const { tool, world, action, axis, length, input } = state;
  if (state.first && !isLive(world, state.first)) state.first = undefined;
  if (state.move && !isAllowed(tool, state.move.target, 'grab')) state.move = undefined;
  const { first, move } = state;
  return {
    action,
    axis,
    length,
    input,
    joints: { count: state.jointCount(), limit: PARTICIPANT_JOINT_LIMIT },
    first: first && { label: first.label, position: poseOf(first).position.toArray() },
    preview: move && {
      position: move.position.toArray(),
      rotation: components(move.rotation),
      origin: move.before.position.toArray(),
      size: [...move.size],
      lift: move.lift,
      object: move.target.object?.id,
      problem: moveProblem(state),
    },
    availability: availability(state),
    heldPreview: heldPreview(tool),
  };
}

function heldPreview({ held, character, distance }: ConstructionOwner): MovePreview | undefined {
  if (!character || !held?.body.isValid()) return undefined;
  return {
    origin: poseOf(held).position.toArray(),
    position: pointAhead(character, distance).toArray(),
    rotation: components(held.rotation),
    size: heldSize(held.target),
  };
}
