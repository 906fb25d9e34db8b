import { placeMarkers } from './markerPlaces.js';

const MARKER_HEIGHT_METRES = 12;
/** A marker names its place only near the crosshair: within this percentage of the window. */
const FOCUS_PERCENT = 7;
/** In em: a marker's badge, its arrow at an edge, a line of text, and a letter. */
const SIZE = { badge: 2.1, arrow: 0.9, line: 1.6, letter: 0.6 };

/** In pixels: a marker that has to go aside by more in one frame glides there. */
const JUMP = 8;
/** The time constant of its exponential decay. */
const GLIDE_SECONDS = 0.08;

/**
 * How far a marker has to jump aside, such as for a name that passes by. Below a readout it may stand still while its
 * `shift` changes.
 */
function jumpAside(from, to) {
  const aside = from.shift - to.shift;
  return from.edge === to.edge && Math.min(Math.abs(aside), Math.abs(from.y - to.y)) > JUMP ? aside : 0;
}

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
    this.time = hud.world.time;
    this.viewport = undefined;
  }

  /** Returns the new marker's badge. */
  add(letter) {
    const { hud } = this;
    const element = hud.el('div', 'hud war-marker');
    element.dataset.edge = '';
    // Only the marker itself moves. With the badge's variables and pseudo-elements, each move would cost ten times more.
    const badge = addBadge(hud, letter, element);
    const text = hud.el('span', '', {}, element);
    hud.el('i', '', {}, element);
    this.markers.push({ element, text, spot: undefined, edge: undefined, glide: 0 });
    return badge;
  }

  /** `isShown` tells for each place whether it has a marker now. */
  update(places, isShown) {
    const { hud } = this;
    const { viewport } = hud.ui;
    const shown = [];
    places.forEach((place, index) => {
      const marker = this.markers[index];
      const projection = isShown(place) && hud.view.project(place.pos, { height: MARKER_HEIGHT_METRES });
      if (projection) shown.push({ marker, projection, ...this.describe(place, projection, viewport) });
      else {
        hud.show(marker.element, false);
        marker.spot = undefined;
      }
    });
    const { time } = hud.world;
    const left = Math.exp((this.time - time) / GLIDE_SECONDS);
    this.time = time;
    // In a resized window everything stands elsewhere at once.
    const isResized = viewport !== this.viewport;
    this.viewport = viewport;
    const spots = placeMarkers(shown, hud.core.occupied?.() ?? [], viewport);
    shown.forEach(({ marker, label }, index) => {
      const spot = spots[index];
      const last = marker.spot;
      marker.spot = spot;
      hud.show(marker.element, spot);
      if (!spot) return;
      hud.text(marker.text, label);
      marker.glide = last && !isResized ? left * (marker.glide + jumpAside(last, spot)) : 0;
      const y = spot.y + marker.glide;
      hud.style(marker.element, 'translate', `${spot.x.toFixed(1)}px ${y.toFixed(1)}px`);
      if (spot.edge === marker.edge) return;
      marker.edge = spot.edge;
      marker.element.dataset.edge = spot.edge ?? '';
    });
  }

  describe({ label: name }, { x, y, distance, visible }, { scale }) {
    const isFocused = visible && Math.hypot(x - 50, y - 50) < FOCUS_PERCENT;
    const label = isFocused ? `${name} · ${distance} m` : `${distance} m`;
    const em = 12 * Math.max(1, scale);
    const text = SIZE.letter * label.length + 1;
    return {
      label,
      sizeAt(edge) {
        const isRow = edge === 'left' || edge === 'right';
        const arrow = edge ? SIZE.arrow : 0;
        return {
          width: em * (isRow ? SIZE.badge + arrow + text : Math.max(SIZE.badge, text)),
          height: em * (isRow ? SIZE.badge : SIZE.badge + arrow + SIZE.line),
        };
      },
    };
  }
}
