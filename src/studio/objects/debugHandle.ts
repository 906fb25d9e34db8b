import { cloneData } from '#core/plainData.ts';
import { callableActions } from '#studio/shared/page/studioPage.ts';
import { footprint } from '#studio/shared/testRoom/footprint.ts';
import type { Viewport } from '#studio/shared/viewport/viewport.tsx';
import type { ObjectWorkshop } from './objectWorkshop.ts';
import type { ObjectTestRoom } from './testRoom/objectTestRoom.ts';

declare global {
  var __objectWorkshop: ReturnType<typeof debugHandle>;
}

/** What automated checks reach as `__objectWorkshop`. */
export const debugHandle = (workshop: ObjectWorkshop, testRoom: ObjectTestRoom, { stage }: Viewport) => ({
  get project() {
    return cloneData(workshop.project);
  },
  get world() {
    return testRoom.session.runtime?.world;
  },
  get dirty() {
    return workshop.store.dirty;
  },
  get modelReady() {
    return workshop.preview.model !== undefined;
  },
  preview: workshop.preview.root,
  stage,
  // Without the question about unsaved parts, which only a person can answer.
  actions: { ...callableActions(workshop.page), stop: () => testRoom.leave() },
  footprint: () => footprint(stage),
});
