// Door conversion for imported maps, whose doors are rotating brush entities and model markers.
import { DOOR_DEFAULTS } from '#content/definitions/objects/doors.ts';
import { isVector3Tuple } from '#core/checks.ts';
import { cloneData, isRecord } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { doorFromObject } from './doorFromObject.ts';
import type { MapData, MapDocument, MapObject } from './mapDocument.ts';
import { MAX_MATERIALS, MAX_TRIANGLES, type MeshGeometry, trianglesOf } from './meshGeometry.ts';
import { validateObject } from './objectCheck.ts';
import { roundFloatNoise } from './placement.ts';

/** Spawn flags of an entity that rotates about a horizontal axis. */
const HORIZONTAL_AXIS_FLAGS = 64 | 128;
/** Metres. */
const MIN_DOOR_HEIGHT = 1.2;

interface SkippedDoor {
  readonly id: string;
  readonly reason: string;
}

/** Converts the document's rotating brushes to doors, in place. Unsuitable ones are left unchanged. */
export function convertSourceDoors(document: MapDocument): { count: number; skipped: SkippedDoor[] } {
  const { objects } = document.data;
  const skipped: SkippedDoor[] = [];
  let count = 0;
  objects.forEach((object, index) => {
    const entity = object.type === 'mesh' ? object.properties?.sourceEntity : undefined;
    if (!isRecord(entity) || entity.classname !== 'func_door_rotating') return;
    const { spawnflags } = entity;
    if (typeof spawnflags === 'number' && spawnflags & HORIZONTAL_AXIS_FLAGS) return;
    try {
      objects[index] = doorOfBrush(object, entity.origin);
      count++;
    } catch (failure) {
      skipped.push({ id: object.id, reason: reasonOf(failure) });
    }
  });
  if (count > 0) declare(document, 'meshDoors');
  return { count, skipped };
}

function doorOfBrush(brush: MapObject, origin: unknown): MapObject {
  if (brush.size[1] < MIN_DOOR_HEIGHT) {
    throw new Error('Small cabinet/cover: leave static until manually configured');
  }
  const door = doorFromObject(brush);
  if (!isVector3Tuple(origin)) return door;
  const { position, yaw, properties } = door;
  const dx = origin[0] - position[0];
  const dz = origin[2] - position[2];
  const across = dx * Math.cos(yaw) - dz * Math.sin(yaw);
  const hingeDepth = roundFloatNoise(dx * Math.sin(yaw) + dz * Math.cos(yaw));
  const hinged = { ...door, properties: { ...properties, hinge: across > 0 ? 'right' : 'left', hingeDepth } };
  // Rejects a hinge that is too far from its panel.
  validateObject(hinged);
  return hinged;
}

/** The only door model whose size is known, and its replacement leaf. */
const KNOWN_MODEL = 'models/props_c17/door01_left.mdl';
const LEAF: Vector3Tuple = [1.18, 2.68, 0.04];
const BROWN = 0x987350;
const MATERIAL = 'generic-source-door';

interface DoorMarker {
  /** Hinge position. */
  readonly position: Vector3Tuple;
  /** Radians. */
  readonly yaw: number;
  readonly model: string;
  readonly name?: unknown;
}

/**
 * Adds a wooden door at every marker of the known model, within the document's triangle budget. Returns the number
 * added; doors from an earlier run are kept.
 */
export function sourceDoorReplacements(document: MapDocument): number {
  const { data } = document;
  const { sourceDoors } = data.markers ?? {};
  const ids = new Set(data.objects.map(({ id }) => id));
  const missing = (Array.isArray(sourceDoors) ? sourceDoors : []).flatMap((marker: unknown, index) => {
    const id = `source-door-replacement-${index}`;
    return isKnownDoor(marker) && !ids.has(id) ? [{ id, marker }] : [];
  });
  const triangles = data.objects.reduce((sum, object) => sum + trianglesOf(object), 0);
  const replaced = missing.slice(0, Math.floor((MAX_TRIANGLES - triangles) / 12));
  if (replaced.length === 0) return 0;
  const groups = addMaterial(data) ? [{ start: 0, count: 36, material: MATERIAL }] : undefined;
  for (const { id, marker } of replaced) {
    const geometry = { ...boxGeometry(), ...(groups && { groups: cloneData(groups) }) };
    data.objects.push(replacement(id, marker, geometry));
  }
  declare(document, 'meshDoors');
  declare(document, 'texturedMeshes');
  return replaced.length;
}

const isKnownDoor = (marker: unknown): marker is DoorMarker =>
  isRecord(marker) &&
  typeof marker.model === 'string' &&
  marker.model.toLowerCase() === KNOWN_MODEL &&
  isVector3Tuple(marker.position) &&
  Number.isFinite(marker.yaw);

function replacement(id: string, marker: DoorMarker, geometry: MeshGeometry): MapObject {
  const { position, model, name } = marker;
  const yaw = marker.yaw + Math.PI / 2;
  const half = LEAF[0] / 2;
  return {
    id,
    type: 'door',
    label: `Replacement: ${name || 'Source door'}`,
    position: [position[0] + half * Math.cos(yaw), position[1], position[2] - half * Math.sin(yaw)],
    size: [...LEAF],
    yaw,
    color: BROWN,
    geometry,
    properties: { hinge: 'left', ...DOOR_DEFAULTS, sourceReplacement: { model, estimated: true } },
  };
}

/**
 * Adds the door material. Returns false if that would invalidate the document: the table is full, or there is none and
 * other meshes reference materials. The doors then use their plain colour.
 */
function addMaterial(data: MapData): boolean {
  const { materials, objects } = data;
  const isClosed = materials
    ? !Object.hasOwn(materials, MATERIAL) && Object.keys(materials).length >= MAX_MATERIALS
    : objects.some(({ geometry }) => geometry?.groups);
  if (isClosed) return false;
  const wood = Object.values(materials ?? {}).find(({ replacement }) => replacement === 'wood');
  data.materials = {
    ...materials,
    [MATERIAL]: {
      color: wood ? 0xffffff : BROWN,
      ...(wood?.texture !== undefined && { texture: wood.texture }),
      opacity: 1,
      roughness: 0.9,
    },
  };
  return true;
}

const CORNERS = [
  [-0.5, -0.5, -0.5],
  [0.5, -0.5, -0.5],
  [0.5, 0.5, -0.5],
  [-0.5, 0.5, -0.5],
  [-0.5, -0.5, 0.5],
  [0.5, -0.5, 0.5],
  [0.5, 0.5, 0.5],
  [-0.5, 0.5, 0.5],
] as const;
const SIDES = [
  [0, 3, 2, 1],
  [4, 5, 6, 7],
  [0, 4, 7, 3],
  [1, 2, 6, 5],
  [3, 7, 6, 2],
  [0, 1, 5, 4],
] as const;
const QUAD_UVS = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
] as const;
/** The corner indices of a quad's two triangles. */
const QUAD_TRIANGLES = [0, 1, 2, 0, 2, 3] as const;

/** A unit cube with the full texture on each face. */
const boxGeometry = (): MeshGeometry => ({
  positions: SIDES.flatMap((side) => QUAD_TRIANGLES.flatMap((corner) => CORNERS[side[corner]])),
  uv: SIDES.flatMap(() => QUAD_TRIANGLES.flatMap((corner) => QUAD_UVS[corner])),
});

function declare(document: MapDocument, api: string): void {
  const { compatibility } = document;
  document.compatibility = { ...compatibility, apis: { ...compatibility?.apis, [api]: 1 } };
}
