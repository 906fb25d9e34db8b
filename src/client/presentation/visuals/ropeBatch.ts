import { V } from '#core/vector.ts';
import { shade, vertexColorMat, withWhiteVertices } from '#scene/materials.ts';
import {
  CylinderGeometry,
  InstancedMesh,
  Matrix4,
  MeshDepthMaterial,
  type Object3D,
  Quaternion,
} from '#scene/three.ts';
import { MAX_JOINTS } from '#simulation/objects/physics/joints.ts';
import type { Rope, TiedThing } from '#simulation/physics/rope.ts';
import { PropBatch } from './propBatch.ts';

const SEGMENTS = 16;
const RADIUS = 0.025;
const COLOR = 0xb59a6a;

/** The height at which a rope comes to lie, if it sags from `fromY`. */
type GroundHeight = (x: number, z: number, fromY: number) => number;

const UP = new V(0, 1, 0);
const ends = [new V(), new V()] as const;
const [start, end] = [new V(), new V()];
const way = new V();
const scale = new V();
const turn = new Quaternion();
const transform = new Matrix4();

function placeEnd(out: V, { node, matrix }: TiedThing, anchor: Rope['anchorA']): void {
  out.fromArray(anchor);
  if (node) out.applyQuaternion(node.quaternion).add(node.position);
  else if (matrix) out.applyMatrix4(matrix);
}

/** Draws ropes as parabolas, which sag as far as their length allows. All segments share one draw call. */
export class RopeBatch {
  readonly #batch: PropBatch;
  readonly #shadows = new MeshDepthMaterial();

  /** The owner of `parent` disposes the geometry and the material. */
  constructor(parent: Object3D) {
    const geometry = withWhiteVertices(new CylinderGeometry(RADIUS, RADIUS, 1, 6, 1, true));
    const material = vertexColorMat.clone();
    material.color.set(COLOR);
    const mesh = shade(new InstancedMesh(geometry, material, MAX_JOINTS * SEGMENTS));
    // The shader program of the props' shadows.
    mesh.customDepthMaterial = this.#shadows;
    this.#batch = new PropBatch(mesh);
    parent.add(this.#batch);
  }

  update(ropes: readonly Rope[], groundHeight: GroundHeight): void {
    this.#batch.count = 0;
    for (const { from, to, anchorA, anchorB, length } of ropes.slice(0, MAX_JOINTS)) {
      if (!from || !to) continue;
      placeEnd(ends[0], from, anchorA);
      placeEnd(ends[1], to, anchorB);
      this.#draw(length, groundHeight);
    }
  }

  dispose(): void {
    this.#batch.mesh.dispose();
    this.#shadows.dispose();
  }

  #draw(length: number, groundHeight: GroundHeight): void {
    const [from, to] = ends;
    const distance = from.distanceTo(to);
    const slack = Math.max(0, length - distance);
    // Exact for a rope that is almost taut, and for one whose ends meet.
    const sag = Math.sqrt((slack * (2 * length + distance)) / 8);
    start.copy(from);
    for (let n = 1; n <= SEGMENTS; n++) {
      const t = n / SEGMENTS;
      end.lerpVectors(from, to, t);
      if (slack > 0 && n < SEGMENTS) {
        const ground = groundHeight(end.x, end.z, end.y) + RADIUS;
        end.y = Math.max(end.y - 4 * sag * t * (1 - t), ground);
      }
      way.subVectors(end, start);
      scale.set(1, way.length(), 1);
      turn.setFromUnitVectors(UP, way.normalize());
      transform.compose(start.lerp(end, 0.5), turn, scale);
      transform.toArray(this.#batch.instanceMatrix.array, this.#batch.count++ * 16);
      start.copy(end);
    }
  }
}
