// Edits of the pack's objects: apply, select, add, remove, undo.
import { addObjectPreset } from '#content/projects/objects/addObjectPreset.ts';
import { OBJECT_PRESETS } from '#content/projects/objects/objectPresets.ts';
import {
  localModelId,
  type ObjectEntry,
  type ObjectProject,
  type ValidObjectProject,
} from '#content/projects/objects/objectProject.ts';
import { validateObjectProject } from '#content/projects/objects/readObjectProject.ts';
import { assert } from '#core/checks.ts';
import { cloneData, fieldsOf, sameData, textOf } from '#core/plainData.ts';
import { restoreObjectDraftFields, unappliedFields } from '../form/objectForm.ts';
import { readEntry } from '../form/readForm.ts';
import type { ObjectWorkshop } from '../objectWorkshop.ts';

/** The assembly parts that show an object's imported model. A draft's assemblies may hold anything. */
const partsShowing = ({ assemblies = [] }: ObjectProject, objectId: unknown): Record<string, unknown>[] =>
  assemblies
    .flatMap((entry) => fieldsOf(fieldsOf(entry).definition).parts)
    .map((part) => fieldsOf(part))
    .filter(({ definition }) => fieldsOf(definition).model === localModelId(textOf(objectId)));

export function assertModelUnused({ project, current }: ObjectWorkshop): void {
  assert(
    partsShowing(project, current.id).length === 0,
    'Remove saved assemblies using this model before removing the model or its object',
  );
}

/**
 * The project with another entry in the selected one's place. The assembly parts that are still copies of the object
 * change with it; one that was saved with other settings keeps them.
 */
export function withChangedObject(workshop: ObjectWorkshop, entry: ObjectEntry): ObjectProject {
  const { current } = workshop;
  const project = cloneData(workshop.projectWith(entry));
  for (const part of partsShowing(project, current.id)) {
    const { model: _model, ...copy } = fieldsOf(part.definition);
    const definition = sameData(copy, current.definition) ? entry.definition : copy;
    part.definition = { ...definition, model: localModelId(entry.id) };
  }
  return project;
}

/** Makes the form the selected object's definition. A failure changes nothing. */
export function apply(workshop: ObjectWorkshop): ValidObjectProject {
  assert(!workshop.testing, 'Return to editing before changing this object');
  const { form, current, readOptions } = workshop;
  const draft = withChangedObject(workshop, readEntry(form, current));
  const project = validateObjectProject(draft, readOptions);
  workshop.commit(project);
  workshop.page.note('Object settings applied. Enter the test room to try them.');
  return project;
}

export function applyPending(workshop: ObjectWorkshop): void {
  if (workshop.fieldsDirty) apply(workshop);
}

export function selectObject(workshop: ObjectWorkshop, index: number): void {
  if (workshop.testing || index === workshop.selected) return;
  applyPending(workshop);
  workshop.highlighted = [];
  workshop.select(index);
}

export function addPreset(workshop: ObjectWorkshop): void {
  applyPending(workshop);
  const { preset } = workshop.choices;
  const { project, selected, assembly } = addObjectPreset(workshop.project, preset, workshop.readOptions);
  const { label, configure, fields } = OBJECT_PRESETS[preset];
  workshop.commit(project, selected);
  workshop.highlighted = fields;
  const extra = assembly ? ' (both parts, plus a wired assembly under Saved assemblies)' : '';
  workshop.page.note(`Added ${label}${extra}. ${configure} Then Apply and Enter test room.`);
}

export function removeObject(workshop: ObjectWorkshop): void {
  const { project, selected, store } = workshop;
  assertModelUnused(workshop);
  // So that undo brings the object back with its unapplied edits.
  store.project = workshop.projectWithDraft();
  workshop.commit({ ...project, objects: project.objects.toSpliced(selected, 1) }, selected - 1);
}

/** Unapplied edits stay in the form while their object exists, and otherwise come back with it as draft fields. */
export function stepHistory(workshop: ObjectWorkshop, direction: 'undo' | 'redo'): void {
  const { store, current, selected, project } = workshop;
  const edits = unappliedFields(workshop.form, current);
  if (direction === 'redo') {
    for (const id of Object.keys(edits)) if (!workshop.recentlyEdited.has(id)) delete edits[id];
  }
  store.project = workshop.projectWithDraft();
  store[direction]();
  const { objects } = store.project;
  const byId = objects.findIndex(({ id }) => id === current.id);
  // With as many objects as before, it was only renamed.
  const index = byId < 0 && objects.length === project.objects.length ? selected : byId;
  workshop.select(index < 0 ? selected : index);
  if (index < 0 || Object.keys(edits).length === 0) return;
  workshop.showForm(restoreObjectDraftFields(workshop.form, edits));
}
