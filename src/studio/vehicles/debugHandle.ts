import { callableActions } from '#studio/shared/page/studioPage.ts';
import { footprint } from '#studio/shared/testRoom/footprint.ts';
import { unlessTesting } from '#studio/shared/testRoom/whileEditing.ts';
import type { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { importBuffer } from './editing/model.ts';
import type { VehicleFiles } from './editing/projectFiles.ts';
import { addPreset } from './editing/vehicleList.ts';
import type { VehicleTestRoom } from './testRoom/vehicleTestRoom.ts';
import type { VehicleWorkshop } from './vehicleWorkshop.ts';

declare global {
  var __vehicleWorkshop: ReturnType<typeof debugHandle>;
}

/** What automated checks reach as `__vehicleWorkshop`. */
export const debugHandle = (
  workshop: VehicleWorkshop,
  files: VehicleFiles,
  testRoom: VehicleTestRoom,
  { stage }: Viewport,
) => ({
  get project() {
    return workshop.project;
  },
  get current() {
    return workshop.current;
  },
  get report() {
    return workshop.report;
  },
  get runtime() {
    return testRoom.session.runtime;
  },
  get testVehicle() {
    return testRoom.vehicle;
  },
  actions: callableActions(workshop.page),
  footprint: () => footprint(stage),
  refresh: () => workshop.page.report(() => workshop.refresh()),
  importBuffer: unlessTesting(testRoom.session, (buffer: ArrayBuffer, name: string) =>
    importBuffer(workshop, buffer, name),
  ),
  openProject: files.openProject,
  addPreset: unlessTesting(testRoom.session, (presetId: string) => addPreset(workshop, presetId)),
});
