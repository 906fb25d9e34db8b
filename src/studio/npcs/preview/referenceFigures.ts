// The wireframe figures that the previewed character is compared with.
import { CHARACTER } from '#content/stock/character.ts';
import {
  type BufferGeometry,
  CylinderGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  SphereGeometry,
} from '#scene/three.ts';

const REFERENCE = { x: 1.25, radius: 0.22, headRadius: 0.21, color: 0x1d4f7a };
const BODY_COLOR = 0x35d07f;
const HEAD = { y: 1.72, radius: 0.22, color: 0xff5a4a };

/** It writes depth, or the distance haze would treat it as part of the horizon. */
function wireframe(geometry: BufferGeometry, y: number, color: number): Mesh {
  const mesh = new Mesh(
    geometry,
    new MeshBasicMaterial({ color, wireframe: true, transparent: true, opacity: 0.55 }),
  );
  mesh.position.y = y;
  return mesh;
}

const column = (radius: number, height: number, color: number): Mesh =>
  wireframe(new CylinderGeometry(radius, radius, height, 12), height / 2, color);

const ball = (radius: number, y: number, color: number): Mesh =>
  wireframe(new SphereGeometry(radius, 12, 8), y, color);

/** As tall as the player, beside the model. */
export function heightReference(): Group {
  const { x, radius, headRadius, color } = REFERENCE;
  const figure = new Group().add(
    column(radius, CHARACTER.height - 2 * headRadius, color),
    ball(headRadius, CHARACTER.height - headRadius, color),
  );
  figure.position.x = x;
  return figure;
}

/** The player's collision cylinder and head region, hidden at first. */
export function bodyAreas(): Group {
  const areas = new Group().add(
    column(CHARACTER.radius, CHARACTER.height, BODY_COLOR),
    ball(HEAD.radius, HEAD.y, HEAD.color),
  );
  areas.visible = false;
  return areas;
}
