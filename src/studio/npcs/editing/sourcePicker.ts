// Choosing a model file, and for a Source addon archive, one of its models.
import { convertSourceModel } from '#content/source/models/convertSourceModel.ts';
import { inspectSourceModel } from '#content/source/models/inspectSourceModel.ts';
import { readSourceGma } from '#content/source/sourceGma.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import type { NpcWorkshop, SourcePicker } from '../npcWorkshop.ts';
import { importBuffer, isArchive, readModelFile } from './model.ts';

/** Imports a GLB, or opens the picker for an archive. */
export async function openModelFile(workshop: NpcWorkshop, file: File): Promise<void> {
  const buffer = await readModelFile(file);
  if (!isArchive(file)) return importBuffer(workshop, buffer, file.name);
  const archive = readSourceGma(buffer);
  workshop.picker = { archive, search: '', models: [], chosen: undefined, report: '', incomplete: false };
  searchModels(workshop.picker, '');
}

/** Lists the models whose path contains `search`, and chooses the first. */
export function searchModels(picker: SourcePicker, search: string): void {
  picker.search = search;
  picker.models = picker.archive.models.filter((path) => path.includes(search.toLowerCase()));
  chooseModel(picker, picker.models[0]);
}

export function chooseModel(picker: SourcePicker, path: string | undefined): void {
  Object.assign(picker, { chosen: path, incomplete: false });
  if (path === undefined) {
    picker.report =
      picker.archive.models.length > 0 ? 'No model matches this search.' : 'This addon has no models.';
    return;
  }
  try {
    const { missing, warnings } = inspectSourceModel(picker.archive.files, path);
    picker.incomplete = missing.length > 0;
    picker.report =
      [...missing.map((file) => `Missing ${file.kind}: ${file.path}`), ...warnings].join('\n') ||
      'Required files found. Animation and material conversion will be checked during import.';
  } catch (failure) {
    picker.report = reasonOf(failure);
  }
}

export function closePicker(workshop: NpcWorkshop): void {
  workshop.picker = undefined;
}

async function convertChosen(workshop: NpcWorkshop): Promise<void> {
  const { picker, page } = workshop;
  if (picker?.chosen === undefined) return;
  const path = picker.chosen;
  picker.report = 'Converting…';
  page.note('Converting model, textures and animations…');
  try {
    const { buffer, report } = await convertSourceModel(picker.archive.files, path);
    // Escape closed the dialog meanwhile.
    if (workshop.picker !== picker) return page.note('Import cancelled.');
    await importBuffer(workshop, buffer, path.slice(path.lastIndexOf('/') + 1), report);
    closePicker(workshop);
    const count = report.warnings.length;
    if (count > 0) page.note(`Imported with ${count} notices. Open Model and appearance to review them.`);
  } catch (failure) {
    picker.report = reasonOf(failure);
    throw failure;
  }
}

export const pickerActions = (workshop: NpcWorkshop): ActionTable => ({
  'cancel-source': { label: 'Cancel', run: () => closePicker(workshop) },
  'convert-source': {
    label: 'Import selected model',
    why() {
      if (workshop.picker?.chosen === undefined) return 'Choose a model first';
      return workshop.picker.incomplete && 'The addon lacks files that this model needs';
    },
    run: () => convertChosen(workshop),
  },
});
