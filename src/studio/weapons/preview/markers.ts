// The markers of a weapon's points and orientation marks, drawn over the model.
import type { OrientationMarks } from '#content/projects/weapons/weaponProject.ts';
import { V } from '#core/vector.ts';
import {
  BufferGeometry,
  type Camera,
  ConeGeometry,
  Group,
  Line,
  LineBasicMaterial,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  SphereGeometry,
  TorusGeometry,
} from '#scene/three.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import type { WeaponPoint } from '../editing/points.ts';

const POINT_COLORS = {
  primary: 0x65ddba,
  secondary: 0x65ddba,
  socket: 0x65ddba,
  sight: 0xffd84a,
  muzzle: 0xff6655,
};
const MARK_COLORS = { front: 0xff7755, rear: 0x66bbff };
const MARK_ARROW_COLOR = 0xffaa55;
const FIRING_LINE = { color: 0xff3939, metres: 1.2 };
const UP = new V(0, 1, 0);

/** Material options for what is drawn over all geometry, in its exact colour. */
export const OVERLAY = {
  transparent: true,
  depthTest: false,
  depthWrite: false,
  toneMapped: false,
  fog: false,
};

const vectorAt = (value: unknown): V => new V(...tupleOf(value));

/** Geometries and materials live as long as the page, so rebuilding the markers allocates nothing on the GPU. */
export class Markers {
  readonly root = new Group();
  readonly #sphere = new SphereGeometry(1, 16, 10);
  readonly #line = new BufferGeometry().setFromPoints([new V(), UP]);
  readonly #arrowHead = new ConeGeometry(0.01, 0.04, 12).translate(0, -0.02, 0);
  readonly #ring = new Mesh(new TorusGeometry(0.015, 0.0015, 6, 32));
  readonly #firingLine = new LineBasicMaterial({ ...OVERLAY, color: FIRING_LINE.color, opacity: 0.9 });
  readonly #arrowLine = new LineBasicMaterial({ ...OVERLAY, color: MARK_ARROW_COLOR });
  readonly #materials = new Map<string, MeshBasicMaterial>();

  show(points: readonly WeaponPoint[], selectedKey: string, marks: OrientationMarks | undefined): void {
    this.root.clear();
    for (const point of points) this.#addPoint(point, point.key === selectedKey);
    for (const key of ['front', 'rear'] as const) {
      if (marks?.[key]) this.#addSphere(vectorAt(marks[key]), 0.013, this.#material(MARK_COLORS[key]), 18);
    }
    if (marks?.front && marks.rear) this.#addArrow(vectorAt(marks.rear), vectorAt(marks.front));
  }

  face(camera: Camera): void {
    this.#ring.quaternion.copy(camera.quaternion);
  }

  #addPoint({ kind, record }: WeaponPoint, isSelected: boolean): void {
    const color = POINT_COLORS[kind];
    const position = vectorAt(record.position);
    this.#addSphere(position, isSelected ? 0.009 : 0.006, this.#material(color, isSelected ? 0.22 : 0.4), 10);
    if (isSelected) {
      Object.assign(this.#ring, { name: 'point-ring', material: this.#material(color) });
      this.#add(this.#ring, position, 12);
    }
    if (kind !== 'muzzle') return;
    const direction = new V(...tupleOf(record.direction, [0, 0, -1])).normalize();
    this.#add(new Line(this.#line, this.#firingLine), position, 11, direction).scale.y = FIRING_LINE.metres;
  }

  #addArrow(from: V, to: V): void {
    const length = from.distanceTo(to);
    if (length <= 0.00001) return;
    const direction = to.clone().sub(from).normalize();
    this.#add(new Line(this.#line, this.#arrowLine), from, 17, direction).scale.y = length;
    this.#add(new Mesh(this.#arrowHead, this.#material(MARK_ARROW_COLOR)), to, 17, direction);
  }

  #addSphere(position: V, radius: number, material: MeshBasicMaterial, order: number): void {
    this.#add(new Mesh(this.#sphere, material), position, order).scale.setScalar(radius);
  }

  /** Turns the marker's +y onto `direction`. */
  #add(marker: Object3D, position: V, order: number, direction = UP): Object3D {
    marker.position.copy(position);
    marker.quaternion.setFromUnitVectors(UP, direction);
    marker.renderOrder = order;
    this.root.add(marker);
    return marker;
  }

  #material(color: number, opacity = 1): MeshBasicMaterial {
    const key = `${color} ${opacity}`;
    const material = this.#materials.get(key) ?? new MeshBasicMaterial({ ...OVERLAY, color, opacity });
    this.#materials.set(key, material);
    return material;
  }
}
