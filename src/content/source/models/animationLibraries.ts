// A model can include other models for their animations, and those can include more.
import { assert } from '#core/checks.ts';
import type { SourceFiles } from '../sourceGma.ts';
import { collapseSeparators, sourcePath } from '../sourcePath.ts';
import { headerTable, modelData, recordString, type SourceModelData } from './modelData.ts';

interface AnimationLibrary {
  readonly path: string;
  /** Undefined if the archive lacks the file. */
  readonly model: SourceModelData | undefined;
}

const MAX_DEPTH = 8;
const MAX_FILES = 32;

/** Every model that the model at `path` includes, directly or not: depth first, each once. */
export function animationLibraries(
  files: SourceFiles,
  path: string,
  root: SourceModelData,
): AnimationLibrary[] {
  const known = new Set([path]);
  const libraries: AnimationLibrary[] = [];

  function enter(parent: SourceModelData, depth: number): void {
    assert(depth <= MAX_DEPTH && known.size <= MAX_FILES, 'Too many shared animation libraries');
    for (const included of includedModels(parent)) {
      if (known.has(included)) continue;
      known.add(included);
      const bytes = files.get(included);
      const model = bytes && modelData(bytes, included);
      libraries.push({ path: included, model });
      if (model) enter(model, depth + 1);
    }
  }

  enter(root, 0);
  return libraries;
}

function includedModels({ reader }: SourceModelData): string[] {
  return headerTable(reader, 'includedModels').map((record) => {
    const path = sourcePath(collapseSeparators(recordString(reader, record, 4)));
    return path.startsWith('models/') ? path : `models/${path}`;
  });
}
