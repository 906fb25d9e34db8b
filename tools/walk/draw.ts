// A walk as a picture: the way over the map, and below it everything from the side, second by second.
import type { OrientedRect } from '#core/orientedRect.ts';
import type { SpatialHash } from '#core/spatialHash.ts';
import type { Bounds, BuiltMap } from '#simulation/map/builtMap.ts';
import { figure } from './figure.ts';
import type { Script } from './script.ts';
import type { Moment } from './walk.ts';

export const SIZE = { width: 1600, height: 1120 };
const MARGIN = 24;
/** Pixels from the top: the plan, and the strip below it. */
const PLAN = { top: 60, height: 560 };
const STRIP = { top: 660, height: 330 };
const INK = '#1d2a33';
/** Metres that a deck is thick. */
const DECK = 0.3;

/** What somebody does, how it is called, and its colour. */
const LOOKS = {
  stand: ['stands', '#f7f3e8'],
  walk: ['walks', '#f6b73c'],
  run: ['runs', '#ef5b3c'],
  crouch: ['crouches', '#8fcf6a'],
  prone: ['lies', '#5b8def'],
  air: ['in the air', '#ff9ad5'],
  swim: ['swims', '#39e0d8'],
  tire: ['swims, tired', '#9a7bff'],
  drown: ['drowns', '#7a2b8f'],
  dead: ['dead', '#141414'],
} as const satisfies Record<string, readonly [name: string, color: string]>;

