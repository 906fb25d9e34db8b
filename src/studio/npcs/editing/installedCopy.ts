import {
  CHARACTER_MODELS,
  isCharacterModel,
  isGenericHumanoid,
} from '#content/characters/characterModels.ts';
import { inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { embedModel } from '#content/projects/embeddedModel.ts';
import type { NpcEntry } from '#content/projects/npcs/npcProject.ts';
import { assert } from '#core/checks.ts';
import { readAsset } from '#scene/modelFiles/assetFiles.ts';
import { MathUtils } from '#scene/three.ts';

/**
 * Returns the fields that give an entry its own copy of its installed character, so that the exported addon doesn't
 * depend on that character and the author may turn and re-animate it.
 */
export async function installedCopy(entry: NpcEntry): Promise<Partial<NpcEntry>> {
  const { modelId } = entry;
  const character = isCharacterModel(modelId) ? CHARACTER_MODELS[modelId] : undefined;
  assert(character, 'The selected installed character is unavailable.');
  const file = await readAsset(character.url).catch((cause) => {
    throw new Error('The selected installed character model could not load.', { cause });
  });
  const bytes = new Uint8Array(file);
  inspectSelfContainedGlb(bytes.buffer);
  const model = embedModel(`${modelId.replace(/[^\w-]/g, '-')}.glb`, bytes);
  if (!isGenericHumanoid(character)) return { model };

  // A package's humanoid may only work with the mapping and rotation that its author chose.
  const angle = (axis: 'yaw' | 'pitch' | 'roll'): number =>
    entry[axis] || Number(MathUtils.radToDeg(character[axis] ?? 0).toFixed(6));
  return {
    model,
    bones: { ...character.bones, ...entry.bones },
    animations: { ...character.animations, ...entry.animations },
    ...(character.animationSource === 'engine' && { animationSource: 'engine' }),
    yaw: angle('yaw'),
    pitch: angle('pitch'),
    roll: angle('roll'),
  };
}
