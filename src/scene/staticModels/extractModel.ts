// Converts the meshes of a model file into a placeable static model.
import type { SurfaceEffect } from '#content/stock/models.ts';
import type { SourceMaterial } from '#scene/modelFiles/sourceMaterial.ts';
import type { SourceMesh, SourceModel } from '#scene/modelFiles/sourceMesh.ts';
import type { Material } from '#scene/three.ts';
import { computeFootprint } from './footprint.ts';
import { type ModelMeasures, storedMeasures } from './modelMeasures.ts';
import { placedParts } from './modelParts.ts';
import type { ResolvedModelSettings } from './modelSettings.ts';
import { LazyRayGrid } from './rayGrid.ts';
import { stairTreads } from './stairTreads.ts';
import type { FootprintRect, ModelPart, ModelRayGrid, StaticModel } from './staticModel.ts';

/**
 * Groups the meshes by their shared material before placing them, so meshes that look the same end
 * up together. Measures stored in the file spare the geometry work at load; otherwise the parts
 * are built here, because the box and footprint are derived from them.
 */
export function extractModel(
  id: string,
  { meshes, extras }: SourceModel,
  settings: ResolvedModelSettings,
  sharedMaterial: (source: SourceMaterial) => Material,
): StaticModel {
  const byMaterial = new Map<Material, SourceMesh[]>();
  for (const mesh of meshes) {
    const material = sharedMaterial(mesh.material);
    const list = byMaterial.get(material);
    if (list) list.push(mesh);
    else byMaterial.set(material, [mesh]);
  }
  // Nothing is placed until this is called. With stored measures, that is the first time something
  // asks for `parts`.
  const extract = () => placedParts(byMaterial, settings.scale);
  const stored = storedMeasures(extras, settings);
  if (stored) return new ExtractedModel(id, settings, meshes, stored, () => extract().parts);

  const { parts, box } = extract();
  const footprint = settings.collide && meshes.length > 0 ? computeFootprint(parts, settings) : [];
  return new ExtractedModel(id, settings, meshes, { box, footprint }, () => parts);
}

/** Extracts its geometry lazily, when it is first rendered or raycast. */
class ExtractedModel implements StaticModel {
  readonly id: string;
  readonly size: StaticModel['size'];
  readonly footprint: readonly FootprintRect[];
  readonly ray: ModelRayGrid | undefined;
  readonly effect: SurfaceEffect;
  readonly foliage: boolean;
  readonly tris: number;
  readonly #extract: () => ModelPart[];
  #parts: ModelPart[] | undefined;

  constructor(
    id: string,
    { collide, effect, foliage, stairs }: ResolvedModelSettings,
    meshes: readonly SourceMesh[],
    { box, footprint }: ModelMeasures,
    extract: () => ModelPart[],
  ) {
    this.id = id;
    // Height counts from the ground at y = 0, not from `box.minY`: a body from 0.5 to 10.5 m is
    // 10.5 high.
    this.size = { w: box.maxX - box.minX, d: box.maxZ - box.minZ, h: box.maxY };
    // Treads are added here, after either source of the footprint, so neither may contain them
    // already.
    this.footprint = stairs ? [...footprint, ...stairTreads(stairs)] : footprint;
    // Handing over a function instead of the parts keeps this constructor from triggering the
    // extraction.
    this.ray = collide && meshes.length > 0 ? new LazyRayGrid(() => this.parts, box) : undefined;
    this.effect = effect;
    this.foliage = foliage;
    this.tris = meshes.reduce((sum, mesh) => sum + trianglesOf(mesh), 0);
    this.#extract = extract;
  }

  get parts(): ModelPart[] {
    this.#parts ??= this.#extract();
    return this.#parts;
  }
}

/**
 * Without an index, three floats make a corner and three corners a triangle: 108 floats give 36
 * corners, so 12 triangles.
 */
const trianglesOf = ({ index, position }: SourceMesh): number =>
  Math.floor((index?.length ?? position.length / 3) / 3);
