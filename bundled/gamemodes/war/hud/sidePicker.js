import { hex } from '../../../js/sdk/modes.js';

/** One card for each side, with the players on it. */
export class SidePicker {
  constructor(hud, parent, onPick) {
    this.hud = hud;
    this.row = hud.el('div', 'war-cards war-sides', {}, parent);
    this.onPick = onPick;
    this.cards = [];
  }

  addCard({ id, label, color }) {
    const { hud, row, onPick } = this;
    const button = hud.el('button', 'war-card', { type: 'button', onclick: () => onPick(id) }, row);
    hud.style(button, '--side', hex(color));
    hud.el('b', '', { textContent: label }, button);
    return { id, button, note: hud.el('span', '', {}, button) };
  }

  update({ sides, nextSide, fullSide, players }) {
    const { hud } = this;
    if (this.cards.length === 0) this.cards = sides.map((side) => this.addCard(side));
    for (const { id, button, note } of this.cards) {
      button.ariaPressed = String(id === nextSide);
      button.disabled = id === fullSide;
      hud.text(note, id === fullSide ? 'Full: it has 3 more soldiers' : players?.[id].join(', '));
    }
  }
}
