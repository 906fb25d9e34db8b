/*
 * Reports on a model from its header and text files alone, so problems show before a costly
 * conversion starts. The model's own path gives the paths of its geometry, its tables give the
 * materials and included models, and whatever the archive lacks of these ends up in `missing`. A
 * faulty material becomes a warning here, while a missing or malformed model file throws.
 * `convertSourceModel` runs the same inspection and goes on only if nothing is missing.
 */
import { assert } from '#core/checks.ts';
import type { SourceFiles } from '../sourceGma.ts';
import { sourcePath } from '../sourcePath.ts';
import { animationLibraries } from './animationLibraries.ts';
import { modelData } from './modelData.ts';
import { modelMaterials, type SourceMaterialRef } from './modelMaterials.ts';

interface MissingFile {
  readonly path: string;
  readonly kind: 'geometry' | 'material' | 'texture' | 'animation';
}

export interface SourceModelInspection {
  readonly path: string;
  readonly label: string;
  /** Bone names as the model stores them. */
  readonly bones: readonly string[];
  /**
   * Not merged: a file that several materials need appears once for each of them.
   */
  readonly missing: readonly MissingFile[];
  readonly warnings: readonly string[];
  readonly materials: readonly Pick<SourceMaterialRef, 'name' | 'path' | 'texture'>[];
  /** The paths of all included animation models, whether the archive holds them or not. */
  readonly animationLibraries: readonly string[];
}

/**
 * Where the MDL header holds the number of rows in the skin table.
 */
const SKIN_FAMILY_COUNT_AT = 224;

/** The vertex file and the triangle file that belong to a model. */
export const companionPaths = (path: string): [vvd: string, vtx: string] => [
  `${path.slice(0, -4)}.vvd`,
  `${path.slice(0, -4)}.dx90.vtx`,
];

/** Lists what converting a model needs and the archive lacks. Cheap: it reads no geometry, texture or animation. */
export function inspectSourceModel(files: SourceFiles, modelPath: string): SourceModelInspection {
  assert(files instanceof Map, 'Choose a Source addon archive first');
  // Archive keys are normalized, so `Models\Test_Figure.mdl` has to become
  // `models/test_figure.mdl` before the lookup.
  const path = sourcePath(modelPath);
  const bytes = files.get(path);
  assert(bytes, `Model file is missing: ${path}`);
  const model = modelData(bytes, path);
  const materials = modelMaterials(files, model);
  const libraries = animationLibraries(files, path, model).map((library) => library.path);

  // Collects every dependency, present or not; the archive is consulted once, when the result is
  // built. The order here is the order of `missing`.
  const needed: MissingFile[] = companionPaths(path).map((file) => ({ path: file, kind: 'geometry' }));
  const warnings: string[] = [];
  for (const { path: file, texture, error } of materials) {
    needed.push({ path: file, kind: 'material' });
    // A material without a usable texture has null here, which is not a missing file.
    if (texture !== null) needed.push({ path: texture, kind: 'texture' });
    // Kept as a warning so that one faulty material does not hide the rest of the findings.
    if (error !== null) warnings.push(`${file}: ${error}`);
  }
  for (const file of libraries) needed.push({ path: file, kind: 'animation' });

  const skins = model.reader.i32(SKIN_FAMILY_COUNT_AT);
  if (skins > 1)
    warnings.push(`This model has ${skins} skins. The importer currently uses the default skin.`);
  warnings.push(
    'Source collision/ragdoll files and Lua behavior are not converted. Configure collision and behavior in NPC Workshop.',
  );
  // For `models/test_figure.mdl` the label is "test figure": the folder and extension go, and
  // underscores become spaces.
  return {
    path,
    label: path
      .slice(path.lastIndexOf('/') + 1)
      .replace(/\.mdl$/, '')
      .replaceAll('_', ' '),
    bones: model.bones.map((bone) => bone.originalName),
    missing: needed.filter((file) => !files.has(file.path)),
    warnings,
    materials: materials.map(({ name, path, texture }) => ({ name, path, texture })),
    animationLibraries: libraries,
  };
}
