import { doorProperties } from '#content/definitions/doors.ts';
import { creatorAsset } from '#content/documents/creatorProps.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { isPlacement, validateObject } from '#content/documents/objectCheck.ts';
import { cloneData, plainData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { Solid } from '../map/mapRecord.ts';
import { type DoorDefinition, type DoorRecord, panelRect, type Square } from './doorRecord.ts';
import type { DoorWorld } from './doorWorld.ts';

/** Throws the first problem that keeps the definition from becoming a door of this world. */
export function checkDoor(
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
  // Beyond that numbers are too coarse to count the ground's cells.
  if (!isPlacement(door.position)) throw new Error('Invalid object transform');
  if (type !== 'door' || taken.has(id)) throw new Error('Invalid or duplicate door id');
}

/** A shut door that stands nowhere yet. */
export function createDoor(definition: DoorDefinition, world: DoorWorld, remote: boolean): DoorRecord {
  const def = cloneData(definition);
  const properties = doorProperties(def.properties);
  const place = doorPlace(def, properties.hingeDepth);
  const { presentation, map, objectModels } = world;
  const solid: Solid = { rect: place.closed, minY: place.minY, maxY: place.maxY, effect: 'wood' };
  const door: DoorRecord = {
    id: def.id,
    def,
    properties,
    ...place,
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

/** Where the shut leaf stands, and the ground that it can reach when it swings. */
export function doorPlace(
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

export const squareAround = (x: number, z: number, half: number): Square => [
  x - half,
  z - half,
  x + half,
  z + half,
];
