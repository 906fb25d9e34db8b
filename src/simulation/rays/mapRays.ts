import type { ParticleKind } from '#content/stock/particleKind.ts';
import { CellPath } from '#core/cellPath.ts';
import type { V } from '#core/vector.ts';
import { rayModel } from '#scene/staticModels/rayModel.ts';
import type { BuiltMap, PlacedModel, Solid } from '../map/builtMap.ts';
import type { StaticHit } from '../world.ts';
import { enterSides, FLOATS_PER_BOX, rayBox, rayPost } from './enterShape.ts';
import { type Fixed, isPost, RayCells } from './rayCells.ts';

/** Metres. */
const MAX_RANGE = 10_000;
/** The ray march step near the ground, in metres. */
const MARCH_STEP = 0.25;
/** Iterations that refine the ground intersection within the last step. */
const BISECTION_STEPS = 5;

/** A ray id shared by all maps, used for mailboxing: each placed model is tested once per ray. */
let rays = 0;

/** Raycasts against a map's terrain and static geometry: walls, posts, platforms, doors and fixed objects. */
export class MapRays {
  readonly map: BuiltMap;
  readonly #cells: RayCells;
  readonly #path = new CellPath();

  constructor(map: BuiltMap) {
    this.map = map;
    this.#cells = new RayCells(map);
  }

  /** The nearest static hit along a unit direction, by DDA grid traversal. Models are tested per triangle. */
  first(origin: V, direction: V, range: number): StaticHit | undefined {
    const ray = ++rays;
    const mesh = this.map.staticMeshes?.ray(origin, direction, range);
    let t = mesh ? mesh.t : Math.min(range, MAX_RANGE);
    let effect: ParticleKind | undefined = mesh?.effect;
    let plain: Solid | undefined;
    const cells = this.#cells;
    const { count, columns, rows, exits } = this.#path.lay(
      cells.size,
      origin.x,
      origin.z,
      direction.x,
      direction.z,
      t,
    );
    for (let step = 0; step < count; step++) {
      const cell = cells.find(columns[step] ?? 0, rows[step] ?? 0);
      const end = cells.end(cell);
      const { boxes, things } = cells;
      for (let n = cells.start(cell), at = n * FLOATS_PER_BOX; n < end; n++, at += FLOATS_PER_BOX) {
        const around = enterSides(boxes, at, origin, direction);
        const thing = around < t ? things[n] : undefined;
        if (!thing) continue;
        const enter = enterFixed(thing, origin, direction, t, ray);
        if (enter >= t) continue;
        t = enter;
        effect = thing.effect;
        plain = isPost(thing) || thing.inst ? undefined : thing;
      }
      if (t <= (exits[step] ?? 0)) break;
    }
    if (effect === undefined) return undefined;
    return { t, effect, door: plain?.dynamicDoor?.id, object: plain?.dynamicObject?.handle };
  }

  /**
   * The distance in `from`…`to` along a unit direction at which the ray passes below `surface`, or Infinity. The
   * surface must be no higher than the terrain and water.
   */
  under(
    origin: V,
    direction: V,
    from: number,
    to: number,
    surface: (x: number, z: number) => number = this.map.heightAt,
  ): number {
    const end = Math.min(to, MAX_RANGE);
    if (!(end > from)) return Infinity;
    const { count, columns, rows, exits } = this.#path.lay(
      this.#cells.size,
      origin.x,
      origin.z,
      direction.x,
      direction.z,
      end,
    );
    let enter = from;
    for (let step = 0; step < count; step++) {
      const exit = exits[step] ?? 0;
      if (exit <= enter) continue;
      const lowest = origin.y + direction.y * (direction.y < 0 ? exit : enter);
      if (lowest < this.#cells.top(columns[step] ?? 0, rows[step] ?? 0)) {
        const t = goesUnder(origin, direction, enter, exit, surface);
        if (t !== undefined) return t;
      }
      enter = exit;
    }
    return Infinity;
  }

  dispose(): void {
    this.#cells.dispose();
  }
}

/** The exact intersection. For a model, the footprint boxes are only the broad phase. */
function enterFixed(thing: Fixed, origin: V, direction: V, range: number, ray: number): number {
  if (isPost(thing)) return rayPost(thing, origin, direction);
  const { inst } = thing;
  if (!inst) return rayBox(thing.rect, thing.minY, thing.maxY, origin, direction);
  if (inst.hit === ray) return Infinity;
  inst.hit = ray;
  return enterModel(inst, origin, direction, range);
}

/** Transforms the ray to model space and tests the triangles. */
function enterModel(
  { ray, x, y, z, c, s, scale }: PlacedModel,
  origin: V,
  direction: V,
  range: number,
): number {
  const ox = origin.x - x;
  const oz = origin.z - z;
  return rayModel(
    ray,
    (ox * c - oz * s) / scale,
    (origin.y - y) / scale,
    (ox * s + oz * c) / scale,
    (direction.x * c - direction.z * s) / scale,
    direction.y / scale,
    (direction.x * s + direction.z * c) / scale,
    range,
  );
}

function goesUnder(
  origin: V,
  direction: V,
  from: number,
  to: number,
  surface: (x: number, z: number) => number,
): number | undefined {
  const above = (t: number): number =>
    origin.y + direction.y * t - surface(origin.x + direction.x * t, origin.z + direction.z * t);
  // Steps grow with height, but are capped horizontally so that no hill is skipped.
  const longest = 1 / Math.hypot(direction.x, direction.z);
  let last = from;
  for (let t = from; ; ) {
    const height = above(t);
    if (height < 0) {
      if (t === from) return t;
      let under = t;
      for (let n = 0; n < BISECTION_STEPS; n++) {
        const middle = (last + under) / 2;
        if (above(middle) < 0) under = middle;
        else last = middle;
      }
      return under;
    }
    if (t >= to) return undefined;
    last = t;
    t = Math.min(to, t + Math.max(MARCH_STEP, Math.min(height / 2, longest)));
  }
}
