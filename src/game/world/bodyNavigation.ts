import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { NavGrid } from '#simulation/navigation/navGrid.ts';
import { PathService } from '#simulation/navigation/pathService.ts';

/** Where bodies of one kind can walk. */
export interface Ways {
  readonly nav: NavGrid;
  readonly paths: PathService;
}

/** Metres that a body keeps from walls, and that its head may be lower than its height. */
const CLEARANCE = 0.1;
const HEAD = 0.15;
/** Metres above the feet from which on things are in the way. */
const LOW = 0.1;
const BUDGET_MS = 1;

/** Works out the ways of bodies that aren't people: something large must not plan through gaps that people fit. */
export function waysFor(map: BuiltMap, { radius, height, stepUp }: BodyDefinition): Ways {
  const nav = new NavGrid(map, {
    clearance: radius + CLEARANCE,
    bodyHigh: height - HEAD,
    bodyLow: LOW,
    maxStep: stepUp,
  });
  return { nav, paths: new PathService(nav, { budgetMs: BUDGET_MS }) };
}
