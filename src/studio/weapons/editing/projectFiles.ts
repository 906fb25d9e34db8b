// The project as a file: new, open, save and export, and its package details.
import { Package, Upload } from 'lucide';
import { declareItemOwners } from '#content/projects/itemOwners.ts';
import { packageMetadataStatus } from '#content/projects/packageDetails.ts';
import {
  readWeaponProjectDraft,
  validateWeaponProject,
} from '#content/projects/weapons/readWeaponProject.ts';
import type { WeaponProject } from '#content/projects/weapons/weaponProject.ts';
import { failureOf } from '#core/reasonOf.ts';
import { chooseFile } from '#studio/shared/forms/panels.tsx';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import { packageJsonAction } from '#studio/shared/project/projectActions.ts';
import { hasShell, ProjectFiles } from '#studio/shared/project/projectFiles.ts';
import { blankProject, type WeaponWorkshop } from '../weaponWorkshop.ts';
import { selectWeapon } from './weaponList.ts';

const DISCARD_QUESTION = 'Discard unsaved weapon project changes?';
const NO_SHELL = 'Export needs desktop Orrindel. In the browser, Save downloads the .zbweapons project.';

/** The project as compact JSON; throws if it could not be opened again. */
export const snapshot = ({ project }: WeaponWorkshop): string =>
  JSON.stringify(readWeaponProjectDraft(project));

export const createProjectFiles = (workshop: WeaponWorkshop): ProjectFiles =>
  new ProjectFiles(workshop.store, {
    kind: 'weapon',
    inputId: 'project-file',
    limitMiB: 64,
    tooLarge: 'Project exceeds 64 MiB',
    async onOpen(text, name) {
      workshop.store.load(readWeaponProjectDraft(JSON.parse(text)));
      await selectWeapon(workshop, 0);
      workshop.page.note(`Opened ${name}.`);
    },
  });

const whyNoExport = (project: WeaponProject, { inspectModel }: WeaponWorkshop): string | undefined =>
  packageMetadataStatus(project).reason ||
  failureOf(() => validateWeaponProject(project, { inspectModel })) ||
  (hasShell() ? undefined : NO_SHELL);

export function fileActions(workshop: WeaponWorkshop, files: ProjectFiles): ActionTable {
  const { page, store } = workshop;
  const exportProblem = (project: WeaponProject) => whyNoExport(project, workshop);
  return {
    new: {
      label: 'New weapon pack',
      async run() {
        if (!(await store.mayDiscard(DISCARD_QUESTION))) return;
        store.replace(blankProject());
        await selectWeapon(workshop, 0);
      },
    },
    open: { label: 'Open project…', run: () => files.open(DISCARD_QUESTION) },
    save: {
      label: 'Save project…',
      keys: ['Ctrl S'],
      async run() {
        const saved = await files.save(snapshot(workshop), `${workshop.project.id}.zbweapons`);
        if (saved) page.note('Weapon project saved.');
      },
    },
    import: { label: 'Import a GLB model...', icon: Upload, run: () => chooseFile('model-file') },
    'package-json': { ...packageJsonAction(page, store), label: 'Edit package JSON...' },
    export: {
      label: 'Export addon folder…',
      icon: Package,
      why: () => store.derived(exportProblem),
      async run() {
        const project = readWeaponProjectDraft(workshop.project);
        const ammo = project.weapons.map(({ definition }) => definition.ammo);
        const exported = await files.export(JSON.stringify(declareItemOwners(project, ammo)));
        if (!exported) return;
        page.note(
          `Exported ${exported.path}. Put it in addons/ (if it is not already there) and restart the game: Free Mode > Creator Tool > Weapons.`,
        );
      },
    },
    workspaces: { label: 'Choose workspace…', run: () => store.leave(DISCARD_QUESTION) },
  };
}
