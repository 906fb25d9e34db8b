import { describeTool } from './hints.js';

/** The tool gun's mode, what a click will do, and the player's budget. */
export class ToolCard {
  constructor(hud) {
    this.hud = hud;
    this.element = hud.ui.dock(hud.el('section', 'sandbox-card', { ariaLabel: 'Tool gun' }), {
      anchor: 'top-right',
      width: 240,
    });
    const modes = hud.el('header', '', {}, this.element);
    this.tabs = {
      spawn: hud.el('span', '', { textContent: 'Spawn' }, modes),
      manipulate: hud.el('span', '', { textContent: 'Gravity' }, modes),
    };
    this.modeKey = hud.el('kbd', '', {}, modes);
    this.title = hud.el('h2', '', {}, this.element);
    this.hints = hud.el('dl', '', {}, this.element);
    this.budget = hud.el('footer', '', {}, this.element);
    this.spawns = hud.el('span', '', {}, this.budget);
    this.joints = hud.el('span', '', {}, this.budget);
    // Until the player has a tool gun.
    hud.show(this.element, false);
  }

  update(status, visible) {
    const { hud } = this;
    hud.show(this.element, visible);
    if (!visible) return;
    const { creatorMode, budget, construction } = status;
    const { title, hints } = describeTool(status);
    hud.text(this.title, title);
    hud.text(this.spawns, `${budget.used} / ${budget.limit} ${budget.label}`);
    hud.text(this.joints, `${construction.joints.count} / ${construction.joints.limit} joints`);
    // Keys can only be rebound while a menu is open.
    const { menuOpen, controls } = hud.view;
    if (hud.changed('hints', [creatorMode, hints, menuOpen, controls.touch]))
      this.#drawKeys(creatorMode, hints);
  }

  #drawKeys(creatorMode, hints) {
    const { hud } = this;
    const { controls } = hud.view;
    this.element.dataset.mode = creatorMode;
    for (const [mode, tab] of Object.entries(this.tabs)) tab.ariaCurrent = String(mode === creatorMode);
    hud.text(this.modeKey, controls.keyLabel('interface', 'toolMode'));
    // The touch buttons need the room.
    for (const part of [this.modeKey, this.hints, this.budget]) hud.show(part, !controls.touch);
    this.hints.replaceChildren();
    for (const [control, effect] of hints) {
      const textContent = typeof control === 'string' ? control : controls.keyLabel(...control);
      hud.el('kbd', '', { textContent }, hud.el('dt', '', {}, this.hints));
      hud.el('dd', '', { textContent: effect }, this.hints);
    }
  }
}
