import { hex } from '../../../js/sdk/modes.js';

/** Says whom the viewer fights for, and to newcomers how. */
export class Guide {
  constructor(hud) {
    this.hud = hud;
    this.panel = hud.ui.dock(hud.el('div', 'hint war-guide', { role: 'status' }), {
      anchor: 'bottom-center',
      order: -1,
      width: 540,
    });
    const duty = hud.el('p', '', {}, this.panel);
    this.reason = hud.el('span', '', {}, duty);
    duty.append(' ');
    this.side = hud.el('b', 'war-name', {}, duty);
    this.lesson = hud.el('p', '', {}, this.panel);
    hud.el('span', '', { textContent: 'Stand at a marked place to capture it' }, this.lesson);
    this.keys = hud.el('span', '', {}, this.lesson);
    this.key = hud.el('kbd', 'k', {}, this.keys);
    this.keys.append('All keys');
  }

  /** `guide` is "all" for newcomers, "side" for others, and undefined once the viewer knows. */
  update({ guide, side, sides, refusedBy, isDead }) {
    const { hud, panel } = this;
    const { controls, player } = hud.view;
    // The bottom of the screen then explains the vehicle.
    const isShown = guide !== undefined && !isDead && !player?.inVehicle;
    hud.show(panel, isShown);
    if (!isShown) return;
    const own = sides.find(({ id }) => id === side);
    const full = sides.find(({ id }) => id === refusedBy);
    hud.text(this.reason, full ? `${full.label} has 3 more soldiers, so you fight for` : 'You fight for');
    hud.text(this.side, own.label);
    hud.style(this.side, '--side', hex(own.color));
    hud.show(this.lesson, guide === 'all');
    hud.show(this.keys, !controls.touch);
    hud.text(this.key, controls.keyLabel('interface', 'help'));
  }
}