const colorOf = (doing: string): string => (LOOKS as Record<string, readonly string[]>)[doing]?.[1] ?? '#fff';
const px = (value: number): string => value.toFixed(1);
const text = (value: string): string => value.replace(/[&<>"']/g, (letter) => `&#${letter.charCodeAt(0)};`);
const itemsOf = <Item>({ cells }: SpatialHash<Item>): Set<Item> => new Set([...cells.values()].flat());

/** The picture of a walk as SVG. */
export function drawWalk(map: BuiltMap, { lines }: Script, moments: readonly Moment[]): string {
  const legend = Object.values(LOOKS).map(
    ([name, color], n) =>
      `<circle cx="${MARGIN + 10 + n * 128}" cy="34" r="8" fill="${color}" stroke="${INK}"/>` +
      `<text x="${MARGIN + 26 + n * 128}" y="39">${name}</text>`,
  );
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${SIZE.width}" height="${SIZE.height}"
    font-family="Barlow Condensed, sans-serif" font-size="17" fill="${INK}">
    <rect width="100%" height="100%" fill="#e9e4d8"/>
    ${legend.join('')}
    ${drawPlan(map, moments)}
    ${drawStrip(moments)}
    ${drawLines(
      lines.map(({ text }) => text),
      moments,
    )}
  </svg>`;
}

/** The map around the way, with the south to the right, since most ways here lead to the sea. */
function drawPlan(map: BuiltMap, moments: readonly Moment[]): string {
  const width = SIZE.width - 2 * MARGIN;
  const xs = moments.map(({ pos }) => pos.x);
  const zs = moments.map(({ pos }) => pos.z);
  const middle = (values: number[]): number => (Math.min(...values) + Math.max(...values)) / 2;
  const spread = (values: number[]): number => Math.max(...values) - Math.min(...values) + 16;
  const scale = Math.min(width / spread(zs), PLAN.height / spread(xs));
  const area: Bounds = {
    minX: middle(xs) - PLAN.height / 2 / scale,
    maxX: middle(xs) + PLAN.height / 2 / scale,
    minZ: middle(zs) - width / 2 / scale,
    maxZ: middle(zs) + width / 2 / scale,
  };
  const isIn = (x: number, z: number, reach: number): boolean =>
    x > area.minX - reach && x < area.maxX + reach && z > area.minZ - reach && z < area.maxZ + reach;
  const shape = ({ cx, cz, halfLen, halfWid, yaw }: OrientedRect, color: string): string =>
    isIn(cx, cz, halfLen + halfWid)
      ? `<rect x="${-halfWid}" y="${-halfLen}" width="${halfWid * 2}" height="${halfLen * 2}" fill="${color}"
          transform="translate(${cx} ${cz}) rotate(${(-yaw * 180) / Math.PI})"/>`
      : '';

  const way = moments.slice(1).map(({ pos, doing }, n) => {
    const from = moments[n]?.pos ?? pos;
    return `<path d="M${px(from.x)} ${px(from.z)}L${pos.x.toFixed(2)} ${pos.z.toFixed(2)}" stroke="${colorOf(doing)}"/>`;
  });
  const seconds = moments.filter((_, n) => n % 50 === 0);
  const place = ({ pos }: Moment): string =>
    `translate(${px((pos.z - area.minZ) * scale)} ${px((area.maxX - pos.x) * scale)})`;
  return `<svg x="${MARGIN}" y="${PLAN.top}" width="${width}" height="${PLAN.height}">
    <g transform="scale(${scale}) translate(${-area.minZ} ${area.maxX}) rotate(-90)">
      <g shape-rendering="crispEdges">${drawGround(map, area)}</g>
      ${Array.from(itemsOf(map.platformIndex), ({ rect }) => shape(rect, '#a9794a')).join('')}
      ${Array.from(itemsOf(map.solidIndex), ({ rect, minY, maxY }) =>
        shape(rect, maxY - minY > 3 ? '#8a5546' : '#6b6a5e'),
      ).join('')}
      <g fill="none" stroke-linecap="round" stroke="${INK}" stroke-width="${11 / scale}">
        <path d="M${moments.map(({ pos }) => `${pos.x.toFixed(2)} ${pos.z.toFixed(2)}`).join('L')}"/>
      </g>
      <g fill="none" stroke-linecap="round" stroke-width="${7 / scale}">${way.join('')}</g>
    </g>
    ${seconds
      .map(
        (moment) => `<g transform="${place(moment)}"><circle r="10" fill="${INK}"/>
          <text y="5" text-anchor="middle" font-size="13" fill="#fff">${moment.t.toFixed(0)}</text></g>`,
      )
      .join('')}
    <g transform="translate(40 ${PLAN.height - 30})"><path d="M24 0H-24M-24 0l9 -6v12z" stroke="${INK}" stroke-width="2"/>
      <text x="-8" y="-10">north</text></g>
    <g transform="translate(${width - 20 - 10 * scale} ${PLAN.height - 30})">
      <path d="M0 -5V5M0 0H${10 * scale}M${10 * scale} -5V5" stroke="${INK}" stroke-width="2"/>
      <text x="${5 * scale}" y="-10" text-anchor="middle">10 m</text></g>
  </svg>`;
}

/** Squares of the ground by its height: sand and street above the sea, and the depth of what lies under it. */
function drawGround({ heightAt }: BuiltMap, { minX, maxX, minZ, maxZ }: Bounds): string {
  const squares: string[] = [];
  for (let x = Math.floor(minX); x < maxX; x++) {
    for (let z = Math.floor(minZ); z < maxZ; z++) {
      const height = heightAt(x + 0.5, z + 0.5);
      const light = height < 0 ? Math.max(34, 62 + height * 9) : Math.min(84, 74 + height * 5);
      const color = height < 0 ? `hsl(195 45% ${px(light)}%)` : `hsl(42 38% ${px(light)}%)`;
      squares.push(`<path d="M${x} ${z}h1.02v1.02h-1.02z" fill="${color}"/>`);
    }
  }
  return squares.join('');
}

/** Ground, water and body from the side, over time, with the strength that is left. */
function drawStrip(moments: readonly Moment[]): string {
  const width = SIZE.width - 2 * MARGIN;
  const end = moments.at(-1)?.t ?? 1;
  const low = Math.min(...moments.map(({ terrain, pos }) => Math.max(-3, Math.min(terrain, pos.y)))) - 0.6;
  const high = Math.max(...moments.map(({ pos, bodyHeight }) => pos.y + bodyHeight)) + 0.5;
  const scale = STRIP.height / (high - low);
  const x = (t: number): number => (t / end) * width;
  const y = (height: number): number => (high - Math.max(low, height)) * scale;
  const under = (heights: (moment: Moment) => number): string =>
    `M0 ${STRIP.height}L${moments.map((moment) => `${px(x(moment.t))} ${px(y(heights(moment)))}`).join('L')}V${STRIP.height}z`;
  // So far apart that even who lies has room.
  const figures = pickMoments(moments, Math.ceil((1.9 * scale * moments.length) / width)).map(
    ({ t, pos, doing }) => figure(doing, [x(t), y(pos.y)], scale, colorOf(doing), INK),
  );
  const strength = moments.map(({ t, stamina }) => `${px(x(t))} ${px(STRIP.height + 44 - stamina * 0.34)}`);
  return `<svg x="${MARGIN}" y="${STRIP.top}" width="${width}" height="${STRIP.height + 50}">
    <rect width="100%" height="${STRIP.height}" fill="#cfe3ea"/>
    <path d="${under(({ water }) => water)}" fill="#5fa3b8" opacity="0.75"/>
    <path d="${under(({ ground }) => ground)}" fill="#a9794a"/>
    <path d="${under(({ ground }) => ground - DECK)}" fill="#7bb3c4"/>
    <path d="${under(({ terrain }) => terrain)}" fill="#c9b48a"/>
    ${figures.join('')}
    <path d="M0 ${STRIP.height + 44}L${strength.join('L')}V${STRIP.height + 44}z" fill="#4f8f5b" opacity="0.55"/>
    <text x="6" y="${STRIP.height + 38}">stamina</text>
  </svg>`;
}

/** One moment out of every so many: one that brings something new, if there is any. */
function pickMoments(moments: readonly Moment[], every: number): Moment[] {
  const picked: Moment[] = [];
  for (let n = 0; n < moments.length; n += every) {
    const some = moments.slice(n + every / 4, n + (every * 3) / 4);
    const moment = some.find(({ doing }) => doing !== picked.at(-1)?.doing) ?? some[some.length >> 1];
    if (moment) picked.push(moment);
  }
  return picked;
}

/** What the script says, where it says it. */
function drawLines(texts: readonly string[], moments: readonly Moment[]): string {
  const width = SIZE.width - 2 * MARGIN;
  const end = moments.at(-1)?.t ?? 1;
  const top = STRIP.top + STRIP.height + 56;
  let last = -1;
  let row = 0;
  const labels = moments.map(({ t, line }) => {
    if (line === last) return '';
    last = line;
    row = (row + 1) % 4;
    const x = MARGIN + (t / end) * width;
    return `<path d="M${px(x)} ${STRIP.top}V${top + row * 15}" stroke="${INK}" opacity="0.25"/>
      <text x="${px(x + 3)}" y="${top + row * 15}" font-size="14">${text(texts[line] ?? '')}</text>`;
  });
  return labels.join('');
}
