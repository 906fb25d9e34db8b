import { type CharacterDefinition, isGenericHumanoid } from '#content/characters/characterModels.ts';
import {
  type HumanoidJoint,
  jointsWithoutBone,
  suggestHumanoidBones,
} from '#content/characters/humanoidBones.ts';
import { sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import { Bone, type Object3D } from '#scene/three.ts';

/** Nodes by semantic joint name. The record has no prototype. */
export type CharacterBones = Readonly<Record<string, Object3D | undefined>>;

type RigDefinition = Pick<CharacterDefinition, 'rig' | 'bones'>;

export function characterBones(scene: Object3D, definition: RigDefinition = {}): CharacterBones {
  const nodes: Record<string, Object3D | undefined> = Object.create(null);
  if (isGenericHumanoid(definition)) {
    Object.assign(nodes, humanoidBones(scene, definition));
    // Some skeletons have no neck.
    nodes.Neck ??= nodes.Head;
    // A pelvis that served as both root and hip would receive crouch and ragdoll moves twice.
    nodes.Body ??= scene;
  } else {
    scene.traverse((node) => {
      if (node.name) nodes[node.name] = node;
    });
  }
  return nodes;
}

/** The bones that a skeleton has, by joint. */
function humanoidBones(scene: Object3D, { bones: assigned = {} }: RigDefinition): Record<string, Bone> {
  const bones = new Map<string, Bone>();
  scene.traverse((node) => {
    if (node instanceof Bone) bones.set(node.name, node);
  });
  const names = suggestHumanoidBones([...bones.keys()], loadedNames(scene, assigned));
  return Object.fromEntries(
    Object.entries(names).flatMap(([joint, name]) => {
      const bone = bones.get(name);
      return bone ? [[joint, bone]] : [];
    }),
  );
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
export const missingHumanoidJoints = (scene: Object3D, definition: RigDefinition = {}): HumanoidJoint[] =>
  jointsWithoutBone(humanoidBones(scene, definition));
