import {
  placementSnap,
  roundFloatNoise,
  SURFACE_GAP,
  surfacePlacement,
} from '#content/documents/placement.ts';
import { assetFile } from '#content/packages/assetTable.ts';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import { shapeOf } from '#game/sandbox/tools/pieceSupports.ts';
import type { Box } from '#game/sandbox/workflow/transformPreview.ts';
import { Vector3 } from '#scene/three.ts';
import { objectById } from '../editing/selection.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import type { SurfaceHit } from '../picking/aim.ts';

export const TEMPLATE_PREFIX = 'template/';

export const SNAP_CHOICES = [
  { value: 'auto', label: 'Auto — asset recommendation' },
  { value: '0', label: 'Off — free placement' },
  { value: '0.01', label: '1 cm' },
  { value: '0.05', label: '5 cm' },
  { value: '0.1', label: '10 cm' },
  { value: '0.25', label: '25 cm' },
  { value: '0.5', label: '50 cm' },
  { value: '1', label: '1 m' },
];

const DEFAULT_STEP_METRES = 0.1;
const BLOCK_STEP_METRES = 0.5;

/** The object definition behind a door template's asset id. */
export const templateOf = ({ world }: MapWorkshop, asset: string) =>
  world?.objectDefinitions.definitions.get(asset.slice(TEMPLATE_PREFIX.length));

/** The recommended step for what is being placed. */
function snapAdvice(workshop: MapWorkshop): { recommended: number; label: string } {
  const id = workshop.currentTool.placement?.snapsLike ?? workshop.tools.spawn.placement.asset;
  const definition = id.startsWith(TEMPLATE_PREFIX) ? templateOf(workshop, id)?.definition : undefined;
  const creator = assetFile(definition?.asset ?? id)?.creator;
  return {
    recommended: creator?.snap ?? (id === 'block' ? BLOCK_STEP_METRES : DEFAULT_STEP_METRES),
    label: definition?.label ?? creator?.label ?? id,
  };
}

/** In metres; 0 for free placement. */
export const snapStep = (workshop: MapWorkshop, bypass = false): number =>
  placementSnap(workshop.snap, { recommended: snapAdvice(workshop).recommended, bypass });

export function snapDescription(workshop: MapWorkshop): string {
  const { recommended, label } = snapAdvice(workshop);
  const isAuto = workshop.snap === 'auto';
  const step = isAuto ? recommended : Number(workshop.snap);
  const steps = step === 0 ? 'Free placement' : `${Number((step * 100).toFixed(4))} cm placement steps`;
  return `${isAuto ? `${label}: ` : ''}${steps} · Alt temporarily bypasses snapping`;
}

const UP = new Vector3(0, 1, 0);
/** Metres. Ramps and roofs are higher. */
const MAX_FLOOR_THICKNESS = 0.3;
/** A surface is a side if its normal rises or falls less than this. */
const MAX_SIDE_SLOPE = 0.5;

/**
 * The surface to rest on. What is aimed at the side of a floor stands on its edge, and another floor lies beside it:
 * against the side, it would sink into the ground.
 */
function restingSurface(
  workshop: MapWorkshop,
  hit: SurfaceHit,
  size: Vector3Tuple,
): Pick<SurfaceHit, 'point' | 'normal'> {
  const floor = hit.id === undefined ? undefined : objectById(workshop, hit.id);
  const isFloor =
    (floor?.type === 'prop' || floor?.type === 'block') &&
    floor.size[1] < MAX_FLOOR_THICKNESS &&
    shapeOf(floor.size) === 'flat';
  if (!isFloor || Math.abs(hit.normal.y) > MAX_SIDE_SLOPE) return hit;
  const point = hit.point.clone();
  if (shapeOf(size) !== 'flat')
    return { point: point.setY(floor.position[1] + floor.size[1] / 2), normal: UP };
  point.addScaledVector(hit.normal, Math.min(size[0], size[2]) / 2);
  return { point: point.setY(floor.position[1] - floor.size[1] / 2 - SURFACE_GAP), normal: UP };
}

/** The centre of a box that rests on the surface, snapped along it unless `bypass` is set. */
export const placement = (
  workshop: MapWorkshop,
  hit: SurfaceHit,
  { size, yaw }: Pick<Box, 'size' | 'yaw'>,
  bypass: boolean,
): Vector3Tuple => {
  const { point, normal } = restingSurface(workshop, hit, size);
  const step = snapStep(workshop, bypass);
  const centre = surfacePlacement(point.toArray(), normal.toArray(), size, yaw, step);
  return perAxis((axis) => roundFloatNoise(centre[axis]));
};
