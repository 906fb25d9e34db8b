import { Hand } from 'lucide';
import { input } from '#client/input/deviceInput.ts';
import { TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import { halfExtent } from '#content/documents/placement.ts';
import { assert } from '#core/checks.ts';
import { sameData } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import {
  placementWithHeight,
  previewCommand,
  selectionPreview,
  transformProblem,
} from '#game/sandbox/workflow/transformPreview.ts';
import { MathUtils } from '#scene/three.ts';
import { gunPose } from '#simulation/combat/weapons/gunPose.ts';
import { edit } from '../editing/change.ts';
import { applyTyped } from '../editing/properties.ts';
import { members, objectById, select, selectedObject } from '../editing/selection.ts';
import { hangingZoneNote } from '../editing/zoneFloor.ts';
import type { MapWorkshop, PlacedObject } from '../mapWorkshop.ts';
import { NO_SURFACE, picked, surfaceHit } from '../picking/aim.ts';
import { showBeam, showBoxes } from '../viewport/showHelper.ts';
import type { ViewportHelpers } from '../viewport/viewportHelpers.ts';
import { turnKeys } from './hints.ts';
import type { MapTool, PendingPlacement, Press } from './mapTool.ts';
import { placement } from './snapping.ts';

const FREE_CURSOR =
  'A free cursor can\'t move the selection: choose "Enter world" and aim, or right click to deselect it.';

/** A surface is a floor or ground if its normal rises by more than this. */
const MIN_FLOOR_NORMAL = 0.5;
/** Metres by which objects that stand on each other or side by side may overlap. */
const MAX_OVERLAP = 0.05;

/** How high an object stands on selected ones, as a roof on its house, which would sink into what the roof is put on. */
function heightOnSelection(workshop: MapWorkshop, object: PlacedObject): number {
  const bottomOf = ({ position, size }: PlacedObject): number => position[1] - size[1] / 2;
  const isOver = (other: PlacedObject): boolean =>
    bottomOf(other) + other.size[1] < bottomOf(object) + MAX_OVERLAP &&
    ([0, 2] as const).every((axis) => {
      const along: Vector3Tuple = axis === 0 ? [1, 0, 0] : [0, 0, 1];
      const reach = halfExtent(object.size, object.yaw, along) + halfExtent(other.size, other.yaw, along);
      return Math.abs(object.position[axis] - other.position[axis]) < reach - MAX_OVERLAP;
    });
  const below = members(workshop)
    .flatMap((id) => objectById(workshop, id) ?? [])
    .filter(isOver);
  return bottomOf(object) - Math.min(bottomOf(object), ...below.map(bottomOf));
}

/** Selects objects, then moves and turns the selection to where the user aims. */
export class GravityTool implements MapTool {
  readonly label = 'Gravity';
  readonly icon = Hand;
  readonly digit = 2;
  get help(): string {
    return `Select an object; aim the ghost, wheel raises / lowers, Alt + wheel adjusts 1 cm, ${turnKeys()} rotates; click commits. Right click / Escape cancels. Tab: advanced presets.`;
  }
  readonly menuTitle = 'Gravity / properties';
  readonly menuPanels = ['properties'] as const;
  readonly edits = 'selection';
  readonly selects = true;
  readonly placement: Move;
  readonly #workshop: MapWorkshop;

  constructor(workshop: MapWorkshop) {
    this.#workshop = workshop;
    this.placement = new Move(workshop);
  }

  async click({ shiftKey }: Press): Promise<void> {
    const workshop = this.#workshop;
    const aimed = picked(workshop);
    // The first of a double click aims at the selection itself.
    const isSelected = aimed !== undefined && members(workshop).includes(aimed);
    // A free cursor can't move anything, so it selects something else.
    if (workshop.selected === undefined || shiftKey || !(input.looking || isSelected)) {
      select(workshop, aimed, shiftKey);
      return;
    }
    const { transformPreview, problem } = this.placement;
    if (problem && !isSelected) {
      workshop.note(problem);
      return;
    }
    // A click on the selection itself, such as the first of a double click, is no undo step.
    if (transformPreview.every((copy) => sameData(copy, objectById(workshop, copy.id)))) return;
    await edit(workshop, previewCommand(transformPreview));
    this.placement.reset();
    workshop.note(hangingZoneNote(workshop) ?? 'Transform applied.');
  }

  preview(helpers: ViewportHelpers, freely: boolean): void {
    const workshop = this.#workshop;
    const move = this.placement;
    move.transformPreview = [];
    move.problem = NO_SURFACE;
    const object = selectedObject(workshop);
    const player = workshop.world?.player;
    if (!input.looking || !object || !player) return;
    const { muzzle } = gunPose(player, 'first');
    showBeam(helpers.gravityBeam, muzzle, object.position, TOOL_PALETTE.manipulate);
    const hit = surfaceHit(workshop);
    if (!hit) return;

    const { previewTurn, previewHeight } = move;
    const { objects, bounds } = workshop.document.data;
    const ids = members(workshop);
    const target = ids.includes(picked(workshop, hit) ?? '')
      ? object.position
      : placementWithHeight(
          placement(workshop, hit, { ...object, yaw: object.yaw + previewTurn }, freely),
          hit.normal.y > MIN_FLOOR_NORMAL ? heightOnSelection(workshop, object) : 0,
        );
    const copies = selectionPreview(objects, ids, object.id, target, previewTurn, previewHeight);
    move.problem = transformProblem(copies, bounds);
    if (!move.problem) move.transformPreview = copies;
    const color = TOOL_PALETTE[move.problem ? 'invalid' : 'manipulate'];
    showBeam(helpers.destinationBeam, muzzle, placementWithHeight(target, previewHeight), color);
    showBoxes(helpers.transformPreview, copies, color);
  }
}

class Move implements PendingPlacement {
  readonly verb = 'commits';
  readonly cancelled = 'Transform cancelled.';
  previewHeight = 0;
  /** Radians. */
  previewTurn = 0;
  /** The moved copies that a click commits; empty without a valid move. */
  transformPreview: readonly PlacedObject[] = [];
  /** Why there is none, as of the last frame. */
  problem = '';
  readonly #workshop: MapWorkshop;

  constructor(workshop: MapWorkshop) {
    this.#workshop = workshop;
  }

  get isActive(): boolean {
    return this.#workshop.selected !== undefined;
  }

  get refusal(): string {
    return input.looking ? this.problem : FREE_CURSOR;
  }

  get snapsLike(): string | undefined {
    const object = selectedObject(this.#workshop);
    return object?.asset ?? object?.type;
  }

  raiseTo(height: number): void {
    const change = height - this.previewHeight;
    this.previewHeight = height;
    // A click may come before the next frame.
    this.transformPreview = this.transformPreview.map((copy) => ({
      ...copy,
      position: placementWithHeight(copy.position, change),
    }));
  }

  turn(degrees: number): void {
    // A free cursor has no preview that a click could commit.
    if (!input.looking) {
      void this.#workshop.runInTurn(degrees < 0 ? 'rotate-left' : 'rotate-right');
      return;
    }
    this.previewTurn += MathUtils.degToRad(degrees);
    this.#workshop.note('Rotation preview · click to commit; right click / Escape cancels.');
  }

  reset(): void {
    this.previewHeight = 0;
    this.previewTurn = 0;
    this.transformPreview = [];
  }

  cancel(): void {
    const deselect = (): void => select(this.#workshop, undefined);
    const applied = applyTyped(this.#workshop);
    if (applied) void this.#workshop.report(() => applied.then(deselect));
    else deselect();
  }
}

/** Moves the selected object to a position, and the rest of the selection with it. */
export async function moveSelectionTo(workshop: MapWorkshop, position: Vector3Tuple): Promise<void> {
  const object = selectedObject(workshop);
  if (!object) return;
  const { tool, document } = workshop;
  assert(tool.mode === 'manipulate' && tool.allows(tool.mode), 'Creator tool action is not permitted');
  const ids = members(workshop);
  if (ids.length === 1) await tool.submit<'manipulate'>({ id: object.id, transform: { position } });
  else
    await edit(workshop, previewCommand(selectionPreview(document.data.objects, ids, object.id, position)));
}
