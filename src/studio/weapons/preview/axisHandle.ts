import type { Axis } from '#content/projects/weapons/heldAlignment.ts';
import { clamp } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import {
  ConeGeometry,
  CylinderGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  type Raycaster,
} from '#scene/three.ts';
import { OVERLAY } from './markers.ts';

const AXIS_COLORS = [0xef5757, 0x65d57c, 0x609fff];
const HEAD_LENGTH = 0.22;
const END_ON_COSINE = 0.995;

const toEye = new V();

/** Three arrows along the axes of gun space, to drag a point with. Its parts have unit length. */
export class AxisHandle {
  readonly root = new Group();
  /** Invisible, and wider than the arrows; by axis. */
  readonly targets: Mesh[] = [];

  constructor() {
    const shaft = new CylinderGeometry(0.01, 0.01, 1 - HEAD_LENGTH, 6).translate(0, (1 - HEAD_LENGTH) / 2, 0);
    const head = new ConeGeometry(0.05, HEAD_LENGTH, 12).translate(0, 1 - HEAD_LENGTH / 2, 0);
    const grab = new CylinderGeometry(0.06, 0.06, 1, 8).translate(0, 0.55, 0);
    for (const [axis, color] of AXIS_COLORS.entries()) {
      const material = new MeshBasicMaterial({ ...OVERLAY, color });
      const parts = [shaft, head].map((shape) =>
        Object.assign(new Mesh(shape, material), { renderOrder: 15 }),
      );
      const target = Object.assign(new Mesh(grab, material), { visible: false });
      const arrow = new Group().add(...parts, target);
      arrow.quaternion.setFromUnitVectors(new V(0, 1, 0), new V().setComponent(axis, 1));
      this.targets.push(target);
      this.root.add(arrow);
    }
  }

  /** Metres. */
  get length(): number {
    return this.root.scale.x;
  }

  /** The handle grows with `distance`. An arrow that points at the eye is hidden: it would cover the point. */
  place(origin: Vector3Tuple, distance: number, eye: V): void {
    const { root } = this;
    root.position.set(...origin);
    root.scale.setScalar(clamp(0.12 * distance, 0.06, 0.3));
    root.updateMatrixWorld();
    toEye.subVectors(eye, root.position).normalize();
    for (const [axis, arrow] of root.children.entries()) {
      arrow.visible = Math.abs(toEye.getComponent(axis)) < END_ON_COSINE;
    }
  }

  axisUnder(ray: Raycaster): Axis | undefined {
    const [hit] = ray.intersectObjects(this.targets, false);
    return hit && (this.targets.indexOf(hit.object as Mesh) as Axis);
  }
}
