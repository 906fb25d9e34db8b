// Writes a converted model as a GLB. Node 0 is the root, bone i is node i + 1, and the mesh is the last node.
import { canonicalTransform, inverseMatrix } from './canonicalTransform.ts';
import type { SourceClip } from './decodeClip.ts';
import { GlbBuilder } from './glbBuilder.ts';
import type { ModelImage } from './gltfMaterials.ts';
import type { SourceModelData } from './modelData.ts';
import type { SourceModelGeometry } from './sourceGeometry.ts';

/**
 * Applied once, as the scale of the root node. Vertices, bone translations and animation tracks
 * all stay in inches.
 */
const METRES_PER_INCH = 0.0254;

export function writeSourceGlb(
  model: SourceModelData,
  geometry: SourceModelGeometry,
  materials: readonly object[],
  images: readonly ModelImage[],
  clips: readonly SourceClip[],
): ArrayBuffer {
  const { bones } = model;
  const glb = new GlbBuilder();
  const imageEntries = images.map(({ name, bytes }) => ({
    bufferView: glb.view(bytes),
    mimeType: 'image/png',
    name,
  }));
  // One matrix of 16 numbers per bone, in the same order as `skin.joints`, since glTF pairs the
  // two lists by position.
  const inverses = Float32Array.from(bones.flatMap((bone) => inverseMatrix(bone.inverse).elements));
  // Vertices refer to entries of `joints`, not to nodes, so they can keep their bone indices: bone
  // 2 finds node 3 here.
  const skin = {
    joints: bones.map((_, i) => i + 1),
    inverseBindMatrices: glb.accessor(inverses, 'MAT4'),
    skeleton: 0,
  };
  const mesh = writeMesh(glb, geometry);
  const animations = clips.map((clip) => writeAnimation(glb, clip));

  // Gives node numbers, not bone numbers. With the parents -1, 0 and 0, `childrenOf(-1)` is [1]
  // and `childrenOf(0)` is [2, 3].
  const childrenOf = (parent: number): number[] =>
    bones.flatMap((bone, i) => (bone.parent === parent ? i + 1 : []));
  const root = {
    name: 'Character',
    children: [...childrenOf(-1), bones.length + 1],
    rotation: canonicalTransform(model, geometry, clips),
    scale: [METRES_PER_INCH, METRES_PER_INCH, METRES_PER_INCH],
  };
  // The rotation is spread into a plain array because JSON would turn a typed array into an object
  // with numbered keys.
  const boneNodes = bones.map(({ name, originalName, position, quaternion }, i) => ({
    name,
    extras: { originalName },
    translation: position,
    rotation: [...unitVectors(quaternion, 4)],
    children: childrenOf(i),
  }));
  // `glb.layout()` is called here, after the last view and accessor have been added. Texture i
  // uses image i.
  return glb.pack({
    asset: { version: '2.0', generator: 'Zembrick Source model importer v1' },
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes: [root, ...boneNodes, { name: 'Body', mesh: 0, skin: 0 }],
    meshes: [mesh],
    skins: [skin],
    materials,
    textures: images.map((_, source) => ({ source })),
    images: imageEntries,
    ...glb.layout(),
    animations,
  });
}

function writeMesh(glb: GlbBuilder, geometry: SourceModelGeometry): object {
  // Written once and shared by all primitives, which differ only in indices and material. glTF
  // requires bounds for positions, as it does for the times of an animation.
  const attributes = {
    POSITION: glb.accessor(geometry.positions, 'VEC3', { withBounds: true }),
    NORMAL: glb.accessor(unitVectors(geometry.normals, 3), 'VEC3'),
    TEXCOORD_0: glb.accessor(geometry.uv, 'VEC2'),
    JOINTS_0: glb.accessor(geometry.joints, 'VEC4'),
    WEIGHTS_0: glb.accessor(geometry.weights, 'VEC4'),
  };
  const primitives = geometry.primitives.map(({ indices, material }) => ({
    attributes,
    indices: glb.accessor(indices, 'SCALAR'),
    material,
  }));
  return { primitives };
}

function writeAnimation(glb: GlbBuilder, { name, times, tracks }: SourceClip): object {
  const input = glb.accessor(times, 'SCALAR', { withBounds: true });
  // Two curves per track, translation then rotation, all on the same time accessor.
  const curves = tracks.flatMap(({ bone, positions, rotations }) => [
    { node: bone + 1, path: 'translation', output: glb.accessor(positions, 'VEC3') },
    { node: bone + 1, path: 'rotation', output: glb.accessor(unitVectors(rotations, 4), 'VEC4') },
  ]);
  // A channel finds its sampler by its index in `curves`, so both lists must be built from it in
  // the same order. The rotation of the second track is number 3 in each.
  return {
    name,
    samplers: curves.map(({ output }) => ({ input, output, interpolation: 'LINEAR' })),
    channels: curves.map(({ node, path }, sampler) => ({ sampler, target: { node, path } })),
  };
}

/**
 * glTF demands normals and quaternions of unit length, with no component even slightly above 1. A zero vector becomes
 * +Z, or the identity rotation.
 */
function unitVectors(values: ArrayLike<number>, size: 3 | 4): Float32Array {
  // A copy, so the caller's arrays keep their values.
  const result = Float32Array.from(values);
  for (let start = 0; start < result.length; start += size) {
    // A view into `result`, so changes to it land in the returned array. [0, 3, 4] has length 5
    // and becomes [0, 0.6, 0.8].
    const vector = result.subarray(start, start + size);
    const length = Math.hypot(...vector);
    if (length === 0) vector[size - 1] = 1;
    else if (length !== 1) vector.set(vector.map((value) => value / length));
  }
  return result;
}
