import type { DoorProperties } from '#content/definitions/objects/doors.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import { cloneData } from '#core/plainData.ts';
import type { V, Vector3Tuple } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { Solid } from '../map/mapRecord.ts';

export type DoorDefinition = MapObject & { type: 'door' };

/** An axis-aligned bounding box on the ground: minX, minZ, maxX, maxZ. */
export type GroundBounds = readonly [number, number, number, number];

/** One live door of a world. */
export interface DoorRecord {
  readonly id: string;
  /** The network id, which replication adds. */
  readonly netId?: number;
  readonly def: DoorDefinition;
  readonly properties: DoorProperties;
  /** The leaf's current position and yaw. */
  readonly pos: V;
  yaw: number;
  /** 0 closed, 1 open by the full swing angle. */
  fraction: number;
  /** 0 closing or closed, 1 opening or open. */
  target: 0 | 1;
  locked: boolean;
  /** Its last movement was obstructed. */
  blocked: boolean;
  /** Radians of a full swing, signed. */
  swingAngle: number;
  /** A replica of a server's door, never simulated locally. */
  readonly remote: boolean;
  /** The footprint of the closed leaf. */
  closed: OrientedRect;
  minY: number;
  maxY: number;
  /** Its scene node. */
  readonly group: Object3D;
  readonly solid: Solid;
  /** The solid's current bounds in the map's index, and the bounds of the whole swing. */
  bounds: GroundBounds;
  reach: GroundBounds;
}

/** A copy of a door's state for modes and listeners. */
export interface DoorSnapshot {
  readonly id: string;
  readonly label: string;
  /** Of the closed leaf. */
  readonly position: Vector3Tuple;
  readonly size: Vector3Tuple;
  readonly yaw: number;
  readonly locked: boolean;
  /** Whether it is open or opening. */
  readonly open: boolean;
  readonly fraction: number;
  readonly blocked: boolean;
  readonly properties: DoorProperties;
}

/** Above this fraction a door counts as open: the doorway is free and the leaf is an obstacle at its current pose. */
const OPEN_FRACTION = 0.99;
export const isOpen = ({ fraction }: DoorRecord): boolean => fraction > OPEN_FRACTION;

export const panelRect = ({ x, z, yaw }: { x: number; z: number; yaw: number }, def: DoorDefinition) =>
  OrientedRect.ofBox(x, z, def.size[0], def.size[2], yaw);

export function doorSnapshot({
  id,
  def,
  locked,
  target,
  fraction,
  blocked,
  properties,
}: DoorRecord): DoorSnapshot {
  return {
    id,
    label: def.label || 'Door',
    position: [...def.position],
    size: [...def.size],
    yaw: def.yaw,
    locked,
    open: target === 1,
    fraction,
    blocked,
    properties: cloneData(properties),
  };
}

/** The definition that is replicated to clients. */
export function publicDoor({ def, locked, properties }: DoorRecord): DoorDefinition {
  const { id, label, position, size, yaw, color, geometry, asset, assetYaw = 0, model, modelScale = 1 } = def;
  const { duration, openAngle, swing, hinge, hingeDepth } = properties;
  return {
    id,
    type: 'door',
    label: label || 'Door',
    position: [...position],
    size: [...size],
    yaw,
    color,
    ...(geometry && { geometry: cloneData(geometry) }),
    ...(asset && { asset, assetYaw }),
    ...(model && { model, modelScale }),
    properties: {
      duration,
      openAngle,
      swing,
      locked,
      ...(hinge && { hinge }),
      ...(hingeDepth !== undefined && { hingeDepth }),
    },
  };
}
