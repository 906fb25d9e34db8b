import type { GltfJson } from '#content/definitions/selfContainedGlb.ts';
import { describedObjects } from '#content/definitions/vehicles/modelObjects.ts';
import { fieldsOf } from '#core/plainData.ts';
import { readEmbeddedModel } from '../embeddedModel.ts';

/** Reads an embedded model with `read`, and reports failures in this format's words. */
export function readNpcModel<Result>(
  model: unknown,
  read: (model: unknown, invalid: string) => Result,
): Result {
  try {
    return read(model, 'Choose a self-contained character GLB up to 40 MiB');
  } catch (failure) {
    const isBadBase64 = failure instanceof DOMException && failure.name === 'InvalidCharacterError';
    throw isBadBase64 ? new Error('The character model contains invalid base64 data') : failure;
  }
}

/** Decodes and checks an entry's model. */
export const npcModelBytes = (model: unknown): Uint8Array<ArrayBuffer> =>
  readNpcModel(model, readEmbeddedModel).bytes;

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** What a model's glTF JSON says about its skeleton and clips. */
export function describeNpcModel(description: GltfJson) {
  const skins = listOf(description.skins);
  const joints = new Set(skins.flatMap((skin) => listOf(fieldsOf(skin).joints)));
  const nodeNames = describedObjects(description).map(({ name }) => name);
  return {
    isSkinned: skins.length > 0,
    nodeNames,
    boneNames: nodeNames.filter((name, index) => name && joints.has(index)),
    // The loader numbers clips that have no name.
    clipNames: listOf(description.animations).map(
      (clip, index) => fieldsOf(clip).name || `animation_${index}`,
    ),
  };
}
