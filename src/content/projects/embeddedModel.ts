// A GLB file kept inside a workshop project, as base64.
import { type GltfJson, inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { decodeBase64, encodeBase64 } from '#core/base64.ts';
import { assert } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';

export interface EmbeddedModel {
  /** The file name shown to the user. */
  name: string;
  data: string;
}

const MIB = 1024 * 1024;
/** In base64 characters: for one model, and for all models of a project. */
export const MAX_MODEL_LENGTH = 56 * MIB;
const MAX_MODELS_LENGTH = 80 * MIB;

export const embedModel = (name: string, bytes: Uint8Array): EmbeddedModel => ({
  name,
  data: encodeBase64(bytes),
});

/**
 * Whether a model is another version of the file that it replaces, and so is placed like it. The same version again is
 * placed anew.
 */
export const isOtherVersion = (
  old: Partial<EmbeddedModel> | null | undefined,
  { name, data }: EmbeddedModel,
): boolean => old?.name === name && old.data !== data;

/** Versions of a model whose lengths differ by this factor were saved in other units. */
const OTHER_UNITS = 5;

/** `ratio` is that of the lengths of two versions of a model. */
export const isInOtherUnits = (ratio: number): boolean => ratio > OTHER_UNITS || ratio < 1 / OTHER_UNITS;

const dataOf = (model: unknown): unknown => (isRecord(model) ? model.data : undefined);

/** Decodes a model and checks that it is self-contained. `invalid` is the message for missing or malformed data. */
export function readEmbeddedModel(
  model: unknown,
  invalid: string,
): { bytes: Uint8Array<ArrayBuffer>; description: GltfJson } {
  const data = dataOf(model);
  assert(typeof data === 'string' && data.length <= MAX_MODEL_LENGTH, invalid);
  // A search, because an anchored pattern overflows the regex engine's stack on such long texts.
  const end = data.search(/[^A-Za-z0-9+/]/);
  assert(end < 0 || ['=', '=='].includes(data.slice(end)), invalid);
  const bytes = decodeBase64(data);
  return { bytes, description: inspectSelfContainedGlb(bytes.buffer) };
}

/** Returns a model's glTF JSON after the checks of `readEmbeddedModel`. */
export type ModelInspector = (model: unknown, invalid: string) => GltfJson;

export const inspectEmbeddedModel: ModelInspector = (model, invalid) =>
  readEmbeddedModel(model, invalid).description;

/**
 * An inspector for editors, which validate after every edit: it decodes each content once. It keeps the results, failures
 * included, for the most recently used models, up to two projects' worth.
 */
export function cachedModelInspector(inspect = inspectEmbeddedModel): ModelInspector {
  const results = new Map<string, { description: GltfJson } | { failure: unknown }>();
  let length = 0;
  return (model, invalid) => {
    const data = dataOf(model);
    assert(typeof data === 'string', invalid);
    let result = results.get(data);
    if (result) results.delete(data);
    else {
      try {
        result = { description: inspect(model, invalid) };
      } catch (failure) {
        result = { failure };
      }
      length += data.length;
    }
    results.set(data, result);
    for (const oldest of results.keys()) {
      if (length <= 2 * MAX_MODELS_LENGTH) break;
      results.delete(oldest);
      length -= oldest.length;
    }
    if ('failure' in result) throw result.failure;
    return result.description;
  };
}

/** Returns a function that adds up a project's models before they are decoded, and throws once they are too large. */
export function modelBudget(exceeded: string): (model: unknown) => void {
  let total = 0;
  return (model) => {
    const data = dataOf(model);
    if (typeof data === 'string') total += data.length;
    assert(total <= MAX_MODELS_LENGTH, exceeded);
  };
}
