// Measures a posed model and scales it to the player's height.
import { Euler, Matrix4, Mesh, type Object3D, SkinnedMesh, Vector3, Vector4 } from 'three';
import { CHARACTER } from '#content/stock/character.ts';
import { need } from '#core/checks.ts';
import { type NpcFit, type NpcOrientation, orientationRadians } from './npcProject.ts';

const MAX_VERTICES = 300_000;
const MIN_HEIGHT = 0.00001;

export function meshesOf(scene: Object3D): Mesh[] {
  const meshes: Mesh[] = [];
  scene.traverse((node) => {
    if (node instanceof Mesh) meshes.push(node);
  });
  return meshes;
}

export const vertexCount = (mesh: Mesh): number => mesh.geometry.attributes.position?.count ?? 0;

export function authoredRotation(orientation: NpcOrientation): Euler {
  const { pitch, yaw, roll } = orientationRadians(orientation);
  return new Euler(pitch, yaw, roll, 'XYZ');
}

/** Measures in the current pose, turned by `orientation`. The transform of the scene's parent doesn't count. */
export function fitNpcAsset(scene: Object3D, orientation: NpcOrientation = {}): NpcFit {
  scene.parent?.updateWorldMatrix(true, false);
  // Unlike `updateWorldMatrix`, this also refreshes the bind matrices of skinned meshes.
  scene.updateMatrixWorld(true);
  const fromWorld = new Matrix4().makeRotationFromEuler(authoredRotation(orientation));
  if (scene.parent) fromWorld.multiply(scene.parent.matrixWorld.clone().invert());

  let [counted, lowest, highest] = [0, Infinity, -Infinity];
  for (const mesh of meshesOf(scene)) {
    const count = vertexCount(mesh);
    counted += count;
    need(counted <= MAX_VERTICES, 'Character exceeds the 300,000 vertex import limit');
    const heightAt = vertexHeights(mesh, fromWorld.clone().multiply(mesh.matrixWorld));
    for (let vertex = 0; vertex < count; vertex++) {
      const y = heightAt(vertex);
      lowest = Math.min(lowest, y);
      highest = Math.max(highest, y);
    }
  }
  const height = highest - lowest;
  need(Number.isFinite(height) && height > MIN_HEIGHT, 'The model has no measurable standing height');
  const scale = CHARACTER.height / height;
  return { scale, floorOffset: 0 - lowest * scale };
}

/**
 * Returns the function that gives a vertex's posed height under `transform`. Linear blend skinning with one matrix row
 * per bone, which is several times faster than `SkinnedMesh.getVertexPosition`.
 */
function vertexHeights(mesh: Mesh, transform: Matrix4): (vertex: number) => number {
  const pointAt = unskinnedPositions(mesh);
  const { skinIndex, skinWeight } = mesh.geometry.attributes;
  if (!(mesh instanceof SkinnedMesh && skinIndex && skinWeight)) {
    const row = yRow(transform);
    return (vertex) => heightOf(pointAt(vertex), row);
  }
  const { bones, boneInverses } = mesh.skeleton;
  const rows = bones.map((bone, i) => {
    const posed = transform.clone().multiply(mesh.bindMatrixInverse).multiply(bone.matrixWorld);
    return yRow(posed.multiply(boneInverses[i] ?? new Matrix4()).multiply(mesh.bindMatrix));
  });
  return (vertex) => {
    const point = pointAt(vertex);
    let y = 0;
    for (let slot = 0; slot < 4; slot++) {
      const weight = skinWeight.getComponent(vertex, slot);
      const row = weight === 0 ? undefined : rows[skinIndex.getComponent(vertex, slot)];
      if (row) y += weight * heightOf(point, row);
    }
    return y;
  };
}

/** Returns the function that reads a vertex with its morph targets applied, but no skinning. It reuses one vector. */
function unskinnedPositions({
  geometry,
  material,
  morphTargetInfluences,
}: Mesh): (vertex: number) => Vector3 {
  const point = new Vector3();
  const { position } = geometry.attributes;
  if (position && !morphTargetInfluences?.some(Boolean)) {
    return (vertex) => point.set(position.getX(vertex), position.getY(vertex), position.getZ(vertex));
  }
  const morphed = Object.assign(new Mesh(geometry, material), { morphTargetInfluences });
  return (vertex) => morphed.getVertexPosition(vertex, point);
}

const heightOf = ({ x, y, z }: Vector3, row: Vector4): number => row.x * x + row.y * y + row.z * z + row.w;

const yRow = ({ elements }: Matrix4): Vector4 =>
  new Vector4(elements[1], elements[5], elements[9], elements[13]);
