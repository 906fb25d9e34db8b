import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { NavGrid } from '../../navigation/navGrid.ts';
import { between, type NpcWorld } from './npcWorld.ts';

const SEARCH_RADIUS_METRES = 4;
/** The part of the radius that lies between a goal and the map's edge. */
const EDGE_MARGIN = 0.2;

/**
 * A random point of interest. Where these are all in one place, like the start of a small map, every NPC would gather
 * there; it is a random place within the radius of the NPC instead, as always if it is to be nearby.
 */
export function randomGoal(
  world: Pick<NpcWorld, 'map' | 'random' | 'groundHeight'>,
  nav: NavGrid,
  pos: V,
  radius: number,
  isNearby = false,
): V | undefined {
  const { interest } = world.map;
  const [first] = interest;
  if (!isNearby && first && interest.some((place) => flatDistance(place, first) > radius))
    return interest[Math.floor(world.random() * interest.length)];
  // A vehicle takes a while to stop, and would fall off the map.
  const margin = radius * EDGE_MARGIN;
  const { minX, maxX, minZ, maxZ } = world.map.bounds;
  const x = between(world, Math.max(pos.x - radius, minX + margin), Math.min(pos.x + radius, maxX - margin));
  const z = between(world, Math.max(pos.z - radius, minZ + margin), Math.min(pos.z + radius, maxZ - margin));
  const open = nav.searchOpen(x, z, SEARCH_RADIUS_METRES, world.groundHeight(x, z, pos.y));
  return open && new V(open.x, open.y, open.z);
}
