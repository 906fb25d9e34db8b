// The project as a file: new, open, save and export.
import { declareItemOwners } from '#content/projects/itemOwners.ts';
import { type NpcProject, newNpcProject } from '#content/projects/npcs/npcProject.ts';
import { readNpcProjectDraft, validateNpcProject } from '#content/projects/npcs/readNpcProject.ts';
import { packageMetadataStatus } from '#content/projects/packageDetails.ts';
import { failureOf } from '#core/reasonOf.ts';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { hasShell, ProjectFiles } from '#studio/shared/project/projectFiles.ts';
import type { TestSession } from '#studio/shared/testRoom/testSession.ts';
import type { NpcWorkshop } from '../npcWorkshop.ts';
import { editableEntry } from './editableEntry.ts';
import { refresh } from './refresh.ts';

export const PROJECT_INPUT = 'npc-project-file';

export interface NpcFiles extends FileOperations {
  /** A refused text leaves the open project as it is. */
  openProject(text: string): Promise<void>;
}

export function createNpcFiles(workshop: NpcWorkshop, session: Pick<TestSession, 'stop'>): NpcFiles {
  const { page, store, readOptions } = workshop;
  const validationError = (project: NpcProject) => failureOf(() => validateNpcProject(project, readOptions));
  const files = new ProjectFiles(store, {
    kind: 'npc',
    inputId: PROJECT_INPUT,
    limitMiB: 96,
    tooLarge: 'NPC project exceeds 96 MiB.',
    onOpen: openProject,
  });

  function load(project: NpcProject): Promise<void> {
    session.stop();
    store.load({ ...project, npcs: project.npcs.map(editableEntry) });
    workshop.selected = 0;
    return refresh(workshop);
  }

  async function openProject(text: string): Promise<void> {
    const project = readNpcProjectDraft(JSON.parse(text), readOptions);
    // First, so that a model that fails to load has the last word.
    page.note('Project opened.');
    await load(project);
  }

  return {
    openProject,
    open: () => files.open('Discard unsaved changes and open another project?'),
    openFile: (file) => files.openFile(file),
    leave: () => store.leave('Leave this workspace and discard unsaved changes?'),

    async startNew() {
      if (!(await files.mayStartNew('Discard unsaved changes and start a new NPC pack?'))) return;
      await load(newNpcProject());
    },

    save: () =>
      files.save({
        project: () => ({
          text: JSON.stringify(readNpcProjectDraft(store.project, readOptions), null, 2),
          name: 'npc-project.zbnpcs',
        }),
      }),

    async export() {
      const project = validateNpcProject(store.project, readOptions);
      const items = project.npcs.flatMap(({ equipment }) => equipment);
      const exported = await files.export(JSON.stringify(declareItemOwners(project, items)));
      if (exported)
        page.note(`Exported to ${exported.path}. Install the folder in addons and restart the game.`);
    },

    exportReason: () =>
      store.derived(packageMetadataStatus).reason ||
      workshop.inspection?.errors.join(' ') ||
      store.derived(validationError) ||
      (hasShell() ? undefined : 'Desktop Orrindel is required to export an addon folder.'),
  };
}
