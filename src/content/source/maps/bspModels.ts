// Brush models: ranges of faces. Model 0 is the world; an entity places each of the others.
import { assert } from '#core/checks.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { type BspEntity, brushEntities, classOf, vector } from './bspEntities.ts';
import { type BspFile, MAX_FACES } from './bspFile.ts';
import { toRadians } from './coordinates.ts';

export interface BrushModel {
  readonly index: number;
  readonly firstFace: number;
  readonly faceCount: number;
  /** Absent for the world. */
  readonly entity?: BspEntity;
  /** In map units. */
  readonly origin: Vector3Tuple;
  /** Radians. */
  readonly yaw: number;
}

const INVISIBLE_CLASSES = /^(?:trigger_|func_vehicleclip|func_areaportal|func_occluder)/;

/** Returns the visible models, and the number of faces in the others. */
export function readModels(
  { file, models: lump, faces }: BspFile,
  entities: readonly BspEntity[],
): { models: BrushModel[]; skippedFaces: number } {
  const entityOf = brushEntities(entities);
  const models: BrushModel[] = [];
  let skippedFaces = 0;
  let usedFaces = 0;
  for (let index = 0; index < lump.count; index++) {
    const firstFace = file.i32(lump.at(index) + 40);
    const faceCount = file.i32(lump.at(index) + 44);
    assert(
      firstFace >= 0 && faceCount >= 0 && firstFace + faceCount <= faces.count,
      'Invalid BSP model faces',
    );
    const entity = index === 0 ? undefined : entityOf.get(index);
    if (index > 0 && (!entity || INVISIBLE_CLASSES.test(classOf(entity)))) {
      skippedFaces += faceCount;
      continue;
    }
    // Compiled models never share faces. Overlapping ranges could multiply the work by the number of entities.
    usedFaces += faceCount;
    assert(usedFaces <= MAX_FACES, 'Invalid BSP model faces');
    models.push({ index, firstFace, faceCount, entity, ...placementOf(entity) });
  }
  return { models, skippedFaces };
}

function placementOf(entity: BspEntity = new Map()): Pick<BrushModel, 'origin' | 'yaw'> {
  const origin = vector(entity, 'origin');
  const [pitch, yaw, roll] = vector(entity, 'angles');
  assert(pitch === 0 && roll === 0, 'Brush entities with pitch/roll require a newer importer');
  return { origin, yaw: toRadians(yaw) };
}
