// What a map package's own builder may return: a whole map record, or its essential part as plain data.
import type { OrientedRect } from '#core/orientedRect.ts';
import { fieldsOf } from '#core/plainData.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { CircleCollider, MapRecord, Platform, Solid } from './mapRecord.ts';

export type Spot = Vector3Like & { heading?: number };
/** The rectangle's length lies along (ux, uz). */
export type Footprint = { rect: Pick<OrientedRect, 'cx' | 'cz' | 'ux' | 'uz' | 'halfLen' | 'halfWid'> };
/** A list, or a spatial hash of any class. */
export type Items<Item> = readonly Item[] | { readonly cells: ReadonlyMap<unknown, readonly Item[]> };

export type Essential = 'heightAt' | 'bounds' | 'layout';
type Spots = 'spawnPoints' | 'interest' | 'anchors';
export type Indexes = 'solidIndex' | 'colliderIndex' | 'platformIndex';

export interface MapOutline
  extends Pick<MapRecord, Essential>,
    Partial<Omit<MapRecord, Essential | Spots | Indexes>> {
  spawnPoints: readonly Spot[];
  interest: readonly Spot[];
  anchors: ReadonlyMap<string, readonly Spot[]> | Readonly<Record<string, readonly Spot[]>>;
  solidIndex?: Items<Footprint & Pick<Solid, 'minY' | 'maxY'> & Partial<Omit<Solid, 'rect'>>>;
  colliderIndex?: Items<Omit<CircleCollider, 'effect'> & Partial<CircleCollider>>;
  platformIndex?: Items<Footprint & Pick<Platform, 'top'>>;
}

/** The items of a list or of a spatial hash, each once. */
export function itemsOf(given: unknown): unknown[] {
  const { cells } = fieldsOf(given);
  if (cells instanceof Map) return [...new Set([...cells.values()].flat())];
  return Array.isArray(given) ? given : [];
}
