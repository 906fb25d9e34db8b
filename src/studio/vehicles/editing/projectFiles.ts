// The project as a file: new, open, save and export.
import { packageMetadataStatus } from '#content/projects/packageDetails.ts';
import { newVehicleProject } from '#content/projects/vehicles/newVehicle.ts';
import {
  readVehicleProjectDraft,
  type VehicleProject,
  validateVehicleProject,
} from '#content/projects/vehicles/vehicleProject.ts';
import { failureOf } from '#core/reasonOf.ts';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { hasShell, ProjectFiles } from '#studio/shared/project/projectFiles.ts';
import type { TestSession } from '#studio/shared/testRoom/testSession.ts';
import type { VehicleWorkshop } from '../vehicleWorkshop.ts';
import { showCurrent } from './vehicleList.ts';

export const PROJECT_INPUT = 'vehicle-project-file';

export interface VehicleFiles extends FileOperations {
  openProject(text: string): Promise<void>;
}

export function createVehicleFiles(
  workshop: VehicleWorkshop,
  session: Pick<TestSession, 'stop'>,
): VehicleFiles {
  const { page, store, readOptions } = workshop;
  const validationError = (project: VehicleProject) =>
    failureOf(() => validateVehicleProject(project, readOptions));
  const files = new ProjectFiles(store, {
    kind: 'vehicle',
    inputId: PROJECT_INPUT,
    limitMiB: 96,
    tooLarge: 'Vehicle project exceeds 96 MiB.',
    onOpen: openProject,
  });

  async function load(project: VehicleProject): Promise<void> {
    session.stop();
    store.load(project);
    workshop.select(0);
    await showCurrent(workshop);
  }

  async function openProject(text: string): Promise<void> {
    await load(readVehicleProjectDraft(JSON.parse(text), readOptions));
    page.note('Vehicle project opened.');
  }

  return {
    openProject,
    open: () => files.open('Discard unsaved changes and open another project?'),
    openFile: (file) => files.openFile(file),
    leave: () => store.leave('Leave and discard unsaved changes?'),

    async startNew() {
      if (!(await files.mayStartNew('Discard unsaved changes and start a new vehicle project?'))) return;
      await load(newVehicleProject());
    },

    save: () =>
      files.save({
        project: () => ({
          text: JSON.stringify(readVehicleProjectDraft(store.project, readOptions), null, 2),
          name: 'vehicle-project.zbvehicles',
        }),
      }),

    async export() {
      workshop.applyTyped();
      const exported = await files.export(JSON.stringify(validateVehicleProject(store.project, readOptions)));
      if (exported)
        page.note(`Exported to ${exported.path}. Install the whole addon folder and restart the game.`);
    },

    exportReason: () =>
      store.derived(packageMetadataStatus).reason ||
      (workshop.report ? workshop.report.errors.join(' ') : 'Load and validate the model first.') ||
      store.derived(validationError) ||
      (hasShell() ? undefined : 'Use desktop Orrindel to export addon folders.'),
  };
}
