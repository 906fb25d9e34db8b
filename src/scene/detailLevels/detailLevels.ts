// Generates levels of detail (LOD) for high-poly models, once at load. The levels share the full model's vertices and
// have shorter index buffers.
import {
  BufferAttribute,
  BufferGeometry,
  type InstancedMesh,
  type InterleavedBufferAttribute,
  Mesh,
  type Object3D,
  type SkinnedMesh,
} from '#scene/three.ts';
import { DETAIL, type DetailOptions } from './detailLevelSettings.ts';
import { DetailMesh } from './detailMesh.ts';

interface LodGeometry {
  readonly geometry: BufferGeometry;
  /** Switch distance, in mesh radii. */
  readonly from: number;
}

const levelsOf = new WeakMap<BufferGeometry, readonly LodGeometry[]>();
const NONE: readonly LodGeometry[] = [];

export const detailLevelsOf = (geometry: BufferGeometry): readonly LodGeometry[] =>
  levelsOf.get(geometry) ?? NONE;

type Simplify = (indices: Uint32Array, positions: Float32Array, count: number, error: number) => Uint32Array;

/** Loads the simplifier on first use. Returns undefined if the host can't run it. */
async function loadSimplifier(): Promise<Simplify | undefined> {
  const { MeshoptSimplifier } = await import('three/addons/libs/meshopt_simplifier.module.js');
  if (!MeshoptSimplifier.supported) return undefined;
  await MeshoptSimplifier.ready;
  return (indices, positions, count, error) =>
    MeshoptSimplifier.simplify(indices, positions, 3, count, error)[0];
}

/**
 * Builds LODs for every high-poly mesh of a freshly loaded model; call before cloning it. Returns the number of
 * simplified geometries.
 */
export async function buildDetailLevels(root: Object3D, options: DetailOptions = DETAIL): Promise<number> {
  const meshes: PlainMesh[] = [];
  root.traverse((node) => {
    if (isDetailed(node, options)) meshes.push(node);
  });
  if (meshes.length === 0) return 0;
  const simplify = await loadSimplifier();
  if (!simplify) return 0;
  let levelCount = 0;
  for (const mesh of meshes) {
    if (!mesh.geometry.index) await weld(mesh);
    levelCount += simplifyGeometry(mesh.geometry, simplify, options);
  }
  return levelCount;
}

type PlainMesh = Mesh<BufferGeometry>;

function isDetailed(node: Object3D, { minTriangles }: DetailOptions): node is PlainMesh {
  if (!(node instanceof Mesh)) return false;
  const { isSkinnedMesh, isInstancedMesh } = node as Partial<SkinnedMesh & InstancedMesh>;
  if (isSkinnedMesh || isInstancedMesh || Array.isArray(node.material)) return false;
  const geometry = node.geometry as BufferGeometry;
  const position = geometry.attributes.position;
  if (!position || geometry.morphAttributes.position || levelsOf.has(geometry)) return false;
  return (geometry.index?.count ?? position.count) / 3 >= minTriangles;
}

/** Simplification needs shared vertices. */
async function weld(mesh: PlainMesh): Promise<void> {
  const { mergeVertices } = await import('three/addons/utils/BufferGeometryUtils.js');
  const loose = mesh.geometry;
  mesh.geometry = mergeVertices(loose);
  loose.dispose();
}

function simplifyGeometry(full: BufferGeometry, simplify: Simplify, options: DetailOptions): number {
  const position = full.attributes.position as BufferAttribute | InterleavedBufferAttribute | undefined;
  const isPlain = position instanceof BufferAttribute && position.array instanceof Float32Array;
  if (!isPlain || !full.index || levelsOf.has(full)) return 0;
  const triangles = new Uint32Array(full.index.array);
  const levels: LodGeometry[] = [];
  let previous = triangles.length;
  for (const { keep, error, from } of options.levels) {
    const wanted = Math.max(3, Math.floor((triangles.length * keep) / 3) * 3);
    const simplified = simplify(triangles, position.array as Float32Array, wanted, error);
    if (simplified.length < 3 || simplified.length > previous * options.worthwhile) continue;
    previous = simplified.length;
    levels.push({ geometry: withTriangles(full, simplified), from });
  }
  if (levels.length === 0) return 0;
  full.computeBoundingSphere();
  for (const { geometry } of levels) geometry.boundingSphere = full.boundingSphere;
  levelsOf.set(full, levels);
  return levels.length;
}

/** A geometry with the same vertex attributes and bounds, but other indices. */
export function withTriangles(full: BufferGeometry, triangles: Uint16Array | Uint32Array): BufferGeometry {
  const geometry = new BufferGeometry();
  for (const [name, attribute] of Object.entries(full.attributes)) geometry.setAttribute(name, attribute);
  geometry.setIndex(new BufferAttribute(triangles, 1));
  geometry.boundingBox = full.boundingBox;
  geometry.boundingSphere = full.boundingSphere;
  return geometry;
}

/** Enables screen-size LOD selection on a clone of a prepared model. Returns the clone. */
export function useDetailLevels<Root extends Object3D>(root: Root): Root {
  const meshes: PlainMesh[] = [];
  root.traverse((node) => {
    const isDetailed = node instanceof Mesh && detailLevelsOf(node.geometry).length > 0;
    if (isDetailed && node.parent && !(node.parent instanceof DetailMesh)) meshes.push(node);
  });
  for (const mesh of meshes) wrap(mesh);
  return root;
}

function wrap(mesh: PlainMesh): void {
  const { parent, geometry, material, userData } = mesh;
  const detail = new DetailMesh();
  detail.name = mesh.name;
  detail.radius = geometry.boundingSphere?.radius || 1;
  detail.position.copy(mesh.position);
  detail.quaternion.copy(mesh.quaternion);
  detail.scale.copy(mesh.scale);
  detail.userData = userData;
  parent?.add(detail);
  // The mesh's children are visible at every level.
  for (const child of [...mesh.children]) detail.add(child);
  mesh.position.set(0, 0, 0);
  mesh.quaternion.identity();
  mesh.scale.set(1, 1, 1);
  detail.addLevel(mesh, 0);
  for (const { geometry: simpler, from } of detailLevelsOf(geometry)) {
    // All levels share one material, so a tint applies to each.
    const level = new Mesh(simpler, material);
    level.castShadow = mesh.castShadow;
    level.receiveShadow = mesh.receiveShadow;
    level.userData = userData;
    detail.addLevel(level, from);
  }
}
