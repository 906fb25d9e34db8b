import { type BodyDefinition, HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { LocalColliders, type WalkingBody } from '#simulation/navigation/localColliders.ts';
import { buildNavGrid, NavGrid, type NavPoint } from '#simulation/navigation/navGrid.ts';
import { NODES_PER_SLICE } from '#simulation/navigation/pathSearch.ts';
import { type Navigation, PathService } from '#simulation/navigation/pathService.ts';

/** In metres: the margin kept from walls, and how much lower than the body a ceiling may be. */
const CLEARANCE = 0.1;
const CEILING_TOLERANCE = 0.15;
/** Height above the feet, in metres, from which geometry blocks the body. */
const MIN_OBSTACLE_HEIGHT = 0.1;
/** In metres. Without it, a step as high as the body can climb would lead up or down only. */
const ROUNDING_ERROR = 0.001;
/** Per simulation step. */
const BUDGET_MS = { build: 2, paths: 1 };
/** In metres: how far from a point a body may be placed, and what the grid for that search covers beyond it. */
const SPOT_RADIUS = 8;
const SPOT_MARGIN = 2;

/** A world's own navigation is for humans. */
interface NavigableWorld extends Navigation {
  readonly map: BuiltMap;
  /** That of other bodies, by body id. */
  readonly bodyNavigation: Map<string, BodyNavigation>;
}

const walkerOf = ({ radius, height, stepUp }: BodyDefinition): WalkingBody => ({
  clearance: radius + CLEARANCE,
  bodyHigh: height - CEILING_TOLERANCE,
  bodyLow: MIN_OBSTACLE_HEIGHT,
  maxStep: stepUp + ROUNDING_ERROR,
});

/**
 * The navigation grid and path service for a body of another size, so that a large one doesn't path through human-sized
 * gaps. Building the grid takes many steps, and until then the body uses the navigation of humans.
 */
export class BodyNavigation implements Navigation {
  nav: NavGrid;
  paths: PathService;
  #build: Generator<void, NavGrid> | undefined;

  constructor({ map, nav, paths }: NavigableWorld, body: BodyDefinition) {
    this.nav = nav;
    this.paths = paths;
    this.#build = buildNavGrid(map, walkerOf(body));
  }

  get isBuilding(): boolean {
    return this.#build !== undefined;
  }

  /** Spends one step's budget on the grid, or on paths once it is built. */
  update(dt: number): void {
    if (!this.#build) {
      this.paths.update(dt);
      return;
    }
    const { budgetNodes } = this.paths;
    const deadline = performance.now() + BUDGET_MS.build;
    let nodes = 0;
    do {
      const { done, value } = this.#build.next();
      nodes += NODES_PER_SLICE;
      if (!done) continue;
      this.#build = undefined;
      this.nav = value;
      this.paths = new PathService(value, { budgetMs: BUDGET_MS.paths, budgetNodes });
      return;
    } while (budgetNodes === undefined ? performance.now() < deadline : nodes < budgetNodes);
  }
}

/** Packages define bodies of the human size, with other health for example. */
export const isHumanSized = ({ radius, height, stepUp }: BodyDefinition): boolean =>
  radius === HUMAN_BODY.radius && height === HUMAN_BODY.height && stepUp === HUMAN_BODY.stepUp;

/** The navigation for a body type. The first request starts building its grid. */
export function navigationFor(world: NavigableWorld, body: BodyDefinition): Navigation {
  if (isHumanSized(body)) return world;
  const { bodyNavigation } = world;
  const navigation = bodyNavigation.get(body.id) ?? new BodyNavigation(world, body);
  bodyNavigation.set(body.id, navigation);
  return navigation;
}

/** Whether a body has room with its feet at a point. Needs no grid. */
export function bodyFits(map: BuiltMap, body: BodyDefinition, { x, y, z }: Vector3Like): boolean {
  if (y < map.heightAt(x, z) - body.stepUp) return false;
  return new LocalColliders(map, walkerOf(body)).gather(x, z, x, z).bodyFits(x, z, y);
}

/** The open ground for a body that is nearest to a point, found with a grid of the surroundings alone. */
export function openSpotFor(
  map: BuiltMap,
  body: BodyDefinition,
  { x, y, z }: Vector3Like,
): NavPoint | undefined {
  const { bounds } = map;
  const reach = SPOT_RADIUS + SPOT_MARGIN;
  const area = {
    minX: Math.max(bounds.minX, x - reach),
    maxX: Math.min(bounds.maxX, x + reach),
    minZ: Math.max(bounds.minZ, z - reach),
    maxZ: Math.min(bounds.maxZ, z + reach),
  };
  return new NavGrid(map, { ...walkerOf(body), cell: 1, area }).nearestOpen(x, z, SPOT_RADIUS, y);
}
