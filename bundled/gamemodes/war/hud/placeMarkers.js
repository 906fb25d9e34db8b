import { placeMarkers } from './markerPlaces.js';

const MARKER_HEIGHT_METRES = 12;
/** A marker names its place only near the crosshair: within this percentage of the window. */
const FOCUS_PERCENT = 7;
/** In em: a marker's badge, its arrow at an edge, a line of text, and a letter. */
const SIZE = { badge: 2.1, arrow: 0.9, line: 1.6, letter: 0.6 };

/** A marker over each place, or at the edge of the window towards it. */
export class PlaceMarkers {
  constructor(hud) {
    this.hud = hud;
    this.markers = [];
  }

  add(letter) {
    const { hud } = this;
    const element = hud.el('div', 'hud war-marker');
    element.dataset.letter = letter;
    this.markers.push({ element, text: hud.el('span', '', {}, element), edge: undefined });
    return element;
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
      else hud.show(marker.element, false);
    });
    const spots = placeMarkers(shown, hud.core.occupied?.() ?? [], viewport);
    shown.forEach(({ marker, label }, index) => {
      const spot = spots[index];
      hud.show(marker.element, spot);
      if (!spot) return;
      hud.text(marker.text, label);
      hud.style(marker.element, 'translate', `${spot.x.toFixed(1)}px ${spot.y.toFixed(1)}px`);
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
