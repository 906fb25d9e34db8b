import { type BodyDefinition, HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { NavGrid } from '#simulation/navigation/navGrid.ts';
import { PathService } from '#simulation/navigation/pathService.ts';

/** The navigation grid and path service for one body type. */
export interface BodyNavigation {
  readonly nav: NavGrid;
  readonly paths: PathService;
}

/** In metres: the margin kept from walls, and how much lower than the body a ceiling may be. */
const CLEARANCE = 0.1;
const CEILING_TOLERANCE = 0.15;
/** Height above the feet, in metres, from which geometry blocks the body. */
const MIN_OBSTACLE_HEIGHT = 0.1;
const BUDGET_MS = 1;

/** A world's own navigation is for humans. */
interface NavigableWorld extends BodyNavigation {
  readonly map: BuiltMap;
  /** That of other bodies, by body id. */
  readonly bodyNavigation: Map<string, BodyNavigation>;
}

/** Packages define bodies of the human size, with other health for example. */
const isHumanSized = ({ radius, height, stepUp }: BodyDefinition): boolean =>
  radius === HUMAN_BODY.radius && height === HUMAN_BODY.height && stepUp === HUMAN_BODY.stepUp;

/** The navigation for a body type, built on first use. */
export function navigationFor(world: NavigableWorld, body: BodyDefinition): BodyNavigation {
  if (isHumanSized(body)) return world;
  const { map, paths, bodyNavigation } = world;
  let navigation = bodyNavigation.get(body.id);
  if (!navigation) {
    navigation = createBodyNavigation(map, body, paths.budgetNodes);
    bodyNavigation.set(body.id, navigation);
  }
  return navigation;
}

/** Builds navigation for a body of another size, so that a large one doesn't path through human-sized gaps. */
function createBodyNavigation(
  map: BuiltMap,
  { radius, height, stepUp }: BodyDefinition,
  budgetNodes?: number,
): BodyNavigation {
  const nav = new NavGrid(map, {
    clearance: radius + CLEARANCE,
    bodyHigh: height - CEILING_TOLERANCE,
    bodyLow: MIN_OBSTACLE_HEIGHT,
    maxStep: stepUp,
  });
  return { nav, paths: new PathService(nav, { budgetMs: BUDGET_MS, budgetNodes }) };
}
