import { hex } from '../../../js/sdk/modes.js';

const LAST_SECONDS = 60;

function formatTime(remaining) {
  const seconds = Math.ceil(remaining);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

/** Both sides' points and their way to victory, with the time between them. The viewer's side is on the left. */
export class ScoreBar {
  constructor(hud) {
    this.hud = hud;
    const bar = hud.ui.dock(hud.el('div', 'war-score'), { anchor: 'top-center', width: 400 });
    const addSide = () => {
      const root = hud.el('div', 'war-side', {}, bar);
      const [name, points] = [hud.el('span', '', {}, root), hud.el('b', '', {}, root)];
      return { root, name, points };
    };
    const left = addSide();
    this.time = hud.el('b', 'war-time', {}, bar);
    this.sides = [left, addSide()];
  }

  update({ side: own, sides, goal, remaining }) {
    const { hud } = this;
    const ordered = sides[1].id === own ? sides.toReversed() : sides;
    ordered.forEach(({ label, color, points }, index) => {
      const side = this.sides[index];
      if (label === side.label && points === side.score) return;
      Object.assign(side, { label, score: points });
      hud.text(side.name, label);
      hud.text(side.points, points);
      hud.style(side.root, '--side', hex(color));
      hud.style(side.root, '--progress', `${Math.min(100, (100 * points) / goal).toFixed(1)}%`);
    });
    hud.text(this.time, formatTime(remaining));
    hud.style(this.time, 'color', remaining < LAST_SECONDS ? 'var(--hud-accent)' : '');
  }
}
