import type { CleanUp } from '#core/disposal.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Box3, type Camera, type Object3D } from '#scene/three.ts';

type Range = readonly [min: number, max: number];

interface OrbitSettings {
  /** Radians. */
  readonly yaw: number;
  readonly pitch: number;
  readonly pitchRange: Range;
  /** Metres. */
  readonly distance: number;
  readonly distanceRange: Range;
  /** Metres for each unit of the wheel. */
  readonly zoomSpeed: number;
}

interface OrbitHandlers {
  /** False while a test runs. */
  enabled(): boolean;
  /** False while a drag must not turn the view. */
  turns?(): boolean;
  /** A press and release without a drag. */
  onClick?(event: PointerEvent): void;
}

const RADIANS_PER_PIXEL = 0.008;
const CLICK_TRAVEL_PIXELS = 5;

/** A camera that circles a point: drag to turn, wheel to zoom. */
export class OrbitCamera {
  readonly centre = new V();
  yaw = 0;
  pitch = 0;
  distance = 0;
  readonly #settings: OrbitSettings;

  constructor(settings: OrbitSettings) {
    this.#settings = settings;
    this.reset();
  }

  reset(): void {
    ({ yaw: this.yaw, pitch: this.pitch, distance: this.distance } = this.#settings);
  }

  turn(dx: number, dy: number): void {
    this.yaw -= RADIANS_PER_PIXEL * dx;
    this.pitch = clamp(this.pitch + RADIANS_PER_PIXEL * dy, ...this.#settings.pitchRange);
  }

  zoom(wheelDelta: number): void {
    const { zoomSpeed, distanceRange } = this.#settings;
    this.distance = clamp(this.distance + zoomSpeed * wheelDelta, ...distanceRange);
  }

  /** Looks at an object from `factor` times its diagonal, and no closer than `nearest`. */
  frame(object: Object3D, factor: number, nearest: number): void {
    const box = new Box3().setFromObject(object);
    if (box.isEmpty()) return;
    box.getCenter(this.centre);
    this.distance = Math.max(nearest, factor * box.getSize(new V()).length());
  }

  place(camera: Camera): void {
    const { yaw, pitch, distance, centre } = this;
    camera.position
      .set(Math.sin(yaw) * Math.cos(pitch), Math.sin(pitch), Math.cos(yaw) * Math.cos(pitch))
      .multiplyScalar(distance)
      .add(centre);
    camera.lookAt(centre);
  }

  listen(canvas: HTMLElement, { enabled, turns, onClick }: OrbitHandlers): CleanUp {
    const listeners = new AbortController();
    const options = { signal: listeners.signal, passive: false };
    let drag: { x: number; y: number; travel: number } | undefined;
    const onDown = (event: PointerEvent): void => {
      if (event.button !== 0 || !enabled()) return;
      drag = { x: event.clientX, y: event.clientY, travel: 0 };
      canvas.setPointerCapture(event.pointerId);
    };
    const onMove = ({ clientX: x, clientY: y }: PointerEvent): void => {
      if (!drag) return;
      const [dx, dy] = [x - drag.x, y - drag.y];
      drag = { x, y, travel: drag.travel + Math.abs(dx) + Math.abs(dy) };
      if (turns?.() ?? true) this.turn(dx, dy);
    };
    const onEnd = (event: PointerEvent): void => {
      const isClick = event.type === 'pointerup' && drag !== undefined && drag.travel < CLICK_TRAVEL_PIXELS;
      drag = undefined;
      if (isClick) onClick?.(event);
    };
    const onWheel = (event: WheelEvent): void => {
      if (!enabled()) return;
      event.preventDefault();
      this.zoom(event.deltaY);
    };
    canvas.addEventListener('pointerdown', onDown, options);
    canvas.addEventListener('pointermove', onMove, options);
    canvas.addEventListener('pointerup', onEnd, options);
    canvas.addEventListener('pointercancel', onEnd, options);
    canvas.addEventListener('wheel', onWheel, options);
    return () => listeners.abort();
  }
}
