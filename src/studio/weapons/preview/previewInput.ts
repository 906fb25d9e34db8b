import { WheelNotches } from '#client/input/wheelNotches.ts';
import type { CleanUp } from '#core/disposal.ts';
import { Vector2 } from '#scene/three.ts';
import type { Viewport } from '#studio/shared/viewport/viewport.tsx';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import type { AxisHandle } from './axisHandle.ts';
import { type PointerSurface, PreviewGestures } from './previewGestures.ts';

const surfaceOf = (viewport: Viewport): PointerSurface => ({
  rayThrough: ({ x, y }) => viewport.rayThrough({ clientX: x, clientY: y }),
  project(point) {
    const { left, top, width, height } = viewport.canvas.getBoundingClientRect();
    const { x, y } = point.clone().project(viewport.stage.camera);
    return new Vector2(left + ((1 + x) * width) / 2, top + ((1 - y) * height) / 2);
  },
});

/** Connects the canvas's pointer and wheel to the preview, while `isEditing`. */
export function listenToPreview(
  workshop: WeaponWorkshop,
  handle: AxisHandle,
  viewport: Viewport,
  isEditing: () => boolean,
): CleanUp {
  const { canvas } = viewport;
  const gestures = new PreviewGestures(workshop, handle, surfaceOf(viewport));
  const notches = new WheelNotches();
  const listeners = new AbortController();
  const options = { signal: listeners.signal, passive: false };
  const report = (operation: () => void): void => void workshop.page.report(operation);
  const at = ({ clientX, clientY }: PointerEvent): Vector2 => new Vector2(clientX, clientY);

  const onDown = (event: PointerEvent): void => {
    if (event.button !== 0 || !isEditing()) return;
    canvas.setPointerCapture(event.pointerId);
    report(() => gestures.press(at(event)));
  };
  const onMove = (event: PointerEvent): void => {
    if (gestures.isPressed) report(() => gestures.move(at(event)));
  };
  const onUp = (event: PointerEvent): void => {
    if (gestures.isPressed) report(() => gestures.release(at(event)));
  };
  const onWheel = (event: WheelEvent): void => {
    if (!isEditing()) return;
    event.preventDefault();
    // The orbit camera zooms smoothly; the held gun moves in steps.
    const amount = workshop.view === 'orbit' ? event.deltaY : notches.add(event);
    if (amount !== 0) report(() => gestures.wheel(amount));
  };
  canvas.addEventListener('pointerdown', onDown, options);
  canvas.addEventListener('pointermove', onMove, options);
  canvas.addEventListener('pointerup', onUp, options);
  canvas.addEventListener('pointercancel', () => gestures.cancel(), options);
  canvas.addEventListener('lostpointercapture', () => gestures.cancel(), options);
  canvas.addEventListener('wheel', onWheel, options);
  return () => listeners.abort();
}
