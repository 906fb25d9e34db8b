// The upright boxes of static geometry: solids and platform slabs.
import type { OrientedRect } from '#core/orientedRect.ts';
import type { SpatialHash } from '#core/spatialHash.ts';
import { PLATFORM_THICKNESS, type Platform, type Solid } from '../map/mapRecord.ts';
import { GROUPS } from './collisionGroups.ts';
import type { Collider } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';
import { aboutY } from './yawRotation.ts';

export interface Block {
  readonly rect: OrientedRect;
  readonly bottom: number;
  readonly top: number;
}

export interface BlockSource {
  readonly solidIndex: SpatialHash<Solid>;
  readonly platformIndex: SpatialHash<Platform>;
}

/** Metres. Bodies would tunnel through thinner solids. */
const MIN_HEIGHT = 0.1;
const MIN_HALF_EXTENT = 0.001;

/** The items of a spatial hash, without the duplicates of those that span several cells. */
export function distinct<Item>({ cells }: SpatialHash<Item>): Set<Item> {
  const items = new Set<Item>();
  for (const cell of cells.values()) for (const item of cell) items.add(item);
  return items;
}

export function* blocksOf(
  { solidIndex, platformIndex }: BlockSource,
  accept: (solid: Solid) => boolean = () => true,
): Generator<Block> {
  for (const solid of distinct(solidIndex)) {
    const { rect, minY, maxY, railing } = solid;
    if (!railing && accept(solid)) yield { rect, bottom: minY, top: Math.max(maxY, minY + MIN_HEIGHT) };
  }
  for (const { rect, top, thickness = PLATFORM_THICKNESS } of distinct(platformIndex))
    yield { rect, bottom: top - thickness, top };
}

/** Creates colliders for a kit placed at runtime. The caller removes them. */
export function addStaticKit({ R, rw }: Pick<PhysicsState, 'R' | 'rw'>, kit: BlockSource): Collider[] {
  const made: Collider[] = [];
  try {
    for (const { rect, bottom, top } of blocksOf(kit)) {
      const half = Math.max(MIN_HALF_EXTENT, (top - bottom) / 2);
      const shape = R.ColliderDesc.cuboid(rect.halfWid, half, rect.halfLen)
        .setTranslation(rect.cx, (bottom + top) / 2, rect.cz)
        .setRotation(aboutY(rect.yaw))
        .setCollisionGroups(GROUPS.static);
      made.push(rw.createCollider(shape));
    }
  } catch (failure) {
    for (const collider of made) if (collider.isValid()) rw.removeCollider(collider, true);
    throw failure;
  }
  return made;
}
