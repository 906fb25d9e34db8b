import { type CharacterDefinition, isGenericHumanoid } from '#content/characters/characterModels.ts';
import {
  HUMANOID_JOINTS,
  type HumanoidJoint,
  suggestHumanoidBones,
} from '#content/characters/humanoidBones.ts';
import { sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import { Bone, type Object3D } from '#scene/three.ts';

/** Nodes by semantic joint name. The record has no prototype. */
export type CharacterBones = Readonly<Record<string, Object3D | undefined>>;

type RigDefinition = Pick<CharacterDefinition, 'rig' | 'bones'>;

export function characterBones(scene: Object3D, definition: RigDefinition = {}): CharacterBones {
  const nodes: Record<string, Object3D | undefined> = Object.create(null);
  const bones = new Map<string, Bone>();
  scene.traverse((node) => {
    if (node.name) nodes[node.name] = node;
    if (node instanceof Bone) bones.set(node.name, node);
  });
  if (!isGenericHumanoid(definition)) return nodes;
  const names = suggestHumanoidBones([...bones.keys()], loadedNames(scene, definition.bones ?? {}));
  const joints: Record<string, Object3D | undefined> = Object.create(null);
  for (const [joint, name] of Object.entries(names)) joints[joint] = bones.get(name);
  // A pelvis that served as both root and hip would receive crouch and ragdoll moves twice.
  joints.Body ??= scene;
  return joints;
}

/** Overrides may spell a bone as the file does ("thigh.L") or as the loader renamed it ("thighL"). */
function loadedNames(scene: Object3D, overrides: Readonly<Record<string, string>>): Record<string, string> {
  const bones = sceneObjects(scene).filter(({ node }) => node instanceof Bone);
  return Object.fromEntries(
    Object.entries(overrides).map(([joint, wanted]) => [
      joint,
      bones.find(({ name }) => name === wanted)?.node.name ?? wanted,
    ]),
  );
}

/** The joints that map to no bone, or to a bone that an earlier joint has taken. */
export function missingHumanoidJoints(scene: Object3D, definition: RigDefinition = {}): HumanoidJoint[] {
  const bones = characterBones(scene, { ...definition, rig: 'humanoid-v1' });
  const taken = new Set<Object3D>();
  return HUMANOID_JOINTS.filter((joint) => {
    const bone = bones[joint];
    if (!(bone instanceof Bone) || taken.has(bone)) return true;
    taken.add(bone);
    return false;
  });
}
