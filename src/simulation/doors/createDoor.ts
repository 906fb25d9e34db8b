import { doorProperties } from '#content/definitions/objects/doors.ts';
import { creatorAsset } from '#content/documents/creatorProps.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { isPlacement, validateObject } from '#content/documents/objectCheck.ts';
import { cloneData, plainData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { Solid } from '../map/mapRecord.ts';
import { type DoorDefinition, type DoorRecord, type GroundBounds, panelRect } from './doorRecord.ts';
import type { DoorWorld } from './doorWorld.ts';

/** Validates a door definition against this world; throws on the first problem. */
export function validateDoor(
  definition: unknown,
  { objectModels }: DoorWorld,
  taken: { has(id: string): boolean },
): asserts definition is DoorDefinition {
  plainData(definition);
  const door: unknown = definition;
  validateObject(door);
  const { asset, model, type, id }: MapObject = door;
  if (asset !== undefined) creatorAsset(asset);
  if (model !== undefined && !objectModels.has(model)) throw new Error(`Missing door model: ${model}`);
  // Beyond this range floats are too imprecise to index grid cells.
  if (!isPlacement(door.position)) {
    throw new Error('Invalid object transform', { cause: 'position must be [x, y, z]' });
  }
  if (type !== 'door' || taken.has(id)) throw new Error('Invalid or duplicate door id');
}

/** The same door with a plain leaf, for a game that lacks its model. */
export function withoutModel(door: MapObject): MapObject {
  const { asset, assetYaw, model, modelScale, ...plain } = door;
  return plain;
}

/** Creates the record of a closed door, not yet added to the world. */
export function createDoor(definition: DoorDefinition, world: DoorWorld, remote: boolean): DoorRecord {
  const def = cloneData(definition);
  const properties = doorProperties(def.properties);
  const placement = doorPlacement(def, properties.hingeDepth);
  const { presentation, map, objectModels } = world;
  const solid: Solid = { rect: placement.closed, minY: placement.minY, maxY: placement.maxY, effect: 'wood' };
  const door: DoorRecord = {
    id: def.id,
    def,
    properties,
    ...placement,
    pos: new V(...def.position),
    yaw: def.yaw,
    fraction: 0,
    target: 0,
    locked: properties.locked,
    blocked: false,
    swingAngle: properties.openAngle,
    remote,
    group: presentation.door?.(def, map, objectModels) ?? presentation.node(),
    solid,
    bounds: [0, 0, 0, 0],
  };
  solid.dynamicDoor = door;
  return door;
}

/** The closed leaf's footprint and height range, and the bounds of its swing. */
export function doorPlacement(
  def: DoorDefinition,
  hingeDepth = 0,
): Pick<DoorRecord, 'closed' | 'minY' | 'maxY' | 'reach'> {
  const { position, size, yaw } = def;
  const [x, y, z] = position;
  const [width, height, depth] = size;
  return {
    closed: panelRect({ x, z, yaw }, def),
    minY: y - height / 2,
    maxY: y + height / 2,
    reach: squareAround(x, z, width * 1.5 + depth + Math.abs(hingeDepth) * 2),
  };
}

export const squareAround = (x: number, z: number, half: number): GroundBounds => [
  x - half,
  z - half,
  x + half,
  z + half,
];
