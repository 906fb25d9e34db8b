import type { SourceModelReport } from '#content/source/models/convertSourceModel.ts';
import { callableActions } from '#studio/shared/page/studioPage.ts';
import { footprint } from '#studio/shared/testRoom/footprint.ts';
import { unlessTesting } from '#studio/shared/testRoom/whileEditing.ts';
import type { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { importBuffer } from './editing/model.ts';
import type { NpcFiles } from './editing/projectFiles.ts';
import { refresh } from './editing/refresh.ts';
import type { NpcWorkshop } from './npcWorkshop.ts';
import type { NpcTestRoom } from './testRoom/npcTestRoom.ts';

declare global {
  var __npcWorkshop: ReturnType<typeof debugHandle>;
}

/** What automated checks reach as `__npcWorkshop`. */
export const debugHandle = (
  workshop: NpcWorkshop,
  files: NpcFiles,
  testRoom: NpcTestRoom,
  { stage }: Viewport,
) => ({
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
  page: workshop.page,
  actions: callableActions(workshop.page),
  footprint: () => footprint(stage),
  refresh: () => refresh(workshop),
  importBuffer: unlessTesting(
    testRoom.session,
    (buffer: ArrayBuffer, name: string, report?: SourceModelReport) =>
      importBuffer(workshop, buffer, name, report),
  ),
  openProject: files.openProject,
});
