import { modePackage } from '#testing/testContent.ts';

/** A mode that uses every part of the HUD kit, the shop tree and authored HUDs. Its status is `world.mode.shown`. */
export const SHOWCASE = {
  mode: 'showcase',
  files: modePackage(
    'showcase',
    `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
    class Panel extends ModeHud {
      static css = '.showcase-shop { top: 30%; left: 50%; width: 280px; padding: 16px; border-radius: 9px; background: var(--hud-panel); translate: -50%; }';
      log = [];
      constructor(...args) {
        super(...args);
        const { ui } = this;
        this.cash = ui.counter({ anchor: 'top-right', icon: '$', label: 'Cash', value: 1250, width: 220 });
        ui.bar({ anchor: 'top-right', label: 'Wave', value: 3, max: 10, tone: 'warning', width: 220 });
        this.list = ui.list({ anchor: 'top-right', label: 'Leaders', items: ['Ada 12', 'Ben 9'], width: 220 });
        ui.notice({ text: 'Hold the square until dawn', tone: 'success' });
        ui.panel({ anchor: 'bottom-left', label: 'Task', text: 'Find the baker' });
        ui.details(this.el('div', '', { textContent: 'Nobody may leave.' }), { label: 'Rules', anchor: 'bottom-left' });
        ui.button({ anchor: 'bottom-right', label: 'Ready', action: 'ready', width: 120 });
        this.marker = ui.marker({ at: { x: 0, y: 0, z: 0 } });
        this.dialog = ui.dialog({ title: 'Options', onClose: () => this.log.push('dialog closed') });
        this.el('button', '', { textContent: 'Vote', onclick: () => this.log.push('vote') }, this.dialog.body);
        const element = this.el('div', 'hud showcase-shop');
        this.shop = this.view.mount('ui.shop', element, { onAction: (action) => this.log.push(action) });
        this.el('button', '', { textContent: 'Sell', onclick: () => this.log.push('sell') }, element);
        this.el('label', '', { textContent: 'As a gift', onclick: () => this.log.push('gift') }, element);
        ui.screen({ id: 'showcase.shop', element, onClose: (reason) => this.log.push(reason) });
        this.core.setLine('Round 2\\nTeam Blue');
      }
      update({ name = 'Baker', fail }) {
        if (fail) throw new Error('Broken panel');
        this.list.update({ items: [name + ' 12', 'Ben 9'] });
        this.marker.update({ at: { x: 6, y: 0, z: -30 }, label: name, height: 3, distance: true });
        const items = [{ text: '1  ' + name, action: 'buy', tone: 'gold' }, { text: '2  Shotgun  $900', action: 'shotgun' }];
        this.shop.update({ cashText: '$1250', items, messageHidden: true });
      }
      onAction(id) {
        if (id === 'map') this.dialog.open();
        return id === 'map';
      }
    }
    export default class extends GameMode {
      static Hud = Panel;
      static provides = { huds: ['showcase.card'] };
      static install(api) {
        api.ui.hud.define('showcase.card', { children: [{
          id: 'card', kind: 'panel', anchor: 'middle-left', x: 20, width: 200, height: 130, flow: 'column',
          children: [{ id: 'name', kind: 'text' }, { id: 'fuel', kind: 'bar', height: 12 }, { id: 'go', kind: 'button', label: 'Go' }],
        }] });
      }
      shown = {};
      log = [];
      setup() {
        this.api.ui.hud.present('showcase.card', {
          read: () => ({ cursor: this.shown.cursor, values: { name: { value: this.shown.name ?? 'Fuel' }, fuel: { value: 40 } } }),
          press: (_, id) => this.log.push(id),
          dismiss: () => { this.shown = {}; },
        });
        this.api.ui.hud.overlay({
          read: () => ({ notice: this.shown.name, choice: this.shown.choice }),
          pick: (_, token, index) => this.log.push(token + index),
        });
      }
      join(participant) {
        super.join(participant);
        if (this.options.shop) this.game.screens.open(participant, 'showcase.shop');
      }
      status() { return this.shown; }
      tag() { return this.shown.name; }
    }`,
  ),
};
