import { TEXT } from './markers.js';

const MARKER_HEIGHT_METRES = 12;
/** A marker names its place only near the crosshair: within this percentage of the window. */
const FOCUS_PERCENT = 7;
/** In em: a marker's badge, and its arrow at an edge. */
const SIZE = { badge: 2.1, arrow: 0.9 };

/** A place's letter in its owner's colour, inside the ring of the capture. */
export function addBadge(hud, letter, parent) {
  const badge = hud.el('div', 'war-place', {}, parent);
  badge.dataset.letter = letter;
  return badge;
}

/** A marker over each place, or at the edge of the window towards it. */
export class PlaceMarkers {
  constructor(hud) {
    this.hud = hud;
    this.markers = [];
  }

  /** Returns the new marker's badge. */
  add(letter) {
    const { hud } = this;
    const element = hud.el('div', 'hud war-marker');
    // Only the marker itself moves. With the badge's variables and pseudo-elements, each move would cost ten times more.
    const badge = addBadge(hud, letter, element);
    this.markers.push(hud.markers.add(element, hud.el('span', '', {}, element)));
    hud.el('i', '', {}, element);
    return badge;
  }

  /** The markers to show, except for the place where the viewer is. */
  targets(places, hereId) {
    const { hud, markers } = this;
    const { em } = hud.markers;
    return places.flatMap((place, index) => {
      const projection = place.id !== hereId && hud.view.project(place.pos, { height: MARKER_HEIGHT_METRES });
      return projection ? [{ marker: markers[index], projection, ...describe(place, projection, em) }] : [];
    });
  }
}

function describe({ label: name }, { x, y, distance, visible }, em) {
  const isFocused = visible && Math.hypot(x - 50, y - 50) < FOCUS_PERCENT;
  const label = isFocused ? `${name} · ${distance} m` : `${distance} m`;
  const text = TEXT.letter * label.length + 1;
  return {
    label,
    sizeAt(edge) {
      const isRow = edge === 'left' || edge === 'right';
      const arrow = edge ? SIZE.arrow : 0;
      return {
        width: em * (isRow ? SIZE.badge + arrow + text : Math.max(SIZE.badge, text)),
        height: em * (isRow ? SIZE.badge : SIZE.badge + arrow + TEXT.line),
      };
    },
  };
}
