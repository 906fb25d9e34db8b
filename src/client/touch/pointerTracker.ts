import type { Gesture, Point } from './gestures.ts';

const pointOf = ({ clientX: x, clientY: y }: PointerEvent): Point => ({ x, y });

/** Follows each pointer from its press on a control until it is released. */
export class PointerTracker {
  readonly #pointers = new Map<number, { readonly element: Element; readonly gesture: Gesture }>();

  /** `onCancel` runs when a tracked pointer is cancelled or loses its capture. */
  constructor(root: HTMLElement, onCancel: () => void) {
    root.addEventListener('pointermove', (event) => {
      const tracked = this.#pointers.get(event.pointerId);
      if (!tracked) return;
      event.preventDefault();
      tracked.gesture.move?.(pointOf(event));
    });
    root.addEventListener('pointerup', ({ pointerId }) => this.#untrack(pointerId)?.release?.());
    for (const type of ['pointercancel', 'lostpointercapture'] as const) {
      root.addEventListener(type, ({ pointerId }) => this.#pointers.has(pointerId) && onCancel());
    }
    // Suppresses the click of a tap, which would land on the screen that the tap has just opened.
    root.addEventListener('touchend', (event) => event.cancelable && event.preventDefault());
  }

  isHeld(element: Element): boolean {
    return [...this.#pointers.values()].some((tracked) => tracked.element === element);
  }

  press(event: PointerEvent, element: Element, begin: (point: Point) => Gesture): void {
    event.preventDefault();
    event.stopPropagation();
    const gesture = begin(pointOf(event));
    this.#pointers.set(event.pointerId, { element, gesture });
    element.setPointerCapture(event.pointerId);
    gesture.move?.(pointOf(event));
  }

  /** Stops tracking all pointers, without finishing their gestures. */
  clear(): void {
    for (const pointerId of [...this.#pointers.keys()]) this.#untrack(pointerId);
  }

  #untrack(pointerId: number): Gesture | undefined {
    const { element, gesture } = this.#pointers.get(pointerId) ?? {};
    this.#pointers.delete(pointerId);
    if (element?.hasPointerCapture(pointerId)) element.releasePointerCapture(pointerId);
    return gesture;
  }
}
