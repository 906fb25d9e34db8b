import { hex } from '../../../js/sdk/modes.js';

/** Which places have just been captured, and by whom. */
export class Announcements {
  constructor(hud) {
    this.hud = hud;
    this.list = hud.ui.dock(hud.el('div', 'war-captured', { role: 'status' }), {
      anchor: 'top-center',
      order: 3,
      width: 400,
    });
  }

  update(captured, sides) {
    const { hud, list } = this;
    hud.show(list, captured.length > 0);
    if (!hud.changed('captured', captured)) return;
    list.replaceChildren();
    for (const { place, side } of captured) {
      const row = hud.el('div', 'hint', {}, list);
      const { label, color } = sides.find(({ id }) => id === side);
      hud.style(hud.el('b', 'war-name', { textContent: label }, row), '--side', hex(color));
      row.append(`captured ${place}`);
    }
  }
}
