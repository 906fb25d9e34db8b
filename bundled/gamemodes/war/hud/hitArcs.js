/** An arc around the crosshair for each recent hit, on the side that it came from. */
export class HitArcs {
  constructor(hud) {
    this.hud = hud;
    this.arcs = new Map();
  }

  update(hits) {
    const { hud, arcs } = this;
    for (const [id, arc] of arcs) {
      if (hits.some((hit) => hit.id === id)) continue;
      arc.remove();
      arcs.delete(id);
    }
    for (const { id, from, left } of hits) {
      if (!arcs.has(id)) arcs.set(id, hud.el('div', 'hud war-hit'));
      const bearing = hud.view.project(from)?.bearing ?? 0;
      const arc = arcs.get(id);
      hud.style(arc, 'opacity', left.toFixed(2));
      hud.style(arc, 'rotate', `${bearing.toFixed(2)}rad`);
    }
  }
}
