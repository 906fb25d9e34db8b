// Edits of the pack's objects: apply, select, add, remove, undo.
import { type AuthoredObject, objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { partState } from '#content/documents/assemblyCheck.ts';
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

/** The assembly parts with this model, or without one. A draft's assemblies may hold anything. */
const partsWith = (
  { assemblies = [] }: ObjectProject,
  model: string | undefined,
): Record<string, unknown>[] =>
  assemblies
    .flatMap((entry) => fieldsOf(fieldsOf(entry).definition).parts)
    .map((part) => fieldsOf(part))
    .filter(({ definition }) => fieldsOf(definition).model === model);

export function assertModelUnused({ project, current }: ObjectWorkshop): void {
  assert(
    partsWith(project, localModelId(textOf(current.id))).length === 0,
    'Remove saved assemblies using this model before removing the model or its object',
  );
}

/** What was changed in the test room, besides what follows from the object's settings, such as whether a lamp starts on. */
function changedState(state: unknown, definition: AuthoredObject): Record<string, unknown> {
  const initial = fieldsOf(partState({}, objectDefinition(definition)));
  const isChanged = ([key, value]: [string, unknown]) => key !== 'health' && value !== initial[key];
  return Object.fromEntries(Object.entries(fieldsOf(state)).filter(isChanged));
}

/**
 * The project with another entry in the selected one's place. The assembly parts that are still copies of the object
 * change with it; one that was saved with other settings keeps them.
 */
export function withChangedObject(workshop: ObjectWorkshop, entry: ObjectEntry): ObjectProject {
  const { current } = workshop;
  const project = cloneData(workshop.projectWith(entry));
  const isCurrent = (definition: unknown): boolean => sameData(definition, current.definition);
  // Without an imported model, only its settings tell which object a part is a copy of.
  const isUnique = workshop.project.objects.filter(({ definition }) => isCurrent(definition)).length === 1;
  for (const part of partsWith(project, current.model && localModelId(textOf(current.id)))) {
    const { model: _model, ...copy } = fieldsOf(part.definition);
    const isCopy = isCurrent(copy);
    if (!current.model && !(isCopy && isUnique)) continue;
    const definition = isCopy ? entry.definition : copy;
    part.definition = { ...definition, ...(entry.model && { model: localModelId(entry.id) }) };
    if (isCopy) part.state = changedState(part.state, current.definition);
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
  if (workshop.testing) return;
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
  if (workshop.testing || project.objects.length === 1) return;
  assertModelUnused(workshop);
  // So that undo brings the object back with its unapplied edits.
  store.project = workshop.projectWithDraft();
  workshop.commit({ ...project, objects: project.objects.toSpliced(selected, 1) }, selected - 1);
}

/** Unapplied edits stay in the form while their object exists, and otherwise come back with it as draft fields. */
export function stepHistory(workshop: ObjectWorkshop, direction: 'undo' | 'redo'): void {
  if (workshop.testing) return;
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
