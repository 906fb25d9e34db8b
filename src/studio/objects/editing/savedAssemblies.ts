import type { AssemblyEntry } from '#content/projects/objects/objectProject.ts';
import { validateObjectProject } from '#content/projects/objects/readObjectProject.ts';
import { assert } from '#core/checks.ts';
import { fieldsOf, textOf } from '#core/plainData.ts';
import type { ObjectWorkshop } from '../objectWorkshop.ts';

export const assemblyOptions = ({ project }: ObjectWorkshop) =>
  (project.assemblies ?? []).map((entry) => {
    const { id, definition } = fieldsOf(entry);
    return { value: textOf(id), label: textOf(fieldsOf(definition).label) || 'Untitled' };
  });

/** The index of the chosen assembly; the first when that no longer exists. */
export const chosenAssembly = (workshop: ObjectWorkshop): number =>
  Math.max(
    0,
    assemblyOptions(workshop).findIndex(({ value }) => value === workshop.choices.assembly),
  );

export function saveAssembly(workshop: ObjectWorkshop, entry: AssemblyEntry): void {
  const { project, store, readOptions } = workshop;
  const { assemblies = [] } = project;
  assert(
    assemblies.every(({ id }) => id !== entry.id),
    'Choose a new assembly ID; existing assemblies are not overwritten',
  );
  store.replace(validateObjectProject({ ...project, assemblies: [...assemblies, entry] }, readOptions));
  workshop.choices.assembly = entry.id;
  workshop.page.note('Assembly saved in this pack. Save the project or export the addon to keep it.');
}

export function removeAssembly(workshop: ObjectWorkshop): void {
  const { project, store } = workshop;
  if (!project.assemblies?.length) return;
  store.replace({ ...project, assemblies: project.assemblies.toSpliced(chosenAssembly(workshop), 1) });
}
