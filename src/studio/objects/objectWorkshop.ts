import { creatorAssets } from '#content/documents/creatorProps.ts';
import { cachedModelInspector } from '#content/projects/embeddedModel.ts';
import { inspectObjectModel } from '#content/projects/objects/objectModel.ts';
import type { ObjectPresetId } from '#content/projects/objects/objectPresets.ts';
import {
  newObjectProject,
  type ObjectEntry,
  type ObjectProject,
} from '#content/projects/objects/objectProject.ts';
import { type ObjectWorkflow, objectWorkflow } from '#content/projects/objects/objectWorkflow.ts';
import { assert } from '#core/checks.ts';
import { sameData } from '#core/plainData.ts';
import { BASE_SOURCE } from '#game/sandbox/catalog/spawnEntry.ts';
import { StudioPage } from '#studio/shared/page/studioPage.ts';
import { hasShell } from '#studio/shared/project/projectFiles.ts';
import { ProjectStore } from '#studio/shared/project/projectStore.ts';
import { editForm } from './form/editForm.ts';
import {
  captureObjectDraftFields,
  type ObjectForm,
  populateObjectFields,
  restoreObjectDraftFields,
} from './form/objectForm.ts';
import { ObjectPreview } from './preview/objectPreview.ts';

export const blankProject = (): ObjectProject => ({ ...newObjectProject(), packageConfigured: false });

/** The Object Workshop's state while editing. It needs no page. */
export class ObjectWorkshop {
  readonly page = new StudioPage();
  /** Its project is replaced, never changed in place. */
  readonly store = new ProjectStore(this.page, blankProject(), { steps: 100 });
  readonly preview = new ObjectPreview();
  /**
   * For the project readers: decodes each model once. The pack of an installed model may have changed or gone; another can
   * be chosen then.
   */
  readonly readOptions = { inspectModel: cachedModelInspector(inspectObjectModel), findAsset: () => ({}) };

  /** The installed models to choose from, sorted by label. */
  readonly installedModels = creatorAssets()
    .map(({ id, creator, package: pack = BASE_SOURCE.sourceLabel }) => ({
      value: id,
      label: `${creator.label} · ${pack}`,
    }))
    .sort((one, other) => one.label.localeCompare(other.label));

  selected = 0;
  form: ObjectForm = populateObjectFields(this.current);
  /** The form holds unapplied edits. */
  fieldsDirty = false;
  /** The project lacks some of them, even as draft fields. */
  fieldsUnsaved = false;
  /** The ids of the fields edited since the last commit. Only these edits are newer than what can be redone. */
  readonly recentlyEdited = new Set<string>();
  testing = false;
  savedOnce = false;
  /** The store's revisions at the last test and the last export. */
  testedRevision = -1;
  exportedRevision = -1;
  /** The ids of the controls that the last added preset points out. */
  highlighted: readonly string[] = [];
  /** The choices in the library's lists, which are no edits. */
  readonly choices = { preset: 'switch-lamp' as ObjectPresetId, asset: '', assembly: '' };
  /** Decided once for a run of edits of Health, whose digits may pass through the starting health. */
  #startsAtFullHealth: boolean | undefined;
  #workflow: { readonly key: string; readonly value: ObjectWorkflow } | undefined;

  get project(): ObjectProject {
    return this.store.project;
  }

  get current(): ObjectEntry {
    const entry = this.project.objects[this.selected];
    assert(entry, 'The project has no object');
    return entry;
  }

  /** Cached, because every button asks for it at every redraw. */
  get workflow(): ObjectWorkflow {
    const { selected, testing, fieldsDirty, store } = this;
    const { revision, dirty, history } = store;
    const state = {
      selected,
      testing,
      fieldsDirty,
      dirty,
      native: hasShell(),
      saved: this.savedOnce,
      tested: this.testedRevision === revision,
      exported: this.exportedRevision === revision,
      historyLength: history.undoSteps,
      futureLength: history.redoSteps,
    };
    const key = JSON.stringify([revision, state]);
    if (this.#workflow?.key !== key)
      this.#workflow = { key, value: objectWorkflow({ ...state, project: this.project }) };
    return this.#workflow.value;
  }

  /** Records an edit of the form, which reaches the project with Apply. */
  setFields(edit: Partial<ObjectForm>): void {
    if (this.testing) return;
    const { form } = this;
    const health = edit['object-health'];
    const edited = editForm(form, edit, this.current.model !== undefined);
    if (health === undefined) this.#startsAtFullHealth = undefined;
    else {
      this.#startsAtFullHealth ??= form['initial-health'] === form['object-health'];
      if (this.#startsAtFullHealth) edited['initial-health'] = health;
    }
    for (const [id, value] of Object.entries(edited)) {
      if (value !== form[id as keyof ObjectForm]) this.recentlyEdited.add(id);
    }
    this.showForm(edited);
    this.page.forgetFailure();
    this.page.redraw();
  }

  /** Shows a form that may differ from the selected entry. */
  showForm(form: ObjectForm): void {
    const { draftFields } = this.current;
    const applied = populateObjectFields(this.current);
    this.form = form;
    this.fieldsDirty = draftFields !== undefined || !sameData(form, applied);
    this.fieldsUnsaved = !sameData(form, restoreObjectDraftFields(applied, draftFields));
  }

  /** The project with another entry in the selected one's place. */
  projectWith(entry: ObjectEntry): ObjectProject {
    return { ...this.project, objects: this.project.objects.with(this.selected, entry) };
  }

  /** The project with the unapplied edits, if any, kept as the selected entry's draft fields. */
  projectWithDraft(): ObjectProject {
    if (!this.fieldsDirty) return this.project;
    return this.projectWith({ ...this.current, draftFields: captureObjectDraftFields(this.form) });
  }

  /** Takes another project as one undo step, and shows it. */
  commit(project: ObjectProject, selected = this.selected): void {
    this.store.replace(project);
    this.recentlyEdited.clear();
    this.select(selected);
  }

  /** Fills the form and the preview from an entry. A model that fails to load shows in the status line. */
  select(index: number): void {
    this.selected = Math.max(0, Math.min(index, this.project.objects.length - 1));
    const { current } = this;
    this.showForm(restoreObjectDraftFields(populateObjectFields(current), current.draftFields));
    this.#startsAtFullHealth = undefined;
    void this.page.report(() => this.preview.show(current));
  }
}
