// The project as a file: new, open, save and export, and its package details.
import { Package } from 'lucide';
import { declareItemOwners } from '#content/projects/itemOwners.ts';
import { type NpcProject, newNpcProject } from '#content/projects/npcs/npcProject.ts';
import { readNpcProjectDraft, validateNpcProject } from '#content/projects/npcs/readNpcProject.ts';
import { packageMetadataStatus } from '#content/projects/packageDetails.ts';
import { failureOf } from '#core/reasonOf.ts';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import { packageJsonAction } from '#studio/shared/project/projectActions.ts';
import { hasShell, ProjectFiles } from '#studio/shared/project/projectFiles.ts';
import type { TestSession } from '#studio/shared/testRoom/testSession.ts';
import { whileEditing } from '#studio/shared/testRoom/whileEditing.ts';
import type { NpcWorkshop } from '../npcWorkshop.ts';
import { editableEntry } from './editableEntry.ts';
import { refresh } from './refresh.ts';

type Session = Pick<TestSession, 'running' | 'stop'>;

function loadProject(workshop: NpcWorkshop, session: Session, project: NpcProject): Promise<void> {
  session.stop();
  workshop.store.load({ ...project, npcs: project.npcs.map(editableEntry) });
  workshop.selected = 0;
  return refresh(workshop);
}

/** A refused text leaves the open project as it is. */
export async function openProject(workshop: NpcWorkshop, session: Session, text: string): Promise<void> {
  const project = readNpcProjectDraft(JSON.parse(text), workshop);
  // First, so that a model that fails to load has the last word.
  workshop.page.note('Project opened.');
  await loadProject(workshop, session, project);
}

export const createProjectFiles = (workshop: NpcWorkshop, session: Session): ProjectFiles =>
  new ProjectFiles(workshop.store, {
    kind: 'npc',
    inputId: 'npc-project-file',
    limitMiB: 96,
    tooLarge: 'NPC project exceeds 96 MiB.',
    onOpen: (text) => openProject(workshop, session, text),
  });

/** Returns the function that says why the project can't be exported, if it can't. It validates once for each change. */
export function exportReadiness(workshop: NpcWorkshop): () => string | undefined {
  const firstError = (project: NpcProject) => failureOf(() => validateNpcProject(project, workshop));
  return () =>
    workshop.store.derived(packageMetadataStatus).reason ||
    workshop.inspection?.errors.join(' ') ||
    workshop.store.derived(firstError) ||
    (hasShell() ? undefined : 'Desktop Orrindel is required to export an addon folder.');
}

export function fileActions(workshop: NpcWorkshop, session: Session, files: ProjectFiles): ActionTable {
  const { page, store } = workshop;
  return {
    new: {
      label: 'New NPC pack',
      async run() {
        if (!(await store.mayDiscard('Discard unsaved changes and start a new NPC pack?'))) return;
        await loadProject(workshop, session, newNpcProject());
      },
    },
    open: {
      label: 'Open project…',
      run: () => files.open('Discard unsaved changes and open another project?'),
    },
    save: {
      label: 'Save project…',
      keys: ['Ctrl S'],
      async run() {
        const text = JSON.stringify(readNpcProjectDraft(workshop.project, workshop), null, 2);
        const saved = await files.save(text, 'npc-project.zbnpcs');
        if (saved) page.note(saved.downloaded ? 'Project downloaded.' : `Saved ${saved.name}`);
      },
    },
    'package-json': packageJsonAction(page, store),
    ...whileEditing(session, {
      export: {
        label: 'Export addon folder…',
        icon: Package,
        why: exportReadiness(workshop),
        async run() {
          const project = validateNpcProject(workshop.project, workshop);
          const items = project.npcs.flatMap(({ equipment }) => equipment);
          const exported = await files.export(JSON.stringify(declareItemOwners(project, items)));
          if (exported)
            page.note(`Exported to ${exported.path}. Install the folder in addons and restart the game.`);
        },
      },
    }),
    workspaces: {
      label: 'Choose workspace…',
      run: () => store.leave('Leave this workspace and discard unsaved changes?'),
    },
  };
}
