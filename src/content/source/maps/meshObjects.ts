/*
 * Turns groups of triangles, already placed in metres, into the mesh objects of a map document.
 * `meshObject` measures its group with `boundingBox`, stores the centre and size as the object's
 * placement, and scales the corners to fit a unit box around zero. `boundingBox` also accepts many
 * groups at once, which gives the extent of the whole map. Groups of a brush entity additionally
 * carry a record of that entity.
 */
import type { MapObject } from '#content/documents/mapDocument.ts';
import type { PlainRecord } from '#core/plainData.ts';
import { type MutableVector3Tuple, perAxis } from '#core/vector.ts';
import { type BspEntity, classOf } from './bspEntities.ts';
import type { FaceGroup } from './bspFaces.ts';
import { materialColor } from './bspMaterials.ts';
import type { BrushModel } from './bspModels.ts';
import { convert, rounded, roundedPoint } from './coordinates.ts';

export interface Box {
  readonly min: MutableVector3Tuple;
  readonly max: MutableVector3Tuple;
}

const AXES = [0, 1, 2] as const;
/**
 * A flat floor has no height, and dividing by a size of 0 would give NaN.
 */
const MIN_SIZE_METRES = 0.01;
const MAX_LABEL_LENGTH = 128;

export function boundingBox(groups: readonly FaceGroup[]): Box {
  // Starts inside out, so that the first value replaces both ends. Without any positions the box
  // stays infinite.
  const box: Box = { min: [Infinity, Infinity, Infinity], max: [-Infinity, -Infinity, -Infinity] };
  for (const { positions } of groups) {
    for (const axis of AXES) {
      for (let at: number = axis; at < positions.length; at += 3) {
        const value = positions[at] ?? 0;
        box.min[axis] = Math.min(box.min[axis], value);
        box.max[axis] = Math.max(box.max[axis], value);
      }
    }
  }
  return box;
}

/** Turns a group into a map object whose geometry is normalised to its bounding box. */
export function meshObject(group: FaceGroup, index: number): MapObject {
  const { model, material } = group;
  const { entity } = model;
  const { min, max } = boundingBox([group]);
  const centre = perAxis((axis) => (min[axis] + max[axis]) / 2);
  const size = perAxis((axis) => Math.max(MIN_SIZE_METRES, max[axis] - min[axis]));
  // `||` rather than `??`, so that an empty targetname also falls back to the class. The world has
  // no entity and uses the material.
  const label = entity ? `${entity.get('targetname') || classOf(entity)} ${model.index}` : material;
  // `yaw` is 0 because a brush entity's turn is already in the positions. A corner at x = 0 of a
  // floor 3.2512 wide becomes (0 − 1.6256) / 3.2512 = −0.5. The world has no classname here and is
  // therefore solid.
  return {
    id: `bsp-mesh-${index}`,
    type: 'mesh',
    label: label.slice(0, MAX_LABEL_LENGTH),
    position: roundedPoint(centre),
    size: roundedPoint(size),
    yaw: 0,
    color: materialColor(material),
    geometry: {
      positions: group.positions.map((value, at) =>
        rounded((value - (centre[at % 3] ?? 0)) / (size[at % 3] ?? 1)),
      ),
      uv: group.uv.map(rounded),
      groups: group.runs,
    },
    properties: {
      solid: entity?.get('classname') !== 'func_illusionary',
      walkable: true,
      sourceMaterial: material,
      ...(entity && { sourceEntity: sourceEntity(entity, model) }),
    },
  };
}

/** What the door conversion needs to know about a brush entity. */
function sourceEntity(entity: BspEntity, { index, origin, yaw }: BrushModel): PlainRecord {
  // A missing value gives NaN, as does text that is not a number; both are stored as 0.
  const spawnflags = Number(entity.get('spawnflags'));
  return {
    classname: classOf(entity),
    model: `*${index}`,
    targetname: entity.get('targetname') ?? '',
    origin: convert(origin),
    yaw,
    spawnflags: Number.isFinite(spawnflags) ? spawnflags : 0,
  };
}
