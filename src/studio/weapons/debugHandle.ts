import { footprint } from '#studio/shared/testRoom/footprint.ts';
import type { TestSession } from '#studio/shared/testRoom/testSession.ts';
import type { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { snapshot } from './editing/projectFiles.ts';
import { type AxisName, quarterTurn, type TurnTarget } from './editing/quarterTurn.ts';
import type { WeaponPreview } from './preview/weaponPreview.ts';
import type { WeaponWorkshop } from './weaponWorkshop.ts';

declare global {
  var __weaponWorkshop: ReturnType<typeof debugHandle>;
}

/** The page's state and operations, for automated checks. */
export function debugHandle(
  workshop: WeaponWorkshop,
  preview: WeaponPreview,
  session: TestSession,
  { stage }: Viewport,
) {
  const { page } = workshop;
  return Object.freeze({
    get project() {
      return workshop.project;
    },
    get runtime() {
      return session.runtime;
    },
    get current() {
      return workshop.current;
    },
    camera: stage.camera,
    renderer: stage.renderer,
    footprint: () => footprint(stage),
    axisTargets: preview.handle.targets,
    actions: Object.fromEntries(Object.keys(page.actions).map((name) => [name, () => page.run(name)])),
    refresh: () => page.report(() => workshop.showModel()),
    snapshot: () => snapshot(workshop),
    fit: () => workshop.fit(),
    quarterTurn: (target: TurnTarget, axis: AxisName, sign: 1 | -1) =>
      page.report(() => quarterTurn(workshop, target, axis, sign)),
  });
}
