import { objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { isWithin } from '#core/checks.ts';
import { cloneData, isRecord, type PlainRecord } from '#core/plainData.ts';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import type { MapObject } from './mapDocument.ts';
import { validateObject } from './objectCheck.ts';

interface DoorPlacement {
  readonly id: string;
  readonly position?: Vector3Tuple;
  readonly yaw?: number;
  /** Multiplies the template's size. */
  readonly scale?: number;
}

/** Creates a map door from a template. It is a copy, so later template changes don't affect it. */
export function doorFromDefinition(
  template: unknown,
  { id, position = [0, 0, 0], yaw = 0, scale = 1 }: DoorPlacement,
): MapObject {
  if (!isWithin(scale, Number.MIN_VALUE, 100)) throw new Error('Invalid door scale');
  const { label, size, color, components, model, asset, assetYaw = 0 } = objectDefinition(template);
  if (!components.door) throw new Error('This object is not a door template');
  const door: MapObject = {
    id,
    type: 'door',
    label,
    position: [...position],
    size: perAxis((axis) => size[axis] * scale),
    yaw,
    color,
    // A door with default settings is written as `true`.
    properties: isRecord(components.door) ? (cloneData(components.door) as PlainRecord) : {},
    ...(model !== undefined && { model, modelScale: scale }),
    ...(asset !== undefined && { asset, assetYaw }),
  };
  validateObject(door);
  return door;
}
