import { SOLDIERS } from '../soldiers.js';

const CLASS_IDS = Object.keys(SOLDIERS);

/** One card for each class. */
export class ClassPicker {
  /** The class that a number key's action picks, if any. */
  static classFor(action) {
    return CLASS_IDS.find((_, index) => action === `slot${index + 1}`);
  }

  constructor(hud, parent, onPick) {
    this.hud = hud;
    const row = hud.el('div', 'war-cards war-classes', {}, parent);
    this.cards = Object.entries(SOLDIERS).map(([id, { label, about }]) => {
      const button = hud.el('button', 'war-card', { type: 'button', onclick: () => onPick(id) }, row);
      const key = hud.el('kbd', 'k', {}, button);
      hud.el('b', '', { textContent: label }, button);
      hud.el('span', '', { textContent: about }, button);
      return { id, button, key };
    });
  }

  update(chosen) {
    const { hud } = this;
    this.cards.forEach(({ id, button, key }, index) => {
      button.ariaPressed = String(id === chosen);
      hud.text(key, hud.view.controls.keyLabel('interface', `slot${index + 1}`));
      hud.show(key, !hud.view.controls.touch);
    });
  }
}
