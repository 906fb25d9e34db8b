// The Studio's whole map import: geometry, then textures, then doors.
import { parse } from 'node:path';
import { serializeDocument } from '#content/documents/documentText.ts';
import { convertSourceDoors, sourceDoorReplacements } from '#content/documents/sourceDoors.ts';
import type { OpenedFile } from '#content/projects/studioBridge.ts';
import { BSP_LIMIT } from '#content/source/maps/bspFile.ts';
import { IMPORT_WARNINGS, type ImportedMap } from '#content/source/maps/importReport.ts';
import { importSourceBsp } from '#content/source/maps/importSourceBsp.ts';
import { MAP_LIMIT } from '../mapText.ts';
import { checkText, readWithin } from '../sizeLimit.ts';
import { fitImportedDoors } from './fitImportedDoors.ts';
import type { ImportJob } from './importInWorker.ts';
import { applySourceMaterials } from './sourceMaterials.ts';

const DOOR_WARNING =
  'Supported upright rotating brush doors use engine hinges; known missing prop doors use editable generic replacements with estimated dimensions. Sliding doors/lifts and other Source entity behavior remain unsupported.';

/** Returns the text of a valid map document, and a file name to suggest for it. */
export async function importMap({ path, roots, stockFolder }: ImportJob): Promise<OpenedFile> {
  // The limit applies to reading, so an oversized file is refused before any parsing.
  const bytes = await readWithin(path, { bytes: BSP_LIMIT, message: 'BSP exceeds the 128 MiB import limit' });
  const stem = parse(path).name;
  // An undefined id leaves the choice to `importSourceBsp`. The label keeps the characters that
  // the id loses, up to a length of 128.
  const { document } = importSourceBsp(bytes, { id: mapId(stem), label: stem.slice(0, 128) });
  await applySourceMaterials(document, bytes, { roots, stockFolder });
  convertDoors(document);
  const text = serializeDocument(document);
  // Embedded images and geometry add up only in the final text, so its size can't be checked
  // earlier.
  checkText(text, MAP_LIMIT);
  return { text, name: `${stem}.zbm` };
}

/** Ids begin with an ASCII letter or digit. Of some names, nothing is left. */
const mapId = (name: string): string | undefined =>
  name
    .replace(/[^\w.-]/g, '-')
    .replace(/^[^a-z0-9]+/i, '')
    .slice(0, 100) || undefined;

/**
 * Turns the map's doors into door objects and records the outcome in the import report. It changes
 * the document in place.
 */
function convertDoors(document: ImportedMap): void {
  const report = document.data.importReport;
  // The properties are evaluated from top to bottom, and that order matters: `fitImportedDoors`
  // looks only at doors that are in the document when it runs, so it must come after both
  // conversions.
  report.doorConversion = {
    ...convertSourceDoors(document),
    genericReplacements: sourceDoorReplacements(document),
    fit: fitImportedDoors(document),
  };
  // The geometry import's two door warnings no longer hold after the conversion, so one new
  // sentence replaces them. The remaining warnings keep their order.
  const outdated: string[] = [IMPORT_WARNINGS.brushEntities, IMPORT_WARNINGS.propDoors];
  report.warnings = [...report.warnings.filter((text) => !outdated.includes(text)), DOOR_WARNING];
}
