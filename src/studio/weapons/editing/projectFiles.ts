// The project as a file: new, open, save and export.
import { declareItemOwners } from '#content/projects/itemOwners.ts';
import { packageMetadataStatus } from '#content/projects/packageDetails.ts';
import {
  readWeaponProjectDraft,
  validateWeaponProject,
} from '#content/projects/weapons/readWeaponProject.ts';
import type { WeaponProject } from '#content/projects/weapons/weaponProject.ts';
import { failureOf } from '#core/reasonOf.ts';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { hasShell, ProjectFiles } from '#studio/shared/project/projectFiles.ts';
import type { TestSession } from '#studio/shared/testRoom/testSession.ts';
import { blankProject, type WeaponWorkshop } from '../weaponWorkshop.ts';
import { selectWeapon } from './weaponList.ts';

export const PROJECT_INPUT = 'project-file';
const DISCARD_QUESTION = 'Discard unsaved weapon project changes?';
const NO_SHELL = 'Export needs desktop Orrindel. In the browser, Save downloads the .zbweapons project.';

/** The project as compact JSON; throws if it could not be opened again. */
export const snapshot = ({ project }: WeaponWorkshop): string =>
  JSON.stringify(readWeaponProjectDraft(project));

export function createWeaponFiles(
  workshop: WeaponWorkshop,
  session: Pick<TestSession, 'stop'>,
): FileOperations {
  const { page, store, readOptions } = workshop;
  const validationError = (project: WeaponProject) =>
    failureOf(() => validateWeaponProject(project, readOptions));
  const files = new ProjectFiles(store, {
    kind: 'weapon',
    inputId: PROJECT_INPUT,
    limitMiB: 64,
    tooLarge: 'Project exceeds 64 MiB',
    async onOpen(text, name) {
      const project = readWeaponProjectDraft(JSON.parse(text));
      session.stop();
      store.load(project);
      await selectWeapon(workshop, 0);
      page.note(`Opened ${name}.`);
    },
  });

  return {
    open: () => files.open(DISCARD_QUESTION),
    openFile: (file) => files.openFile(file),
    leave: () => store.leave(DISCARD_QUESTION),

    async startNew() {
      if (!(await files.mayStartNew(DISCARD_QUESTION))) return;
      session.stop();
      store.replace(blankProject());
      await selectWeapon(workshop, 0);
    },

    save: () =>
      files.save({
        project: () => ({ text: snapshot(workshop), name: `${store.project.id}.zbweapons` }),
        message: () => 'Weapon project saved.',
      }),

    async export() {
      const project = readWeaponProjectDraft(store.project);
      const ammo = project.weapons.map(({ definition }) => definition.ammo);
      const exported = await files.export(JSON.stringify(declareItemOwners(project, ammo)));
      if (!exported) return;
      page.note(
        `Exported ${exported.path}. Put it in addons/ (if it is not already there) and restart the game: Free Mode > Creator Tool > Weapons.`,
      );
    },

    exportReason: () =>
      store.derived(packageMetadataStatus).reason ||
      store.derived(validationError) ||
      (hasShell() ? undefined : NO_SHELL),
  };
}
