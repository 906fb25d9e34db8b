// The imported model of a project's object.
import {
  type ObjectModelDefinition,
  objectModelDefinition,
} from '#content/definitions/objects/objectModels.ts';
import { type GltfJson, inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { decodeBase64 } from '#core/base64.ts';
import { assert, isWithin } from '#core/checks.ts';
import { fieldsOf } from '#core/plainData.ts';
import { MAX_MODEL_LENGTH, type ModelInspector } from '../embeddedModel.ts';

export type ModelPlacement = Pick<ObjectModelDefinition, 'scale' | 'rotation' | 'offset'>;

export interface EmbeddedObjectModel extends ModelPlacement {
  /** The GLB file as base64. */
  readonly data: string;
  /** The imported file's name. */
  readonly name?: string;
}

export const INVALID_MODEL = 'Choose a self-contained GLB up to 40 MiB';
export const MODELS_TOO_LARGE = 'Object pack model data exceeds 80 MiB';

/**
 * An empty `skins` list counts as having none.
 */
export const hasSkins = ({ skins }: GltfJson): boolean => Array.isArray(skins) && skins.length > 0;

function decode(data: string): Uint8Array<ArrayBuffer> {
  // Text can use only permitted characters and still be malformed base64, so a failed decode gets
  // a clear message and keeps the original error as its cause.
  try {
    return decodeBase64(data);
  } catch (cause) {
    throw new Error('Invalid GLB base64 data', { cause });
  }
}

function readModel(model: unknown): { bytes: Uint8Array<ArrayBuffer>; description: GltfJson } {
  const { data } = fieldsOf(model);
  // Length and characters are checked before decoding, so an oversized text costs no decoding. The
  // limit applies to the base64 text, which is about a third longer than the file.
  assert(
    typeof data === 'string' && isWithin(data.length, 1, MAX_MODEL_LENGTH) && !/[^A-Za-z0-9+/=-]/.test(data),
    INVALID_MODEL,
  );
  const bytes = decode(data);
  // The inspection takes the whole underlying buffer, so the decoded bytes must fill it from start
  // to end.
  const description = inspectSelfContainedGlb(bytes.buffer);
  assert(!hasSkins(description), 'Import a rigid GLB without character skins');
  return { bytes, description };
}

/** Decodes a model and checks that it is a self-contained, rigid GLB. */
export const objectModelBytes = (model: unknown): Uint8Array<ArrayBuffer> => readModel(model).bytes;

export const inspectObjectModel: ModelInspector = (model) => readModel(model).description;

/** Validates a model's scale, rotation and offset, and applies their defaults. */
export function modelPlacement(model: unknown): ModelPlacement {
  // The model goes through the full definition check to reuse its rules. The version and URL come
  // after the spread and override any in the input; they only complete the definition, and neither
  // is returned.
  const { scale, rotation, offset } = objectModelDefinition({
    ...fieldsOf(model),
    apiVersion: 1,
    url: '.glb',
  });
  return { scale, rotation, offset };
}
