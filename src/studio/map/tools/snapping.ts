import {
  halfExtent,
  placementSnap,
  roundFloatNoise,
  SURFACE_GAP,
  surfacePlacement,
} from '#content/documents/placement.ts';
import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import { assetFile } from '#content/packages/assetTable.ts';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import { shapeOf } from '#game/sandbox/tools/pieceSupports.ts';
import type { Box } from '#game/sandbox/workflow/transformPreview.ts';
import { Vector3 } from '#scene/three.ts';
import { terrainHeight } from '#simulation/map/document/documentTerrain.ts';
import { objectById } from '../editing/selection.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import type { SurfaceHit } from '../picking/aim.ts';
import { inDoorway, isDoorSized, type PlacedBox } from './doorways.ts';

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

/** What is being placed: the id of an asset or of a door template, or a type of object. */
const placedId = ({ currentTool, tools }: MapWorkshop): string =>
  currentTool.placement?.snapsLike ?? tools.spawn.placement.asset;

/** The recommended step for what is being placed. */
function snapAdvice(workshop: MapWorkshop): { recommended: number; label: string } {
  const id = placedId(workshop);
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
/** Metres. Ramps, roofs and platforms are higher. */
const MAX_FLOOR_HEIGHT = 0.5;
/** Metres. Walls and posts are thinner, and at least three times as high. */
const MAX_WALL_THICKNESS = 0.3;
/** Metres. The building kit's walls have their doorway in the middle. */
const KIT_WALL_WIDTH = 3;
/** Steps in which the ground under a floor is sampled, along each of its sides. */
const MAX_GROUND_STEPS = 64;
/** A surface is a side if its normal rises or falls less than this. */
const MAX_SIDE_SLOPE = 0.5;

const isFloor = ({ size: [width, height, depth] }: Pick<Box, 'size'>): boolean =>
  height < MAX_FLOOR_HEIGHT && 2 * height < Math.min(width, depth);

/** The floor whose side is behind the foot of a kit wall at a point. */
const floorAt = ({ document }: MapWorkshop, point: Vector3): Box | undefined =>
  document.data.objects.find((object) => {
    if ((object.type !== 'prop' && object.type !== 'block') || !isFloor(object)) return false;
    const offset = point.clone().sub(new Vector3(...object.position));
    const { x, y, z } = offset.applyAxisAngle(UP, -object.yaw);
    const [width, height, depth] = object.size;
    return (
      Math.abs(x) < (width + MAX_WALL_THICKNESS) / 2 &&
      Math.abs(y) < height / 2 + 2 * SURFACE_GAP &&
      Math.abs(z) < (depth + MAX_WALL_THICKNESS) / 2
    );
  });

/** The floor whose side is aimed at. For a new floor, the top of a ramp is one, too: cars would stop at an edge there. */
function floorBehind(
  workshop: MapWorkshop,
  { id, normal, point }: SurfaceHit,
  placed: Pick<Box, 'size'>,
): Box | undefined {
  if (id === undefined || Math.abs(normal.y) > MAX_SIDE_SLOPE) return undefined;
  const object = objectById(workshop, id);
  if (!object || (object.type !== 'prop' && object.type !== 'block')) return undefined;
  if (isFloor(object)) return object;
  const isFoot = point.y < object.position[1] - object.size[1] / 2;
  if (isFoot && (isPost(workshop, placed) || adjoinsFloors(workshop, placed)))
    return floorAt(workshop, point);
  const isRamp = assetFile(object.asset ?? '')?.creator?.slope !== undefined;
  // Ramps rise from their front, +Z.
  const isHighSide = normal.clone().applyAxisAngle(UP, -object.yaw).z < -MAX_SIDE_SLOPE;
  if (!isRamp || !isHighSide || !isFloor(placed)) return undefined;
  const { position, size, yaw } = object;
  const thickness = placed.size[1];
  const y = position[1] + (size[1] - thickness) / 2;
  return { position: [position[0], y, position[2]], size: [size[0], thickness, size[2]], yaw };
}

/** Whether what is being placed is a post of the building kit. */
const isPost = (workshop: MapWorkshop, { size: [width, , depth] }: Pick<Box, 'size'>): boolean =>
  assetFile(placedId(workshop))?.creator?.piece === true && Math.max(width, depth) < MAX_WALL_THICKNESS;

/** Whether what is being placed is a floor, ramp or roof, which other floors adjoin. */
function adjoinsFloors(workshop: MapWorkshop, box: Pick<Box, 'size'>): boolean {
  const id = placedId(workshop);
  const asset = assetFile(id);
  if (asset?.creator?.piece) return shapeOf(box.size) === 'flat';
  return (asset !== undefined || id === 'block') && isFloor(box);
}

/**
 * The centre of a box at the side of a floor, against which it would sink into the ground. Floors, ramps and roofs lie
 * beside the floor, walls and posts stand on its edge, and everything else stands on it. The steps along the side begin
 * at an end of it.
 */
function atFloorSide(
  floor: Box,
  hit: SurfaceHit,
  { size, yaw }: PlacedBox,
  isBeside: boolean,
  step: number,
): Vector3Tuple {
  const centre = new Vector3(...floor.position);
  const normal = hit.normal.clone().applyAxisAngle(UP, -floor.yaw);
  const aimed = hit.point.clone().sub(centre).applyAxisAngle(UP, -floor.yaw);
  const [out, along] = Math.abs(normal.x) > Math.abs(normal.z) ? ([0, 2] as const) : ([2, 0] as const);
  const half = (axis: 0 | 2): number => halfExtent(size, yaw - floor.yaw, axis === 0 ? [1, 0, 0] : [0, 0, 1]);
  /** From the edge of the floor to the centre of a box that stands at it. */
  const inset = (axis: 0 | 2): number =>
    2 * half(axis) < Math.min(MAX_WALL_THICKNESS, size[1] / 3) ? 0 : half(axis);

  const away = floor.size[out] / 2 + (isBeside ? half(out) : -Math.min(inset(out), floor.size[out] / 2));
  // One end of the box is flush with an end of the side here.
  const flush = Math.abs(floor.size[along] / 2 - inset(along));
  // A door is where the doorway of a wall is that is flush with the end.
  const start = isDoorSized(size) ? Math.abs(floor.size[along] - KIT_WALL_WIDTH) / 2 : flush;
  const aside = Math.abs(aimed.getComponent(along));
  const snapped = step === 0 ? aside : Math.min(flush, start - Math.round((start - aside) / step) * step);
  const rise = isBeside ? -floor.size[1] / 2 : floor.size[1] / 2 + SURFACE_GAP;
  return new Vector3(0, rise + size[1] / 2, 0)
    .setComponent(out, away * Math.sign(normal.getComponent(out)))
    .setComponent(along, snapped * Math.sign(aimed.getComponent(along)))
    .applyAxisAngle(UP, floor.yaw)
    .add(centre)
    .toArray();
}

/** Whether the hit is on a hillside: neither on an object nor on level ground, water or a cliff. */
const isHillside = ({ id, normal }: SurfaceHit): boolean =>
  id === undefined && normal.y > MAX_SIDE_SLOPE && normal.y < 1;

/** The highest ground under a box at a point, in metres of world height. */
function highestGround(terrain: TerrainGrid, x: number, z: number, { size, yaw }: PlacedBox): number {
  const [columns, rows] = [size[0], size[2]].map((length) =>
    Math.min(MAX_GROUND_STEPS, Math.ceil((2 * length) / terrain.cell)),
  ) as [number, number];
  let highest = -Infinity;
  for (let column = 0; column <= columns; column++) {
    for (let row = 0; row <= rows; row++) {
      const offset = new Vector3((column / columns - 0.5) * size[0], 0, (row / rows - 0.5) * size[2]);
      offset.applyAxisAngle(UP, yaw);
      highest = Math.max(highest, terrainHeight(terrain, x + offset.x, z + offset.z));
    }
  }
  return highest;
}

/**
 * The centre of a box at the aimed point of a hillside. Things stand in the ground with their middle on it, since their
 * uphill edge would hold them in the air. Only floors, ramps and roofs lie clear of it.
 */
function onHillside(
  workshop: MapWorkshop,
  { point, normal }: SurfaceHit,
  box: PlacedBox,
  step: number,
): Vector3Tuple {
  const { size, yaw } = box;
  const terrain = workshop.document.data.terrain as TerrainGrid;
  const [x, , z] = surfacePlacement(point.toArray(), UP.toArray(), size, yaw, step);
  const ground = terrainHeight(terrain, x, z);
  if (!adjoinsFloors(workshop, box)) return [x, ground + size[1] / 2, z];
  const clear = ground + (halfExtent(size, yaw, normal.toArray()) + SURFACE_GAP) / normal.y;
  // A large floor reaches past the top of a small hill.
  return [x, Math.min(clear, highestGround(terrain, x, z, box) + size[1] / 2 + SURFACE_GAP), z];
}

/** The centre of a box that rests on the surface, snapped along it or into a doorway unless `bypass` is set. */
export const placement = (
  workshop: MapWorkshop,
  hit: SurfaceHit,
  box: PlacedBox,
  bypass: boolean,
): Vector3Tuple => {
  const step = snapStep(workshop, bypass);
  const floor = floorBehind(workshop, hit, box);
  const centre =
    (step > 0 && inDoorway(workshop, hit, box)) ||
    (floor
      ? atFloorSide(floor, hit, box, adjoinsFloors(workshop, box), step)
      : isHillside(hit)
        ? onHillside(workshop, hit, box, step)
        : surfacePlacement(hit.point.toArray(), hit.normal.toArray(), box.size, box.yaw, step));
  return perAxis((axis) => roundFloatNoise(centre[axis]));
};
