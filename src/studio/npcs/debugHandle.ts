import type { SourceModelReport } from '#content/source/models/convertSourceModel.ts';
import { footprint } from '#studio/shared/testRoom/footprint.ts';
import type { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { importBuffer } from './editing/model.ts';
import { openProject } from './editing/projectFiles.ts';
import { refresh } from './editing/refresh.ts';
import type { NpcWorkshop } from './npcWorkshop.ts';
import type { NpcTestRoom } from './testRoom/npcTestRoom.ts';

declare global {
  var __npcWorkshop: ReturnType<typeof debugHandle>;
}

/** What the page publishes as `__npcWorkshop`, for automated checks. Its functions bypass the busy guard. */
export function debugHandle(workshop: NpcWorkshop, testRoom: NpcTestRoom, { stage }: Viewport) {
  const { page } = workshop;
  const redrawn = async (result: unknown): Promise<void> => {
    await result;
    page.redraw();
  };
  return Object.freeze({
    get project() {
      return workshop.project;
    },
    get current() {
      return workshop.current;
    },
    get inspection() {
      return workshop.inspection;
    },
    get runtime() {
      return testRoom.session.runtime;
    },
    get testActor() {
      return testRoom.npc;
    },
    footprint: () => footprint(stage),
    actions: Object.fromEntries(
      Object.entries(page.actions).map(([name, action]) => [name, async () => redrawn(action.run())]),
    ),
    refresh: (options?: { initial?: boolean }) => refresh(workshop, options),
    importBuffer: (buffer: ArrayBuffer, name: string, report?: SourceModelReport) =>
      importBuffer(workshop, buffer, name, report),
    openProject: (text: string) => openProject(workshop, testRoom.session, text),
  });
}
