import { callableActions } from '#studio/shared/page/studioPage.ts';
import { footprint } from '#studio/shared/testRoom/footprint.ts';
import { unlessTesting } from '#studio/shared/testRoom/whileEditing.ts';
import type { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { snapshot } from './editing/projectFiles.ts';
import { type AxisName, quarterTurn, type TurnTarget } from './editing/quarterTurn.ts';
import type { WeaponPreview } from './preview/weaponPreview.ts';
import type { WeaponTestRoom } from './testRoom/weaponTestRoom.ts';
import type { WeaponWorkshop } from './weaponWorkshop.ts';

declare global {
  var __weaponWorkshop: ReturnType<typeof debugHandle>;
}

/** What automated checks reach as `__weaponWorkshop`. */
export const debugHandle = (
  workshop: WeaponWorkshop,
  preview: WeaponPreview,
  testRoom: WeaponTestRoom,
  { stage }: Viewport,
) => ({
  get project() {
    return workshop.project;
  },
  get current() {
    return workshop.current;
  },
  get runtime() {
    return testRoom.session.runtime;
  },
  camera: stage.camera,
  renderer: stage.renderer,
  axisTargets: preview.handle.targets,
  actions: callableActions(workshop.page),
  footprint: () => footprint(stage),
  refresh: () => workshop.page.report(() => workshop.showModel()),
  snapshot: () => snapshot(workshop),
  fit: () => workshop.fit(),
  quarterTurn: unlessTesting(testRoom.session, (target: TurnTarget, axis: AxisName, sign: 1 | -1) =>
    workshop.page.report(() => quarterTurn(workshop, target, axis, sign)),
  ),
});
