import type { DoorProperties } from '#content/definitions/doors.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import { cloneData } from '#core/plainData.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { Solid } from '../map/mapRecord.ts';

export type DoorDefinition = MapObject & { type: 'door' };

/** Corners of a square on the ground: minX, minZ, maxX, maxZ. */
export type Square = readonly [number, number, number, number];

/** One live door of a world. */
export interface DoorRecord {
  readonly id: string;
  readonly def: DoorDefinition;
  readonly properties: DoorProperties;
  /** Where the leaf stands now, and its heading. */
  readonly pos: V;
  yaw: number;
  /** 0 shut, 1 open by the full swing angle. */
  fraction: number;
  /** 0 closing or shut, 1 opening or open. */
  target: 0 | 1;
  locked: boolean;
  /** Something stopped its last movement. */
  blocked: boolean;
  /** Radians of a full swing, signed. */
  swingAngle: number;
  /** Mirrors a server's door, and never moves by itself. */
  readonly remote: boolean;
  /** The footprint of the shut leaf. */
  closed: OrientedRect;
  minY: number;
  maxY: number;
  /** What is drawn of it. */
  readonly group: Object3D;
  readonly solid: Solid;
  /** Where the solid stands in the map's index, and where the door can ever reach. */
  bounds: Square;
  reach: Square;
}

/** What modes and listeners see of a door. */
export interface DoorSnapshot {
  readonly id: string;
  readonly label: string;
  /** The shut leaf. */
  readonly position: readonly [number, number, number];
  readonly size: readonly [number, number, number];
  readonly yaw: number;
  readonly locked: boolean;
  /** Whether it is open or opening. */
  readonly open: boolean;
  readonly fraction: number;
  readonly blocked: boolean;
  readonly properties: DoorProperties;
}

/** From here on a leaf counts as open: its doorway is free, and the leaf stands in the way where it is. */
const OPEN = 0.99;
export const isOpen = ({ fraction }: DoorRecord): boolean => fraction > OPEN;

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

/** What a client needs to make its copy of the door. */
export function publicDoor({ def, locked, properties }: DoorRecord): DoorDefinition {
  const { id, label, position, size, yaw, color, geometry, asset, assetYaw = 0, model, modelScale = 1 } = def;
  const { duration, openAngle, swing, hinge, hingeDepth } = properties;
  return {
    ...{ id, type: 'door', label: label || 'Door', position: [...position], size: [...size], yaw, color },
    ...(geometry && { geometry: cloneData(geometry) }),
    ...(asset && { asset, assetYaw }),
    ...(model && { model, modelScale }),
    properties: {
      ...{ duration, openAngle, swing, locked },
      ...(hinge && { hinge }),
      ...(hingeDepth !== undefined && { hingeDepth }),
    },
  };
}
