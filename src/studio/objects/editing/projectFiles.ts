// The project as a file: new, open, save and export.
import { creatorAsset } from '#content/documents/creatorProps.ts';
import type { ObjectProject } from '#content/projects/objects/objectProject.ts';
import {
  readObjectProjectDraft,
  validateObjectProject,
} from '#content/projects/objects/readObjectProject.ts';
import { packageMetadataStatus } from '#content/projects/packageDetails.ts';
import type { ProjectMetadata } from '#content/projects/projectMetadata.ts';
import { textOf } from '#core/plainData.ts';
import { failureOf } from '#core/reasonOf.ts';
import { applyPackageDetails } from '#studio/shared/project/packageJsonEditor.tsx';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { hasShell, ProjectFiles } from '#studio/shared/project/projectFiles.ts';
import { blankProject, type ObjectWorkshop } from '../objectWorkshop.ts';
import type { ObjectTestRoom } from '../testRoom/objectTestRoom.ts';
import { apply, applyPending } from './objectList.ts';

export const PROJECT_INPUT = 'object-file';
const DISCARD_QUESTION = 'Discard unsaved object project changes?';

export interface ObjectFiles extends FileOperations {
  setDetails(details: ProjectMetadata): void;
}

export function createObjectFiles(
  workshop: ObjectWorkshop,
  testRoom: Pick<ObjectTestRoom, 'leave'>,
): ObjectFiles {
  const { page, store, readOptions } = workshop;
  const exportOptions = { ...readOptions, findAsset: creatorAsset };
  const validationError = (project: ObjectProject) =>
    failureOf(() => validateObjectProject(project, exportOptions));
  const files = new ProjectFiles(store, {
    kind: 'object',
    inputId: PROJECT_INPUT,
    limitMiB: 96,
    tooLarge: 'Object project exceeds 96 MiB',
    onOpen(text, name) {
      const project = readObjectProjectDraft(JSON.parse(text), readOptions);
      testRoom.leave();
      Object.assign(workshop, { selected: 0, savedOnce: true, highlighted: [] });
      store.load(project);
      workshop.select(0);
      page.note(`Opened ${name}.`);
    },
  });

  page.drafts.add({
    label: 'the object settings',
    isEdited: () => workshop.fieldsUnsaved,
    apply: () => apply(workshop),
  });

  return {
    open: () => files.open(DISCARD_QUESTION),
    openFile: (file) => files.openFile(file),
    leave: () => store.leave(DISCARD_QUESTION),

    async startNew() {
      if (!(await files.mayStartNew(DISCARD_QUESTION))) return;
      testRoom.leave();
      workshop.highlighted = [];
      workshop.commit(blankProject(), 0);
      // The last message was about the previous pack.
      page.note('Ready');
    },

    setDetails(details) {
      const project = { ...store.project };
      applyPackageDetails(project, details);
      store.replace(readObjectProjectDraft(project, readOptions));
    },

    /** Settings that can't be applied are saved as draft fields. */
    async save() {
      const problem = failureOf(() => applyPending(workshop));
      if (problem) {
        workshop.commit(readObjectProjectDraft(workshop.projectWithDraft(), readOptions));
        page.note(`Saved an unfinished draft: ${problem}`);
      }
      const saved = await files.save({
        project() {
          const project = readObjectProjectDraft(workshop.projectWithDraft(), readOptions);
          // The shell indents the text itself, if the size limit allows.
          const text = JSON.stringify(project, null, hasShell() ? 0 : 2);
          return { text, name: `${textOf(project.id)}.zbobjects` };
        },
        message: ({ name, downloaded }) =>
          problem
            ? 'Unfinished draft saved. Correct unfinished settings and Apply before testing or exporting.'
            : `Object project ${downloaded ? `downloaded as ${name}` : 'saved'}. File > Open project reopens it.`,
      });
      if (saved) workshop.savedOnce = true;
      else if (problem) page.note(problem, true);
    },

    async export() {
      applyPending(workshop);
      const { revision } = store;
      const exported = await files.export(
        JSON.stringify(validateObjectProject(store.project, exportOptions)),
      );
      if (!exported) return;
      workshop.exportedRevision = revision;
      page.note(
        `Exported ${exported.path}. Put it in addons/ (if it is not already there) and restart the game; find it under Objects.`,
      );
    },

    exportReason() {
      const details = store.derived(packageMetadataStatus);
      if (!details.ok) return details.reason;
      if (workshop.fieldsDirty || store.project.objects.some(({ draftFields }) => draftFields)) {
        return 'Apply or correct unfinished object settings before exporting.';
      }
      return store.derived(validationError);
    },
  };
}
