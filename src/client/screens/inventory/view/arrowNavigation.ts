const DIRECTIONS = new Map([
  ['ArrowLeft', [-1, 0]],
  ['ArrowRight', [1, 0]],
  ['ArrowUp', [0, -1]],
  ['ArrowDown', [0, 1]],
] as const);
/** How much more a sideways offset counts than the distance ahead. */
const SIDEWAYS_WEIGHT = 3;

/** A `keydown` handler for a container: the arrow keys move the focus to the nearest button in their direction. */
export function moveFocusByArrow(event: KeyboardEvent): void {
  const [dx, dy] = DIRECTIONS.get(event.key as 'ArrowUp') ?? [0, 0];
  const [root, from] = [event.currentTarget as HTMLElement, event.target as HTMLElement];
  if ((dx === 0 && dy === 0) || from.closest('dialog')) return;
  event.preventDefault();
  const buttons = [...root.querySelectorAll<HTMLElement>('button:enabled:not([tabindex="-1"])')];
  if (from === root) {
    (root.querySelector<HTMLElement>('.inv-tile') ?? buttons[0])?.focus();
    return;
  }
  const origin = centreOf(from);
  const candidates = buttons.flatMap((button) => {
    const centre = centreOf(button);
    const [x, y] = [centre.x - origin.x, centre.y - origin.y];
    const ahead = x * dx + y * dy;
    return ahead > 1 ? [{ button, cost: ahead + SIDEWAYS_WEIGHT * Math.abs(x * dy - y * dx) }] : [];
  });
  candidates.sort((a, b) => a.cost - b.cost)[0]?.button.focus();
}

function centreOf(element: Element): { x: number; y: number } {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x: x + width / 2, y: y + height / 2 };
}
