import type { CleanUp } from '#core/disposal.ts';
import { clamp } from '#core/math.ts';

const YAW_PER_PIXEL = 0.012;
const ELEVATION_PER_PIXEL = 0.006;
const METRES_PER_SCROLL_UNIT = 0.004;
/** An arrow key acts like a drag of this length, a zoom key like this much scrolling. */
const KEY_PIXELS = 20;
const KEY_SCROLL_UNITS = 100;

/** How the preview's character is seen: angles in radians, the camera's distance in metres. */
export class Turntable {
  yaw = 0.3;
  elevation = 0.12;
  distance = 4.5;

  reset(): void {
    Object.assign(this, new Turntable());
  }

  drag(dx: number, dy: number): void {
    this.yaw += dx * YAW_PER_PIXEL;
    this.elevation = clamp(this.elevation + dy * ELEVATION_PER_PIXEL, -0.3, 0.9);
  }

  zoom(scrollUnits: number): void {
    this.distance = clamp(this.distance + scrollUnits * METRES_PER_SCROLL_UNIT, 2.4, 7);
  }

  /** Follows drags, the wheel, the arrow keys, plus and minus. */
  connect(element: HTMLElement): CleanUp {
    const listeners = new AbortController();
    const options = { signal: listeners.signal, passive: false };
    const on = <Type extends keyof HTMLElementEventMap>(
      type: Type,
      listener: (event: HTMLElementEventMap[Type]) => void,
    ) => element.addEventListener(type, listener, options);
    let last: PointerEvent | undefined;
    on('pointerdown', (event) => {
      if (event.button !== 0) return;
      last = event;
      element.setPointerCapture(event.pointerId);
    });
    on('pointermove', (event) => {
      if (event.pointerId !== last?.pointerId) return;
      this.drag(event.clientX - last.clientX, event.clientY - last.clientY);
      last = event;
    });
    // Also follows every release and cancel.
    on('lostpointercapture', ({ pointerId }) => {
      if (pointerId === last?.pointerId) last = undefined;
    });
    on('wheel', (event) => {
      event.preventDefault();
      this.zoom(event.deltaY);
    });
    on('keydown', (event) => {
      const axis = (less: string, more: string): number =>
        Number(event.key === more) - Number(event.key === less);
      const [x, y, out] = [axis('ArrowLeft', 'ArrowRight'), axis('ArrowUp', 'ArrowDown'), axis('+', '-')];
      if (x || y || out) event.preventDefault();
      this.drag(x * KEY_PIXELS, y * KEY_PIXELS);
      this.zoom(out * KEY_SCROLL_UNITS);
    });
    return () => listeners.abort();
  }
}
