import { TEXT } from './markers.js';

/** Nearer players have a name tag. In metres. */
const TAG_RANGE = 70;
const HEIGHT_METRES = 2.5;
/** In pixels: enough to clear the crosshair. Further from the player, the name would seem to be someone else's. */
const MAX_SHIFT = 48;
/** A server sends positions only now and then: the time constant with which a marker follows, and the longest way. */
const FOLLOW_SECONDS = 0.15;
const MAX_FOLLOW_METRES = 30;

/** Names the players of the viewer's side who are in the view, but too far away for a name tag. */
export class PlayerMarkers {
  constructor(hud) {
    this.hud = hud;
    /** By participant id: a marker, and the position that it has reached. */
    this.players = new Map();
  }

  addMarker() {
    const element = this.hud.el('div', 'hud war-marker');
    return this.hud.markers.add(element, this.hud.el('span', '', {}, element));
  }

  targets(players) {
    const { hud } = this;
    const { em, elapsed } = hud.markers;
    const share = 1 - Math.exp(-elapsed / FOLLOW_SECONDS);
    return players.flatMap(({ id, name, pos }) => {
      const player = this.players.get(id) ?? { marker: this.addMarker(), pos };
      player.pos = follow(player.pos, pos, share);
      this.players.set(id, player);
      const projection = hud.view.project(player.pos, { height: HEIGHT_METRES });
      if (!projection?.visible || projection.distance < TAG_RANGE) return [];
      const label = `${name} · ${projection.distance} m`;
      const size = { width: em * (TEXT.letter * label.length + 1), height: em * TEXT.line };
      return [{ marker: player.marker, projection, label, sizeAt: () => size, maxShift: MAX_SHIFT }];
    });
  }
}

function follow(from, to, share) {
  const way = { x: to.x - from.x, y: to.y - from.y, z: to.z - from.z };
  if (Math.hypot(way.x, way.y, way.z) > MAX_FOLLOW_METRES) return to;
  return { x: from.x + share * way.x, y: from.y + share * way.y, z: from.z + share * way.z };
}
