/*
 * Runs a conversion as one fixed sequence and gathers its report. Inspection comes first, so a
 * missing file ends the work before any geometry, texture or clip is decoded. Geometry, materials
 * and animations are then derived from one parsed model, and the writer joins them into the
 * buffer. Each step's warnings are appended in the order of the steps, and the counts in the
 * report are taken from the data that was written.
 */
import { assert } from '#core/checks.ts';
import type { SourceFiles } from '../sourceGma.ts';
import { gltfMaterials } from './gltfMaterials.ts';
import { companionPaths, inspectSourceModel, type SourceModelInspection } from './inspectSourceModel.ts';
import { modelData, type SourceBone, type SourceModelData } from './modelData.ts';
import { modelMaterials } from './modelMaterials.ts';
import { type AnimationOptions, type SkippedAnimation, sourceAnimations } from './sourceAnimations.ts';
import { sourceGeometry } from './sourceGeometry.ts';
import { writeSourceGlb } from './writeSourceGlb.ts';

/**
 * Replaces the plain bone names of the inspection with pairs, so a caller can match a GLB node to
 * the bone it came from.
 */
export interface SourceModelReport extends Omit<SourceModelInspection, 'bones'> {
  readonly bones: readonly Pick<SourceBone, 'name' | 'originalName'>[];
  readonly vertices: number;
  readonly triangles: number;
  /** The names of the GLB's clips. */
  readonly animations: readonly string[];
  readonly skippedAnimations: readonly SkippedAnimation[];
  readonly bytes: number;
}

/** Converts a model of an addon archive to a self-contained GLB with its skeleton, clips and textures. */
export async function convertSourceModel(
  files: SourceFiles,
  modelPath: string,
  options: AnimationOptions = {},
): Promise<{ buffer: ArrayBuffer; report: SourceModelReport }> {
  const inspection = inspectSourceModel(files, modelPath);
  const { path, missing } = inspection;
  assert(missing.length === 0, `Missing Source dependencies: ${missing.map((file) => file.path).join(', ')}`);
  // The empty array only satisfies the type: inspection has already established that the model,
  // its companions and its textures are present.
  const read = (file: string): Uint8Array => files.get(file) ?? new Uint8Array();

  const model = modelData(read(path), path);
  assert(model.bones.length > 0, 'Choose a skinned character model with a skeleton');
  const [vvd, vtx] = companionPaths(path);
  const geometry = sourceGeometry(model, read(vvd), read(vtx));
  const { materials, images, warnings } = await gltfMaterials(modelMaterials(files, model), read);
  // Meshes name a skin column. It is resolved here, so the writer gets direct indices into
  // `materials`.
  const primitives = geometry.primitives.map(({ material: column, indices }) => {
    const material = defaultSkinMaterial(model, column);
    // Table entries are signed 16-bit numbers from the file and can be negative or too large.
    assert(material >= 0 && material < materials.length, 'Model references an invalid material');
    return { material, indices };
  });
  const animations = sourceAnimations(files, path, model, options);
  const variantNotices = geometry.variants
    .filter(({ count }) => count > 1)
    .map(
      ({ name, count }) =>
        `${name}: default body variant imported; ${count - 1} alternate variants are not included.`,
    );

  // The spread keeps the vertex data and replaces only the primitives with the resolved ones.
  const buffer = writeSourceGlb(model, { ...geometry, primitives }, materials, images, animations.clips);
  const report: SourceModelReport = {
    ...inspection,
    bones: model.bones.map(({ name, originalName }) => ({ name, originalName })),
    warnings: [...inspection.warnings, ...warnings, ...animations.warnings, ...variantNotices],
    vertices: geometry.positions.length / 3,
    triangles: primitives.reduce((sum, { indices }) => sum + indices.length / 3, 0),
    animations: animations.clips.map((clip) => clip.name),
    skippedAnimations: animations.skipped,
    bytes: buffer.byteLength,
  };
  return { buffer, report };
}

/** A mesh's material is a column of the skin table, whose first row is the default skin. */
function defaultSkinMaterial({ reader }: SourceModelData, column: number): number {
  const [columns, table] = [reader.i32(220), reader.i32(228)];
  // With 2 columns and a first row of [1, 0], column 0 reads entry 0 and gives material 1. A
  // column outside the table, as in a model with no skin columns, is used as the material index
  // itself.
  return column >= 0 && column < columns ? reader.i16(table + column * 2) : column;
}
