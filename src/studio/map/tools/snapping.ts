import { placementSnap, roundFloatNoise, surfacePlacement } from '#content/documents/placement.ts';
import { assetFile } from '#content/packages/assetTable.ts';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import type { Box } from '#game/sandbox/workflow/transformPreview.ts';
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

/** The centre of a box that rests on the surface, snapped along it unless `bypass` is set. */
export const placement = (
  workshop: MapWorkshop,
  { point, normal }: SurfaceHit,
  { size, yaw }: Pick<Box, 'size' | 'yaw'>,
  bypass: boolean,
): Vector3Tuple => {
  const step = snapStep(workshop, bypass);
  const centre = surfacePlacement(point.toArray(), normal.toArray(), size, yaw, step);
  return perAxis((axis) => roundFloatNoise(centre[axis]));
};
