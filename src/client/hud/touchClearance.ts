// Keeps the lanes clear of the on-screen touch controls. Measuring forces a layout, so the caller caches it.
import type { HudViewport } from '#sdk/hud/hudHost.ts';
import type { HudAnchor } from '#sdk/hud/layoutOptions.ts';
import { setStyle } from '#sdk/hud/pageWrites.ts';

const EDGE_PX = 12;
const GAP_PX = 8;
const OVERLAP_MARGIN_PX = 6;
const MIN_CENTRE_WIDTH_PX = 140;
/** Fractions of the window. */
const LOWER_CONTROLS_FROM = 0.45;
const MAX_LIFT = 0.48;

const boxesOf = (elements: Iterable<Element> = []): DOMRect[] =>
  [...elements].filter((it) => it.getClientRects().length > 0).map((it) => it.getBoundingClientRect());

export function clearTouchControls(
  root: HTMLElement,
  lanes: ReadonlyMap<HudAnchor, HTMLElement>,
  touchControls: HTMLElement | undefined,
  { width, height, touch }: HudViewport,
): void {
  const active = touch ? touchControls : undefined;
  const controls = boxesOf(active?.querySelectorAll('.touch-stick, .touch-buttons button')).filter(
    ({ top }) => top > LOWER_CONTROLS_FROM * height,
  );
  const [toolbar] = boxesOf(active?.querySelectorAll('.touch-toolbar'));
  for (const [anchor, lane] of lanes) {
    if (!anchor.startsWith('bottom')) continue;
    const lift = Math.min(MAX_LIFT * height, liftAbove(controls, lane, height));
    setStyle(lane, 'bottom', `max(${lift}px, env(safe-area-inset-bottom))`);
  }
  const belowToolbar = `${toolbar ? toolbar.bottom + GAP_PX : EDGE_PX}px`;
  setStyle(root, '--hud-controls-top', belowToolbar);
  const free = toolbar ? 2 * (toolbar.left - width / 2 - GAP_PX) : width;
  const centre = lanes.get('top-center');
  setStyle(centre, 'maxWidth', `${Math.max(MIN_CENTRE_WIDTH_PX, free)}px`);
  setStyle(centre, 'top', free < MIN_CENTRE_WIDTH_PX ? belowToolbar : '');
}

/** The offset from the window's bottom at which a lane clears the controls below its elements. */
function liftAbove(controls: readonly DOMRect[], lane: HTMLElement, windowHeight: number): number {
  const children = controls.length > 0 ? boxesOf(lane.children) : [];
  const covered = controls.filter(({ left, right }) =>
    children.some(
      (child) => child.left < right + OVERLAP_MARGIN_PX && child.right > left - OVERLAP_MARGIN_PX,
    ),
  );
  return Math.max(EDGE_PX, ...covered.map(({ top }) => windowHeight - top + GAP_PX));
}
