// Writes a skinned, animated character as a binary glTF.
import {
  type Accessor,
  Document,
  type GLTF,
  type Node,
  NodeIO,
  type Primitive,
  VertexLayout,
} from '@gltf-transform/core';
import { bindPositionOf, JOINTS, type Joint, parentOf } from '#client/models/characters/figure/joints.ts';
import { V } from '#core/vector.ts';
import { type BufferGeometry, Color, Matrix4 } from '#scene/three.ts';
import type { BodyPart } from './bodyParts.ts';
import type { RecordedClip } from './recordClip.ts';

/** Metres per unit of the file, and metres by which the game raises the model. */
interface Placement {
  readonly scale: number;
  readonly floorOffset: number;
}
type Bones = Readonly<Record<Joint, Node>>;

/**
 * Bones and motion stay in metres while the mesh is in file units; the armature's scale and the
 * inverse bind matrices convert between them. Bones come first, because the skin and the animation
 * channels point at the nodes from `addBones`.
 */
export function encodeCharacter(
  placement: Placement,
  parts: readonly BodyPart[],
  clips: ReadonlyMap<string, RecordedClip>,
): Promise<Uint8Array> {
  const { scale, floorOffset } = placement;
  const document = new Document();
  // `accessor` uses the document's first buffer, so one must exist before the first accessor is
  // made.
  document.createBuffer();
  // Everything below the armature is in metres.
  const figure = document.createNode('Figure');
  // Cancels what the game applies to the model. With a scale of 0.5 and an offset of 0.1, the
  // armature doubles its contents and sinks by 0.2 units, which is 0.1 m once scaled.
  const armature = document
    .createNode('HumanArmature')
    .setScale([1 / scale, 1 / scale, 1 / scale])
    .setTranslation([0, -floorOffset / scale, 0])
    .addChild(figure);
  const bones = addBones(document, figure);
  const ankles = ['L', 'R'] as const;
  // Each matrix takes a vertex from file units to metres relative to its joint: at a scale of 0.5,
  // height 2 becomes 1 m, and a joint at 0.9 m leaves 0.1. The order, `JOINTS` and then the two
  // ankles, has to match the `addJoint` calls below.
  const inverseBinds = [...JOINTS, ...ankles.map((side) => `Foot${side}` as const)].flatMap((joint) =>
    new Matrix4()
      .makeScale(scale, scale, scale)
      .setPosition(new V(...bindPositionOf(joint)).negate())
      .toArray(),
  );
  const skin = document.createSkin().setSkeleton(bones.Body);
  skin.setInverseBindMatrices(accessor(document, 'MAT4', new Float32Array(inverseBinds)));
  for (const joint of JOINTS) skin.addJoint(bones[joint]);
  // This extra ankle joint hangs from the lower leg, so it follows the shin and not the foot's
  // rotation. Borrowing the foot's local offset is right only while the foot's parent is that
  // lower leg.
  for (const side of ankles) {
    const ankle = document
      .createNode(`LowerLeg${side}_end`)
      .setTranslation(bones[`Foot${side}`].getTranslation());
    bones[`LowerLeg${side}`].addChild(ankle);
    skin.addJoint(ankle);
  }

  const mesh = document.createMesh('Human');
  for (const part of parts) mesh.addPrimitive(primitiveOf(document, part, scale));
  const human = document.createNode('Human').setMesh(mesh).setSkin(skin);
  document.getRoot().setDefaultScene(document.createScene('Scene').addChild(armature).addChild(human));
  for (const [name, clip] of clips) addClip(document, name, clip, bones);
  return new NodeIO().setVertexLayout(VertexLayout.SEPARATE).writeBinary(document);
}

const accessor = (
  document: Document,
  type: GLTF.AccessorType,
  array: Parameters<Accessor['setArray']>[0],
): Accessor =>
  document
    .createAccessor()
    .setType(type)
    .setArray(array)
    .setBuffer(document.getRoot().listBuffers()[0] ?? null);

