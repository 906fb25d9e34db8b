import { Document, type Node, NodeIO, type Primitive, type vec3 } from '@gltf-transform/core';
import { BoxGeometry, type BufferGeometry } from '#scene/three.ts';

/** Name, parent and position in centimetres. The palms are called fists, as in some free character packs. */
const BONES: readonly (readonly [name: string, parent: string, at: vec3])[] = [
  ['Hips', '', [0, 95, 0]],
  ['Abdomen', 'Hips', [0, 110, 0]],
  ['Torso', 'Abdomen', [0, 130, 0]],
  ['Neck', 'Torso', [0, 150, 0]],
  ['Head', 'Neck', [0, 170, 0]],
  ...(
    [
      ['L', 1],
      ['R', -1],
    ] as const
  ).flatMap(([side, x]): [string, string, vec3][] => [
    [`UpperArm.${side}`, 'Torso', [20 * x, 145, 0]],
    [`LowerArm.${side}`, `UpperArm.${side}`, [25 * x, 120, 0]],
    [`Fist.${side}`, `LowerArm.${side}`, [25 * x, 95, 0]],
    [`UpperLeg.${side}`, 'Hips', [10 * x, 90, 0]],
    [`LowerLeg.${side}`, `UpperLeg.${side}`, [10 * x, 50, 0]],
    [`Foot.${side}`, `LowerLeg.${side}`, [10 * x, 10, 0]],
  ]),
];

/**
 * A guard, 180 cm tall, whose armature scales centimetres to metres. A rifle in the right fist reaches 40 cm below the
 * feet. A spear reaches 70 cm above the head: it is part of the skinned mesh and follows the left fist.
 */
export function armedGuard(clip = 'Idle'): Promise<Uint8Array> {
  const document = new Document();
  const buffer = document.createBuffer();
  const attribute = (type: 'VEC3' | 'VEC4' | 'MAT4' | 'SCALAR', array: Float32Array | Uint8Array) =>
    document.createAccessor().setType(type).setArray(array).setBuffer(buffer);
  const primitive = (geometry: BufferGeometry): Primitive => {
    const corners = Float32Array.from(geometry.toNonIndexed().getAttribute('position').array);
    return document.createPrimitive().setAttribute('POSITION', attribute('VEC3', corners));
  };

  const armature = document.createNode('Armature').setScale([0.01, 0.01, 0.01]);
  document.createScene().addChild(armature);
  const nodes = new Map<string, Node>();
  const positions = new Map<string, vec3>([['', [0, 0, 0]]]);
  for (const [name, parent, at] of BONES) {
    const from = positions.get(parent) ?? at;
    const node = document
      .createNode(name)
      .setTranslation([at[0] - from[0], at[1] - from[1], at[2] - from[2]]);
    (nodes.get(parent) ?? armature).addChild(node);
    nodes.set(name, node);
    positions.set(name, at);
  }

  const inverses = BONES.flatMap(([, , [x, y, z]]) => [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -x, -y, -z, 1]);
  const skin = document.createSkin().setInverseBindMatrices(attribute('MAT4', Float32Array.from(inverses)));
  for (const node of nodes.values()) skin.addJoint(node);
  const body = document.createMesh('Body');
  const follow = (bone: string, geometry: BufferGeometry): void => {
    const joint = BONES.findIndex(([name]) => name === bone);
    const piece = primitive(geometry);
    const count = piece.getAttribute('POSITION')?.getCount() ?? 0;
    const perVertex = (value: number) => Array(count).fill([value, 0, 0, 0]).flat();
    piece.setAttribute('JOINTS_0', attribute('VEC4', Uint8Array.from(perVertex(joint))));
    piece.setAttribute('WEIGHTS_0', attribute('VEC4', Float32Array.from(perVertex(1))));
    body.addPrimitive(piece);
  };
  for (const [name, , at] of BONES) follow(name, new BoxGeometry(10, 20, 10).translate(...at));
  follow('Fist.L', new BoxGeometry(3, 200, 3).translate(25, 150, 0));
  armature.addChild(document.createNode('Guard').setMesh(body).setSkin(skin));

  const rifle = document.createMesh('Rifle').addPrimitive(primitive(new BoxGeometry(5, 135, 5)));
  nodes.get('Fist.R')?.addChild(document.createNode('Rifle').setMesh(rifle).setTranslation([0, -67.5, 0]));

  const sampler = document
    .createAnimationSampler()
    .setInput(attribute('SCALAR', Float32Array.of(0, 1)))
    .setOutput(attribute('VEC4', Float32Array.of(0, 0, 0, 1, 0, 0, 0, 1)));
  const channel = document
    .createAnimationChannel()
    .setTargetNode(nodes.get('Head') ?? null)
    .setTargetPath('rotation')
    .setSampler(sampler);
  document.createAnimation(clip).addSampler(sampler).addChannel(channel);
  return new NodeIO().writeBinary(document);
}
