// The pointer on the preview: a click places a point; a drag moves the axis handle, the camera or the held gun.
import { weaponHandFitStatus } from '#content/projects/weapons/handFit.ts';
import { type Axis, nudgeHeldAlignment, shiftedAlong } from '#content/projects/weapons/heldAlignment.ts';
import { markWeaponDirection } from '#content/projects/weapons/modelTransform.ts';
import { clamp } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { type Raycaster, Vector2 } from '#scene/three.ts';
import { nudgeAlignment } from '../editing/heldViews.ts';
import { editPoint } from '../editing/points.ts';
import { ORBIT_DISTANCE_RANGE, type WeaponWorkshop } from '../weaponWorkshop.ts';
import type { AxisHandle } from './axisHandle.ts';

/** The view that the pointer moves over. Positions are in pixels, with y down. */
export interface PointerSurface {
  rayThrough(position: Vector2): Raycaster;
  project(point: V): Vector2;
}

interface AxisDrag {
  readonly axis: Axis;
  readonly origin: Vector3Tuple;
  /** The axis on the screen, scaled so that a dot product with pixels gives metres. */
  readonly metresPerPixel: Vector2;
  appliedMetres: number;
}

interface Gesture {
  readonly start: Vector2;
  last: Vector2;
  travel: number;
  readonly grabbed: AxisDrag | undefined;
}

const DRAG_THRESHOLD_PIXELS = 4;
const MIN_AXIS_PIXELS = 8;
const HOLD_METRES_PER_PIXEL = 0.001;
const ZOOM_PER_WHEEL_UNIT = 0.001;

export class PreviewGestures {
  readonly #workshop: WeaponWorkshop;
  readonly #handle: AxisHandle;
  readonly #surface: PointerSurface;
  #gesture: Gesture | undefined;

  constructor(workshop: WeaponWorkshop, handle: AxisHandle, surface: PointerSurface) {
    this.#workshop = workshop;
    this.#handle = handle;
    this.#surface = surface;
  }

  get isPressed(): boolean {
    return this.#gesture !== undefined;
  }

  press(at: Vector2): void {
    const axis = this.#workshop.pick ? undefined : this.#handle.axisUnder(this.#surface.rayThrough(at));
    const grabbed = axis === undefined ? undefined : this.#grab(axis);
    if (axis !== undefined && !grabbed) {
      this.#workshop.page.note(
        'That axis points toward the camera. Orbit a little to drag it, or use its numeric position.',
      );
    } else this.#gesture = { start: at, last: at, travel: 0, grabbed };
  }

  move(to: Vector2): void {
    const gesture = this.#gesture;
    if (!gesture) return;
    const { x: dx, y: dy } = to.clone().sub(gesture.last);
    gesture.last = to;
    gesture.travel += Math.abs(dx) + Math.abs(dy);
    const { view, pick, orbit } = this.#workshop;
    if (gesture.grabbed) this.#dragAxis(gesture, gesture.grabbed);
    else if (gesture.travel < DRAG_THRESHOLD_PIXELS) return;
    else if (view === 'orbit' || pick) orbit.turn(dx, dy);
    else this.#shiftHold(gesture, [0, dx * HOLD_METRES_PER_PIXEL], [1, -dy * HOLD_METRES_PER_PIXEL]);
  }

  release(at: Vector2): void {
    const gesture = this.#gesture;
    this.cancel();
    if (!gesture || gesture.grabbed || gesture.travel >= DRAG_THRESHOLD_PIXELS) return;
    const [hit] = this.#surface.rayThrough(at).intersectObject(this.#workshop.model.root);
    if (hit) placeAt(this.#workshop, hit.point.toArray());
  }

  cancel(): void {
    this.#gesture = undefined;
  }

  /** Zooms the orbit camera, or moves the held gun nearer (up) or farther: one undo step until something else happens. */
  wheel(deltaY: number): void {
    const { view, orbit, index } = this.#workshop;
    if (view === 'orbit') {
      const distance = orbit.distance * Math.exp(ZOOM_PER_WHEEL_UNIT * deltaY);
      orbit.distance = clamp(distance, ...ORBIT_DISTANCE_RANGE);
      return;
    }
    nudgeAlignment(this.#workshop, 2, deltaY < 0 ? 1 : -1, `wheel ${index} ${view}`);
  }

  /** Undefined for an axis that is seen end-on. */
  #grab(axis: Axis): AxisDrag | undefined {
    const { root, length } = this.#handle;
    const origin = root.position.toArray();
    const tip = this.#surface.project(new V(...shiftedAlong(origin, axis, length)));
    const onScreen = new Vector2().subVectors(tip, this.#surface.project(root.position));
    if (onScreen.length() < MIN_AXIS_PIXELS) return undefined;
    return {
      axis,
      origin,
      metresPerPixel: onScreen.multiplyScalar(length / onScreen.lengthSq()),
      appliedMetres: 0,
    };
  }

  #dragAxis(gesture: Gesture, drag: AxisDrag): void {
    const metres = gesture.last.clone().sub(gesture.start).dot(drag.metresPerPixel);
    if (metres === drag.appliedMetres) return;
    if (this.#workshop.view === 'orbit') {
      const position = shiftedAlong(drag.origin, drag.axis, metres);
      editPoint(this.#workshop, { position }, gesture);
    } else this.#shiftHold(gesture, [drag.axis, metres - drag.appliedMetres]);
    drag.appliedMetres = metres;
  }

  #shiftHold(gesture: Gesture, ...shifts: [axis: Axis, metres: number][]): void {
    const { view } = this.#workshop;
    if (view === 'orbit') return;
    this.#workshop.change((entry) => {
      for (const [axis, metres] of shifts) nudgeHeldAlignment(entry, view, axis, metres);
    }, gesture);
  }
}

/** Sets the orientation mark that is being picked, or else moves the selected point. */
function placeAt(workshop: WeaponWorkshop, position: Vector3Tuple): void {
  const { pick } = workshop;
  if (pick) {
    workshop.change((entry) => markWeaponDirection(entry, pick, position));
    workshop.pick = undefined;
    workshop.page.note(`Point marked. ${weaponHandFitStatus(workshop.current).reason}`);
  } else editPoint(workshop, { position });
}
