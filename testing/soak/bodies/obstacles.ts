// Asks the map's rays what is solid, and never the movement code's own queries.
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';

/** Metres. A shorter way has no direction. */
const MIN_DISTANCE = 1e-6;
/** Metres around a box within which a hit is its own. */
const BOX_MARGIN = 0.05;

const direction = new V();
const hit = new V();

/** Metres from one point at which something is in the way to another; undefined if the way is free. */
export function obstacleBetween(world: World, from: V, to: V): number | undefined {
  direction.copy(to).sub(from);
  const range = direction.length();
  if (range < MIN_DISTANCE) return undefined;
  direction.divideScalar(range);
  const under = world.rays.under(from, direction, 0, range);
  const t = Math.min(world.rayStatic(from, direction, range)?.t ?? Infinity, under);
  return t < range ? t : undefined;
}

/** The same for a body, which passes through the parts of models that have no box, such as the rails of stairs. */
export function solidBetween(world: World, from: V, to: V): number | undefined {
  const t = obstacleBetween(world, from, to);
  if (t === undefined) return undefined;
  const { map } = world;
  const { x, y, z } = hit.copy(from).addScaledVector(direction, t);
  const isSolid =
    map.staticMeshes !== undefined ||
    y < map.heightAt(x, z) + BOX_MARGIN ||
    map
      .solidsAt(x, z)
      .some(
        ({ rect, minY, maxY }) =>
          y > minY - BOX_MARGIN && y < maxY + BOX_MARGIN && rect.contains(x, z, BOX_MARGIN),
      ) ||
    map.collidersAt(x, z).some((post) => Math.hypot(x - post.x, z - post.z) < post.r + BOX_MARGIN);
  return isSolid ? t : undefined;
}
