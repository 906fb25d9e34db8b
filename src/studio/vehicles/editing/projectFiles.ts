import { cachedModelInspector } from '#content/projects/embeddedModel.ts';
import { packageMetadataStatus } from '#content/projects/packageDetails.ts';
import { newVehicleProject } from '#content/projects/vehicles/newVehicle.ts';
import {
  readVehicleProjectDraft,
  type VehicleProject,
  validateVehicleProject,
} from '#content/projects/vehicles/vehicleProject.ts';
import { failureOf } from '#core/reasonOf.ts';
import { hasShell, ProjectFiles } from '#studio/shared/project/projectFiles.ts';
import type { VehicleWorkshop } from '../vehicleWorkshop.ts';
import { showCurrent } from './vehicleList.ts';

export const PROJECT_INPUT = 'vehicle-project-file';

export type VehicleFiles = ReturnType<typeof createVehicleFiles>;

/** The File menu's operations. */
export function createVehicleFiles(workshop: VehicleWorkshop) {
  const { page, store } = workshop;
  const options = { inspectModel: cachedModelInspector() };
  const files = new ProjectFiles(store, {
    kind: 'vehicle',
    inputId: PROJECT_INPUT,
    onOpen: openProject,
    limitMiB: 96,
    tooLarge: 'Vehicle project exceeds 96 MiB.',
  });

  async function load(project: VehicleProject): Promise<void> {
    workshop.session.stop();
    workshop.select(0);
    store.load(project);
    await showCurrent(workshop);
  }

  async function openProject(text: string): Promise<void> {
    await load(readVehicleProjectDraft(JSON.parse(text), options));
    page.note('Vehicle project opened.');
  }

  const validationError = (project: VehicleProject) =>
    failureOf(() => validateVehicleProject(project, options));

  return {
    openProject,
    openFile: (file: File) => files.openFile(file),
    open: () => files.open('Discard unsaved changes and open another project?'),

    async startNew(): Promise<void> {
      if (!(await store.mayDiscard('Discard unsaved changes and start a new vehicle project?'))) return;
      await load(newVehicleProject());
    },

    async save(): Promise<void> {
      const text = JSON.stringify(readVehicleProjectDraft(store.project, options), null, 2);
      const saved = await files.save(text, 'vehicle-project.zbvehicles');
      if (saved) page.note(saved.downloaded ? 'Project downloaded.' : `Saved ${saved.name}`);
    },

    async export(): Promise<void> {
      const exported = await files.export(JSON.stringify(validateVehicleProject(store.project, options)));
      if (exported)
        page.note(`Exported to ${exported.path}. Install the whole addon folder and restart the game.`);
    },

    /** Why the project can't be exported. */
    exportReason(): string | undefined {
      const details = store.derived(packageMetadataStatus);
      if (!details.ok) return details.reason;
      if (!workshop.report?.ok)
        return workshop.report?.errors.join(' ') || 'Load and validate the model first.';
      const browserReason = hasShell() ? undefined : 'Use desktop Orrindel to export addon folders.';
      return store.derived(validationError) ?? browserReason;
    },
  };
}
