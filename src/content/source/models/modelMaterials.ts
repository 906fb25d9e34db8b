// Finds a model's material and texture files in an archive.
import { assert } from '#core/checks.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { SourceFiles } from '../sourceGma.ts';
import { type MaterialProperties, parseSourceMaterial } from '../sourceMaterial.ts';
import { collapseSeparators, sourcePath } from '../sourcePath.ts';
import { headerTable, recordString, type SourceModelData } from './modelData.ts';

export interface SourceMaterialRef {
  /** As the model stores it. */
  readonly name: string;
  /** The VMT file, which the archive may lack. */
  readonly path: string;
  /** Empty if the VMT is missing or malformed. */
  properties: MaterialProperties;
  /** The VTF file of the base texture. */
  texture: string | null;
  error: string | null;
}

export function modelMaterials(files: SourceFiles, { reader }: SourceModelData): SourceMaterialRef[] {
  const folders = headerTable(reader, 'textureFolders').map((entry) => reader.string(reader.i32(entry)));
  // Hundreds of textures can name one large file, which is parsed only once.
  const byPath = new Map<string, SourceMaterialRef>();
  return headerTable(reader, 'textures').map((record) => {
    const name = recordString(reader, record);
    assert(name !== '', 'The model has a material without a name');
    const path = findMaterial(files, folders, name);
    const material = byPath.get(path) ?? readMaterial(files, name, path);
    byPath.set(path, material);
    return { ...material, name };
  });
}

/** The first path that the archive holds, else the first safe one. Throws if no folder gives a safe path. */
function findMaterial(files: SourceFiles, folders: readonly string[], name: string): string {
  let first: string | undefined;
  let refusal: unknown;
  for (const folder of [...folders, '']) {
    try {
      // Real folders are often empty, or have leading, trailing or doubled separators.
      const path = materialPath(`${folder}/${name}`.replace(/^[\\/]+/, ''), '.vmt');
      if (files.has(path)) return path;
      first ??= path;
    } catch (error) {
      refusal ??= error;
    }
  }
  if (first === undefined) throw refusal;
  return first;
}

function readMaterial(files: SourceFiles, name: string, path: string): SourceMaterialRef {
  const material: SourceMaterialRef = { name, path, properties: {}, texture: null, error: null };
  const bytes = files.get(path);
  if (!bytes) return material;
  try {
    material.properties = parseSourceMaterial(new TextDecoder().decode(bytes)).properties;
    const texture = material.properties.$basetexture;
    // Names that begin with "_" are render targets, not files.
    if (typeof texture === 'string' && !texture.startsWith('_'))
      material.texture = materialPath(texture, '.vtf');
  } catch (error) {
    material.error = reasonOf(error);
  }
  return material;
}

function materialPath(name: string, extension: '.vmt' | '.vtf'): string {
  const path = sourcePath(collapseSeparators(name));
  return `${path.startsWith('materials/') ? '' : 'materials/'}${path}${path.endsWith(extension) ? '' : extension}`;
}
