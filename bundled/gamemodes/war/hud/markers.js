import { placeMarkers } from './markerPlaces.js';

/** In pixels: a marker that has to go aside by more in one frame glides there. */
const JUMP = 8;
/** The time constant of its exponential decay. */
const GLIDE_SECONDS = 0.08;
/** In em: a line of text, and a letter. */
export const TEXT = { line: 1.6, letter: 0.6 };

/**
 * How far a marker has to jump aside, such as for a name that passes by. Below a readout it may stand still while its
 * `shift` changes.
 */
function jumpAside(from, to) {
  const aside = from.shift - to.shift;
  return from.edge === to.edge && Math.min(Math.abs(aside), Math.abs(from.y - to.y)) > JUMP ? aside : 0;
}

/** Markers over points in the world, which cover neither each other nor the rest of the HUD. */
export class Markers {
  constructor(hud) {
    this.hud = hud;
    this.shown = [];
    this.time = hud.world.time;
    this.viewport = undefined;
  }

  /** `text` is the part of the element that names the point. */
  add(element, text) {
    element.dataset.edge = '';
    this.hud.show(element, false);
    return { element, text, spot: undefined, edge: '', glide: 0 };
  }

  /** Seconds since the last update. The time jumps when a player joins a server, and maybe back. */
  get elapsed() {
    return Math.max(0, this.hud.world.time - this.time);
  }

  /** The size of a text in pixels. */
  get em() {
    return 12 * Math.max(1, this.hud.ui.viewport.scale);
  }

  /**
   * Shows these markers and no others. Each target is a `marker` with its `label`, and its `projection` and `sizeAt` for
   * `placeMarkers`. Where there isn't room for all, the first ones stay. One that would have to go aside by more than
   * `maxShift` pixels is hidden.
   */
  update(targets) {
    const { hud } = this;
    const { viewport } = hud.ui;
    const left = Math.exp(-this.elapsed / GLIDE_SECONDS);
    this.time = hud.world.time;
    // In a resized window everything stands elsewhere at once.
    const isResized = viewport !== this.viewport;
    this.viewport = viewport;
    const spots = placeMarkers(targets, hud.core.occupied?.() ?? [], viewport);
    const shown = targets.map(({ marker, label, maxShift = Infinity }, index) => {
      const spot = Math.abs(spots[index]?.shift) <= maxShift ? spots[index] : undefined;
      const last = marker.spot;
      marker.spot = spot;
      hud.show(marker.element, spot);
      if (!spot) return marker;
      hud.text(marker.text, label);
      marker.glide = last && !isResized ? left * (marker.glide + jumpAside(last, spot)) : 0;
      const y = spot.y + marker.glide;
      hud.style(marker.element, 'translate', `${spot.x.toFixed(1)}px ${y.toFixed(1)}px`);
      const { edge = '' } = spot;
      if (edge !== marker.edge) marker.element.dataset.edge = edge;
      marker.edge = edge;
      return marker;
    });
    for (const marker of this.shown) {
      if (shown.includes(marker)) continue;
      hud.show(marker.element, false);
      marker.spot = undefined;
    }
    this.shown = shown;
  }
}
