/** Which button fires the guns of the viewer's seat in a vehicle. */
export class GunHints {
  constructor(hud) {
    this.hud = hud;
    this.row = hud.ui.dock(hud.el('div', 'hint war-guns'), {
      anchor: 'bottom-center',
      order: -1,
      width: 540,
    });
  }

  update(guns) {
    const { hud, row } = this;
    const { controls, menuOpen } = hud.view;
    hud.show(row, guns.length > 0 && !controls.touch);
    // Keys can only be rebound while a menu is open.
    if (!hud.changed('guns', [guns, menuOpen])) return;
    row.replaceChildren();
    const keys = controls.keyLabel('vehicle', 'fire');
    for (const name of guns) {
      const hint = hud.el('span', '', {}, row);
      hud.el('kbd', 'k', { textContent: keys }, hint);
      hint.append(name);
    }
  }
}
