// A GLB file kept inside a workshop project, as base64.
import { type GltfJson, inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { decodeBase64, encodeBase64 } from '#core/base64.ts';
import { need } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';

export interface EmbeddedModel {
  /** The file name shown to the user. */
  name: string;
  data: string;
}

const MIB = 1024 * 1024;
/** In base64 characters: for one model, and for all models of a project. */
const MAX_MODEL_LENGTH = 56 * MIB;
const MAX_MODELS_LENGTH = 80 * MIB;

export const embedModel = (name: string, bytes: Uint8Array): EmbeddedModel => ({
  name,
  data: encodeBase64(bytes),
});

const dataOf = (model: unknown): unknown => (isRecord(model) ? model.data : undefined);

/** Decodes a model and checks that it is self-contained. `invalid` is the message for missing or malformed data. */
export function readEmbeddedModel(
  model: unknown,
  invalid: string,
): { bytes: Uint8Array<ArrayBuffer>; description: GltfJson } {
  const data = dataOf(model);
  need(typeof data === 'string' && data.length <= MAX_MODEL_LENGTH, invalid);
  // A search, because an anchored pattern overflows the regex engine's stack on such long texts.
  const end = data.search(/[^A-Za-z0-9+/]/);
  need(end < 0 || ['=', '=='].includes(data.slice(end)), invalid);
  const bytes = decodeBase64(data);
  return { bytes, description: inspectSelfContainedGlb(bytes.buffer) };
}

/** Returns a function that adds up a project's models before they are decoded, and throws once they are too large. */
export function modelBudget(exceeded: string): (model: unknown) => void {
  let total = 0;
  return (model) => {
    const data = dataOf(model);
    if (typeof data === 'string') total += data.length;
    need(total <= MAX_MODELS_LENGTH, exceeded);
  };
}
