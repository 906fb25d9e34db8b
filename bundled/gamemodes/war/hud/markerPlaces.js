/** In pixels: between a marker and anything else, from the window's edge, and around the crosshair. */
const GAP = 4;
const MARGIN = 12;
const CROSSHAIR = 28;
/** The height at which the markers of places to the left and right begin, as a fraction of the window's. */
const SIDE_TOP = 0.2;

/**
 * Where each place's marker belongs, from its projection: over the place, or at the edge where the view has to turn.
 * `edge` is undefined in the view. `x` and `y` are the marker's centre in pixels.
 */
function wantedSpot({ x, y, visible, behind, bearing }, { width, height }) {
  const spot = { x: (x / 100) * width, y: (y / 100) * height };
  if (visible) return spot;
  if (!behind && x >= 0 && x <= 100) return { ...spot, edge: y < 0 ? 'top' : 'bottom' };
  return { x: bearing < 0 ? 0 : width, y: SIDE_TOP * height, edge: bearing < 0 ? 'left' : 'right' };
}

/**
 * The height nearest to `start` at which a marker overlaps none of the boxes; undefined if there is none. Markers at a
 * side stand below each other.
 */
function freeHeight(start, isAtSide, { left, right, half }, boxes, { height }) {
  const blocked = boxes
    .filter((box) => box.left < right + GAP && box.right > left - GAP)
    .map((box) => [box.top - half - GAP, box.bottom + half + GAP]);
  const isFree = (y) =>
    y >= MARGIN + half && y <= height - MARGIN - half && !blocked.some(([top, end]) => y > top && y < end);
  if (isFree(start)) return start;
  const cost = (y) => (y < start && isAtSide ? height : 0) + Math.abs(y - start);
  return blocked
    .flat()
    .filter(isFree)
    .sort((a, b) => cost(a) - cost(b))[0];
}

/**
 * Places markers so that they cover neither each other nor an occupied box. Each has a `projection` and a function
 * `sizeAt(edge)`. Returns the spot of each, or undefined where there is no room. `shift` is how far below its own height
 * a marker had to go, in pixels.
 */
export function placeMarkers(markers, occupied, window) {
  const { width, height } = window;
  const crosshair = {
    left: width / 2 - CROSSHAIR,
    right: width / 2 + CROSSHAIR,
    top: height / 2 - CROSSHAIR,
    bottom: height / 2 + CROSSHAIR,
  };
  const boxes = [...occupied, crosshair];
  return markers.map(({ projection, sizeAt }) => {
    const { edge, ...wanted } = wantedSpot(projection, window);
    const size = sizeAt(edge);
    const [halfWidth, half] = [size.width / 2, size.height / 2];
    const x = Math.min(width - MARGIN - halfWidth, Math.max(MARGIN + halfWidth, wanted.x));
    const [left, right] = [x - halfWidth, x + halfWidth];
    const isAtSide = edge === 'left' || edge === 'right';
    const start = Math.min(height - MARGIN - half, Math.max(MARGIN + half, wanted.y));
    const y = freeHeight(start, isAtSide, { left, right, half }, boxes, window);
    if (y === undefined) return undefined;
    boxes.push({ left, right, top: y - half, bottom: y + half });
    return { x, y, edge, shift: y - start };
  });
}
