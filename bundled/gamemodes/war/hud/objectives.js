import { hex } from '../../../js/sdk/modes.js';

const MARKER_HEIGHT_METRES = 12;
/** A marker names its place only near the crosshair: within this percentage of the window. */
const FOCUS_PERCENT = 7;
const NEUTRAL = '#c9d2d4';

/** The capture points: a row of lettered badges, a marker over each, and a bar for the one that the viewer is in. */
export class Objectives {
  constructor(hud) {
    this.hud = hud;
    this.row = hud.ui.dock(hud.el('div', 'war-places'), { anchor: 'top-center', order: 1, width: 400 });
    const placement = { anchor: 'top-center', order: 2, width: 260, hidden: true };
    this.goal = hud.ui.notice({ ...placement, text: 'Capture the marked places' });
    this.capture = hud.ui.bar(placement);
    this.capture.element.classList.add('war-capture');
    this.views = [];
  }

  addView(index) {
    const { hud } = this;
    const letter = String.fromCharCode('A'.charCodeAt(0) + index);
    const marker = hud.ui.marker();
    marker.element.classList.add('war-marker');
    const badge = hud.el('div', 'war-place', {}, this.row);
    for (const element of [badge, marker.element]) element.dataset.letter = letter;
    return { badge, marker };
  }

  update({ places, sides, side, here, hereId, isDead }) {
    const { hud } = this;
    const colorOf = (id) => {
      const owner = sides.find((one) => one.id === id);
      return owner && hex(owner.color);
    };
    places.forEach((place, index) => {
      this.views[index] ??= this.addView(index);
      const view = this.views[index];
      const percent = Math.round(place.progress * 100);
      const isHere = place.id === hereId;
      if (place.owner !== view.owner || place.side !== view.side || percent !== view.percent) {
        Object.assign(view, { owner: place.owner, side: place.side, percent });
        for (const element of [view.badge, view.marker.element]) {
          hud.style(element, '--owner', colorOf(place.owner) ?? 'var(--hud-panel)');
          hud.style(element, '--side', colorOf(place.side) ?? NEUTRAL);
          hud.style(element, '--progress', `${percent}%`);
        }
      }
      this.updateMarker(view.marker, place, isHere || isDead);
      if (!isHere) return;
      this.capture.update({ label: here, value: percent });
      hud.style(this.capture.element, '--side', colorOf(place.side) ?? NEUTRAL);
    });
    this.capture.show(hereId !== undefined);
    // Until the viewer's side holds its first place.
    this.goal.show(hereId === undefined && !isDead && places.every(({ owner }) => owner !== side));
  }

  updateMarker(marker, { pos, label }, hidden) {
    const height = MARKER_HEIGHT_METRES;
    const point = this.hud.view.project(pos, { height });
    const isFocused = point && Math.hypot(point.x - 50, point.y - 50) < FOCUS_PERCENT;
    marker.update({
      at: pos,
      height,
      hidden,
      label: isFocused ? label : `${point?.distance} m`,
      distance: isFocused,
    });
  }
}
