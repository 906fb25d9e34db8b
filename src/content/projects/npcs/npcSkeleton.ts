// Skeleton checks by name. The preview and the validator share them, so that what passes one passes the other.
import { PropertyBinding } from 'three';
import {
  HUMANOID_JOINTS,
  jointsWithoutBone,
  suggestHumanoidBones,
} from '#content/characters/humanoidBones.ts';

const ENGINE_NODES = [...HUMANOID_JOINTS, 'Body', 'LowerLegL_end', 'LowerLegR_end'];

/** What the glTF loader makes of a node's name: "thigh.L" becomes "thighL". */
const loadedName = (name: string): string => PropertyBinding.sanitizeNodeName(name);

/**
 * Maps joints to `boneNames`, which are spelled as in the model's file; an assignment may also use the loader's
 * spelling. `missing` lists the joints without a bone of their own.
 */
export function mapSkeleton(boneNames: readonly string[], assigned: Readonly<Record<string, string>>) {
  const overrides = Object.entries(assigned).map(([joint, wanted]) => [
    joint,
    boneNames.includes(wanted) ? wanted : boneNames.find((name) => loadedName(name) === wanted),
  ]);
  const bones = suggestHumanoidBones(boneNames, Object.fromEntries(overrides));
  return { bones: bones as Record<string, string>, missing: jointsWithoutBone(bones) };
}

/** Whether a model has every node that the stock clips animate. Clips find their nodes by the loader's names. */
export function fitsEngineClips(nodeNames: readonly string[]): boolean {
  const loaded = new Set(nodeNames.map(loadedName));
  return ENGINE_NODES.every((name) => loaded.has(name));
}
