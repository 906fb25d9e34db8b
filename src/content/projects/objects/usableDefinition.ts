import { type ObjectDefinition, objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { fieldsOf } from '#core/plainData.ts';

/** A valid definition for showing a draft: every part of the draft that passes validation, and defaults for the rest. */
export function usableDefinition(draft: unknown): ObjectDefinition {
  let usable = objectDefinition({ label: 'Untitled', size: [1, 1, 1], color: 0xcccccc });
  const adopt = (change: object): void => {
    try {
      usable = objectDefinition({ ...usable, ...change });
    } catch {
      // The project's validation reports the problem.
    }
  };
  const { label, size, color, physics, components, asset, assetYaw, behavior } = fieldsOf(draft);
  for (const change of [{ label }, { size }, { color }, { physics }, { asset }, { assetYaw }]) adopt(change);
  for (const [name, settings] of Object.entries(fieldsOf(components))) {
    adopt({ components: { ...usable.components, [name]: settings } });
  }
  adopt({ behavior });
  return usable;
}
