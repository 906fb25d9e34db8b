import type { Vector3Like, Vector3Tuple } from '#core/vector.ts';
import { callableActions } from '#studio/shared/page/studioPage.ts';
import { drill, members, select, units } from './editing/selection.ts';
import type { MapWorkshop } from './mapWorkshop.ts';
import { picked } from './picking/aim.ts';
import { moveSelectionTo } from './tools/gravityTool.ts';

/** What the developer tools and automated checks reach as `__studio`. */
export const debugHandle = (workshop: MapWorkshop) => ({
  editor: workshop.editor,
  tool: workshop.tool,
  actions: callableActions(workshop),
  select: (id?: string | null, additive?: boolean) => select(workshop, id ?? undefined, additive),
  drill: (id?: string | null) => drill(workshop, id ?? undefined),
  members: () => members(workshop),
  units: () => units(workshop),
  moveSelectionTo: (to: Vector3Tuple | Vector3Like) =>
    moveSelectionTo(workshop, 'x' in to ? [to.x, to.y, to.z] : to),
  picked: () => picked(workshop),
  refresh: () => workshop.redraw(),
  get movement() {
    return workshop.movement;
  },
  get scope() {
    return workshop.scope;
  },
  get selected() {
    return workshop.selected;
  },
  get world() {
    return workshop.world;
  },
});

declare global {
  var __studio: ReturnType<typeof debugHandle>;
}
