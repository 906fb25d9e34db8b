// Ray tests against the triangles of what is drawn: mesh objects and props.
import {
  type BufferGeometry,
  type Mesh,
  type Object3D,
  type Ray,
  Raycaster,
  Triangle,
  Vector3,
} from '#scene/three.ts';
import { TriangleTree } from '#scene/triangles/triangleTree.ts';
import type { RayHit } from './rayShapes.ts';

/** Each geometry's BVH, built when a ray first comes near it. */
const trees = new WeakMap<BufferGeometry, TriangleTree>();
const raycaster = new Raycaster();

/** For the visual of a mesh object: a triangle list in world space. The normal faces the ray. */
export function rayMesh(ray: Ray, { geometry }: Mesh, range: number): RayHit | undefined {
  if (geometry.boundingSphere && !ray.intersectsSphere(geometry.boundingSphere)) return undefined;
  let tree = trees.get(geometry);
  if (!tree) {
    tree = new TriangleTree(geometry.getAttribute('position').array as Float32Array);
    trees.set(geometry, tree);
  }
  const { origin, direction } = ray;
  const hit = tree.ray(origin.x, origin.y, origin.z, direction.x, direction.y, direction.z, range);
  if (!hit) return undefined;
  const { corners } = tree;
  const corner = (index: number) => new Vector3().fromArray(corners, hit.triangle * 9 + index * 3);
  const normal = Triangle.getNormal(corner(0), corner(1), corner(2), new Vector3());
  return { distance: hit.distance, normal: normal.dot(direction) > 0 ? normal.negate() : normal };
}

export function rayModel(ray: Ray, model: Object3D, range: number): RayHit | undefined {
  const sphere = model.userData.chunkSphere;
  if (sphere && !ray.intersectsSphere(sphere)) return undefined;
  raycaster.ray.copy(ray);
  raycaster.far = range;
  const [hit] = raycaster.intersectObject(model);
  if (!hit?.face) return undefined;
  return {
    distance: hit.distance,
    normal: hit.face.normal.clone().transformDirection(hit.object.matrixWorld),
  };
}
