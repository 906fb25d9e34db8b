import { clamp } from '#core/math.ts';
import type { TouchButton } from './touchLayout.ts';

const GAP_PIXELS = 4;

interface Circle {
  x: number;
  y: number;
  readonly radius: number;
}

/**
 * Moves each round button clear of the earlier ones. Positions are percentages and sizes pixels, so a layout that fits a
 * tablet can overlap on a phone. `width` and `height` are the play area's, in pixels.
 */
export function separateButtons(
  buttons: readonly TouchButton[],
  width: number,
  height: number,
): TouchButton[] {
  const placed: Circle[] = [];
  return buttons.map((button) => {
    const { area, position, size } = button;
    if (area === 'toolbar' || !position || !size) return button;
    const circle = { x: (position.x * width) / 100, y: (position.y * height) / 100, radius: size / 2 };
    const isClear = placed.every((other) => overlap(circle, other) <= 0);
    if (!isClear) for (const other of placed) pushAway(circle, other, width, height);
    placed.push(circle);
    return isClear
      ? button
      : { ...button, position: { x: (100 * circle.x) / width, y: (100 * circle.y) / height } };
  });
}

const overlap = (a: Circle, b: Circle): number => a.radius + b.radius - Math.hypot(a.x - b.x, a.y - b.y);

function pushAway(circle: Circle, other: Circle, width: number, height: number): void {
  if (overlap(circle, other) <= 0) return;
  const angle = Math.atan2(circle.y - other.y, circle.x - other.x);
  const distance = circle.radius + other.radius + GAP_PIXELS;
  circle.x = clamp(other.x + distance * Math.cos(angle), 0, width);
  circle.y = clamp(other.y + distance * Math.sin(angle), 0, height);
}
