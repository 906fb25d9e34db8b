import { hex } from '../../../js/sdk/modes.js';
import { placeLetter } from '../capturePoint.js';
import { addBadge, PlaceMarkers } from './placeMarkers.js';

const NEUTRAL = '#c9d2d4';

/** The capture points: a row of lettered badges, a marker over each, and a bar for the one that the viewer is in. */
export class Objectives {
  constructor(hud) {
    this.hud = hud;
    this.row = hud.ui.dock(hud.el('div', 'war-places'), { anchor: 'top-center', order: 1, width: 400 });
    this.capture = hud.ui.bar({ anchor: 'top-center', order: 2, width: 260, hidden: true });
    this.capture.element.classList.add('war-capture');
    this.markers = new PlaceMarkers(hud);
    this.views = [];
  }

  addView(index) {
    const letter = placeLetter(index);
    return { badges: [addBadge(this.hud, letter, this.row), this.markers.add(letter)] };
  }

  update({ places, sides, here, hereId }) {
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
        for (const badge of view.badges) {
          hud.style(badge, '--owner', colorOf(place.owner) ?? 'var(--hud-panel)');
          hud.style(badge, '--side', colorOf(place.side) ?? NEUTRAL);
          hud.style(badge, '--progress', `${percent}%`);
        }
      }
      if (!isHere) return;
      this.capture.update({ label: here, value: percent });
      hud.style(this.capture.element, '--side', colorOf(place.side) ?? NEUTRAL);
    });
    this.capture.show(hereId !== undefined);
  }
}
