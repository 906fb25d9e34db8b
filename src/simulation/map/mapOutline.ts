import type { Bounds } from '#core/bounds.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type {
  BenchSpot,
  BoatCollider,
  BoatSpot,
  CircleCollider,
  LampHead,
  LayoutBlock,
  MapRecord,
  MapZone,
  Platform,
  Solid,
  StreetPiece,
} from './mapRecord.ts';

/** A vehicle that is spawned there faces the heading; 0 is +Z. */
export type Spot = Vector3Like & { heading?: number };
/** The rectangle's length lies along (ux, uz). */
export type Footprint = { rect: Pick<OrientedRect, 'cx' | 'cz' | 'ux' | 'uz' | 'halfLen' | 'halfWid'> };
/** A list, or a spatial hash of any class. */
export type Items<Item> =
  | readonly Item[]
  | { readonly cells: ReadonlyMap<unknown, readonly Item[]> | Readonly<Record<string, readonly Item[]>> };

/** What a map package's own builder returns: plain data, or a whole `MapRecord`. Metres and radians, +Y up. */
export interface MapOutline {
  /** The height of the ground, also outside the bounds. The sea is at 0. */
  heightAt: (x: number, z: number) => number;
  bounds: Bounds;
  /**
   * `blocks` are the districts that modes and `bases` refer to, with their middles, and `roads` the pieces of street on
   * which War parks its vehicles.
   */
  layout: { blocks: readonly LayoutBlock[]; roads?: readonly StreetPiece[] };
  /** Where players appear. */
  spawnPoints: readonly Spot[];
  /** Where idle NPCs stroll to. */
  interest: readonly Spot[];
  /** Spots by the name of their district or place. */
  anchors: ReadonlyMap<string, readonly Spot[]> | Readonly<Record<string, readonly Spot[]>>;

  /** Upright boxes that block people, shots and sight. People stand on one only where there is also a platform. */
  solidIndex?: Items<Footprint & Pick<Solid, 'minY' | 'maxY'> & Partial<Omit<Solid, 'rect'>>>;
  /** Posts, from the ground up to `top`. */
  colliderIndex?: Items<Omit<CircleCollider, 'effect'> & Partial<CircleCollider>>;
  /** Floors at the height `top`. */
  platformIndex?: Items<Footprint & Pick<Platform, 'top'>>;

  /** False where no sea surrounds the map. */
  ocean?: boolean;
  /** The surface of inland water. */
  waterHeightAt?: MapRecord['waterHeightAt'];
  /** Where a swimmer can land. Defaults to the first spawn point. */
  nearestLand?: MapRecord['nearestLand'];
  /** Defaults to "sea" and "world". */
  regionAt?: MapRecord['regionAt'];
  /** Defaults to the middle of the bounds. */
  center?: { x: number; z: number };
  zones?: MapZone[];
  boatSpots?: BoatSpot[];
  boatColliders?: BoatCollider[];
  lamps?: LampHead[];
  benches?: BenchSpot[];
  /** The nodes that the builder has added to the scene. */
  chunks?: Object3D[];
  stats?: MapRecord['stats'];
}

/** The items of a list or of a spatial hash, each once. */
export function itemsOf(given: unknown): unknown[] {
  const { cells } = fieldsOf(given);
  if (!isRecord(cells)) return Array.isArray(given) ? given : [];
  return [...new Set((cells instanceof Map ? [...cells.values()] : Object.values(cells)).flat())];
}
