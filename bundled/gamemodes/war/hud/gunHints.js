/** Which button fires the guns of the viewer's seat in a vehicle, or that one doesn't turn to where the viewer looks. */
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
    const isShown = guns.some(({ isBlocked }) => isBlocked || !controls.touch);
    hud.show(row, isShown);
    // Keys can only be rebound while a menu is open.
    if (!hud.changed('guns', [guns, menuOpen])) return;
    row.replaceChildren();
    const keys = controls.keyLabel('vehicle', 'fire');
    for (const { name, isBlocked } of guns) {
      const hint = hud.el('span', '', {}, row);
      if (!isBlocked) hud.el('kbd', 'k', { textContent: keys }, hint);
      hint.append(isBlocked ? `${name}: can't turn this far` : name);
    }
  }
}