/**
 * A parent has to come before its children in `JOINTS`, because its node is looked up as each
 * child is attached. Subtracting bind positions gives local offsets only because the bind pose has
 * no rotations.
 */
function addBones(document: Document, figure: Node): Bones {
  const bones = {} as Record<Joint, Node>;
  for (const joint of JOINTS) {
    const parent = parentOf(joint);
    const offset = new V(...bindPositionOf(joint)).sub(new V(...(parent ? bindPositionOf(parent) : [])));
    bones[joint] = document.createNode(joint).setTranslation(offset.toArray());
    (parent ? bones[parent] : figure).addChild(bones[joint]);
  }
  return bones;
}

/**
 * Only positions are divided by the scale; a uniform scale leaves normals as they are. Indices are
 * stored in 16 bits, so a larger vertex index would wrap. The `distant` indices travel as extras
 * and refer to the same vertices.
 */
function primitiveOf(
  document: Document,
  { near, distant, material, color }: BodyPart,
  scale: number,
): Primitive {
  const floats = (name: string) => Float32Array.from(near.getAttribute(name).array);
  const { joints, weights } = mergedInfluences(near);
  const { r, g, b } = new Color(color);
  return document
    .createPrimitive()
    .setMaterial(
      document
        .createMaterial(material)
        .setBaseColorFactor([r, g, b, 1])
        .setMetallicFactor(0)
        .setRoughnessFactor(0.85),
    )
    .setAttribute(
      'POSITION',
      accessor(
        document,
        'VEC3',
        floats('position').map((metres) => metres / scale),
      ),
    )
    .setAttribute('NORMAL', accessor(document, 'VEC3', floats('normal')))
    .setAttribute('COLOR_0', accessor(document, 'VEC3', floats('color')))
    .setAttribute('JOINTS_0', accessor(document, 'VEC4', joints))
    .setAttribute('WEIGHTS_0', accessor(document, 'VEC4', weights).setNormalized(true))
    .setIndices(accessor(document, 'SCALAR', Uint16Array.from(near.index?.array ?? [])))
    .setExtras({ lodIndices: [...distant] });
}

/** glTF allows a joint only once for each vertex, and only joint 0 in a slot without weight. */
function mergedInfluences(geometry: BufferGeometry) {
  const joints = Uint8Array.from(geometry.getAttribute('skinIndex').array);
  const weights = Uint8Array.from(geometry.getAttribute('skinWeight').array);
  for (let at = 0; at < joints.length; at += 4) {
    const [first = 0, second = 0] = joints.subarray(at, at + 2);
    // Two different joints that both have weight are already valid. Only the first two of the four
    // slots are examined.
    if (first !== second && weights[at] !== 0 && weights[at + 1] !== 0) continue;
    // Joints 5, 5 with weights 100, 155 become 5, 0 with 255, 0; joints 3, 7 with weights 0, 255
    // become 7, 0. The joints are set first because the choice still reads the old weight.
    joints.set([weights[at] === 0 ? second : first, 0], at);
    weights.set([255, 0], at);
  }
  return { joints, weights };
}

function addClip(
  document: Document,
  name: string,
  { times, root, rotations }: RecordedClip,
  bones: Bones,
): void {
  const animation = document.createAnimation(name);
  const input = accessor(document, 'SCALAR', new Float32Array(times));
  const addTrack = (joint: Joint, path: 'translation' | 'rotation', values: number[]): void => {
    const output = accessor(document, path === 'rotation' ? 'VEC4' : 'VEC3', new Float32Array(values));
    const sampler = document.createAnimationSampler().setInput(input).setOutput(output);
    const channel = document.createAnimationChannel().setTargetNode(bones[joint]).setTargetPath(path);
    animation.addSampler(sampler).addChannel(channel.setSampler(sampler));
  };
  addTrack('Body', 'translation', root);
  for (const [joint, values] of rotations) {
    // Shoulder rotations are recorded but left out here, so those bones keep their bind rotation
    // in the file.
    if (!joint.startsWith('Shoulder')) addTrack(joint, 'rotation', values);
  }
}
