// Plots a walk: the trajectory on a top-down map, and below it a side view over time.
import type { Bounds } from '#core/bounds.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import type { SpatialHash } from '#core/spatialHash.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { figure } from './figure.ts';
import type { Script } from './script.ts';
import type { Sample } from './walk.ts';

export const SIZE = { width: 1600, height: 1120 };
const MARGIN = 24;
/** Vertical layout in pixels: the map, and the side-view strip below it. */
const PLAN = { top: 60, height: 560 };
/**
 * Ends at 990. Below it come the stamina graph, down to 1040, and four rows of labels from 1046 to
 * 1091, which just fit into the height of 1120.
 */
const STRIP = { top: 660, height: 330 };
const INK = '#1d2a33';
/** In metres. */
const DECK_THICKNESS = 0.3;

/** Legend label and colour of each movement state. */
const ACTIVITY_STYLES = {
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

/**
 * The cast allows a lookup with any string; a state without a style is drawn in white.
 */
const colorOf = (activity: string): string =>
  (ACTIVITY_STYLES as Record<string, readonly string[]>)[activity]?.[1] ?? '#fff';
const px = (value: number): string => value.toFixed(1);
/**
 * Script lines may hold characters that mean something in markup: `<` becomes `&#60;`.
 */
const text = (value: string): string => value.replace(/[&<>"']/g, (letter) => `&#${letter.charCodeAt(0)};`);
/**
 * An item can be listed in several cells. The set keeps it once, so it is drawn once.
 */
const itemsOf = <Item>({ cells }: SpatialHash<Item>): Set<Item> => new Set([...cells.values()].flat());

/** Renders a walk as SVG. */
export function drawWalk(map: BuiltMap, { lines }: Script, samples: readonly Sample[]): string {
  const legend = Object.values(ACTIVITY_STYLES).map(
    ([name, color], n) =>
      `<circle cx="${MARGIN + 10 + n * 128}" cy="34" r="8" fill="${color}" stroke="${INK}"/>` +
      `<text x="${MARGIN + 26 + n * 128}" y="39">${name}</text>`,
  );
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${SIZE.width}" height="${SIZE.height}"
    font-family="Barlow Condensed, sans-serif" font-size="17" fill="${INK}">
    <rect width="100%" height="100%" fill="#e9e4d8"/>
    ${legend.join('')}
    ${drawPlan(map, samples)}
    ${drawStrip(samples)}
    ${drawLines(
      lines.map(({ text }) => text),
      samples,
    )}
  </svg>`;
}

/** Top-down map around the trajectory. South is to the right, since most scripts head for the sea. */
function drawPlan(map: BuiltMap, samples: readonly Sample[]): string {
  const width = SIZE.width - 2 * MARGIN;
  const xs = samples.map(({ pos }) => pos.x);
  const zs = samples.map(({ pos }) => pos.z);
  const middle = (values: number[]): number => (Math.min(...values) + Math.max(...values)) / 2;
  // The extra 16 metres leave 8 on either side of the trajectory. They also keep the scale finite
  // for a character that never moves.
  const spread = (values: number[]): number => Math.max(...values) - Math.min(...values) + 16;
  // The tighter direction decides. A walk over 100 m of z and 20 m of x allows 1552 / 116 = 13.4
  // and 560 / 36 = 15.6 pixels per metre, so 13.4 is used.
  const scale = Math.min(width / spread(zs), PLAN.height / spread(xs));
  // Covers what the whole panel shows, not just the trajectory. In the example above, x gets 560 /
  // 13.4, about 42 m, instead of 36.
  const area: Bounds = {
    minX: middle(xs) - PLAN.height / 2 / scale,
    maxX: middle(xs) + PLAN.height / 2 / scale,
    minZ: middle(zs) - width / 2 / scale,
    maxZ: middle(zs) + width / 2 / scale,
  };
  // `reach` widens the area for things whose centre lies outside. Half the length plus half the
  // width is never less than the distance to a corner, whatever the yaw, so no visible rectangle
  // is lost.
  const isIn = (x: number, z: number, reach: number): boolean =>
    x > area.minX - reach && x < area.maxX + reach && z > area.minZ - reach && z < area.maxZ + reach;
  // Draws the rectangle around the origin, then turns it and moves it to its centre: SVG applies
  // the rightmost transform first. The length runs along z.
  const shape = ({ cx, cz, halfLen, halfWid, yaw }: OrientedRect, color: string): string =>
    isIn(cx, cz, halfLen + halfWid)
      ? `<rect x="${-halfWid}" y="${-halfLen}" width="${halfWid * 2}" height="${halfLen * 2}" fill="${color}"
          transform="translate(${cx} ${cz}) rotate(${(-yaw * 180) / Math.PI})"/>`
      : '';

  // Dropping the first sample shifts the index by one, so `samples[n]` is the one before `pos`. A
  // segment has the colour of the state at its end.
  const segments = samples.slice(1).map(({ pos, activity }, n) => {
    const from = samples[n]?.pos ?? pos;
    return `<path d="M${px(from.x)} ${px(from.z)}L${pos.x.toFixed(2)} ${pos.z.toFixed(2)}" stroke="${colorOf(activity)}"/>`;
  });
  // Takes one sample in fifty, beginning with the first, for the circles that show the time.
  const seconds = samples.filter((_, n) => n % 50 === 0);
  // Repeats the transform of the map group by hand, since the circles stand outside it: inside,
  // their digits would be turned and scaled too. Both put z to the right from `minZ` and x upwards
  // to `maxX`.
  const place = ({ pos }: Sample): string =>
    `translate(${px((pos.z - area.minZ) * scale)} ${px((area.maxX - pos.x) * scale)})`;
  // The quarter turn lets everything in the group use plain x and z in metres. Stroke widths are
  // divided by the scale to come out in pixels: 11 of ink below 7 of colour leave a rim of 2 on
  // each side.
  return `<svg x="${MARGIN}" y="${PLAN.top}" width="${width}" height="${PLAN.height}">
    <g transform="scale(${scale}) translate(${-area.minZ} ${area.maxX}) rotate(-90)">
      <g shape-rendering="crispEdges">${drawGround(map, area)}</g>
      ${Array.from(itemsOf(map.platformIndex), ({ rect }) => shape(rect, '#a9794a')).join('')}
      ${Array.from(itemsOf(map.solidIndex), ({ rect, minY, maxY }) =>
        shape(rect, maxY - minY > 3 ? '#8a5546' : '#6b6a5e'),
      ).join('')}
      <g fill="none" stroke-linecap="round" stroke="${INK}" stroke-width="${11 / scale}">
        <path d="M${samples.map(({ pos }) => `${pos.x.toFixed(2)} ${pos.z.toFixed(2)}`).join('L')}"/>
      </g>
      <g fill="none" stroke-linecap="round" stroke-width="${7 / scale}">${segments.join('')}</g>
    </g>
    ${seconds
      .map(
        (sample) => `<g transform="${place(sample)}"><circle r="10" fill="${INK}"/>
          <text y="5" text-anchor="middle" font-size="13" fill="#fff">${sample.t.toFixed(0)}</text></g>`,
      )
      .join('')}
    <g transform="translate(40 ${PLAN.height - 30})"><path d="M24 0H-24M-24 0l9 -6v12z" stroke="${INK}" stroke-width="2"/>
      <text x="-8" y="-10">north</text></g>
    <g transform="translate(${width - 20 - 10 * scale} ${PLAN.height - 30})">
      <path d="M0 -5V5M0 0H${10 * scale}M${10 * scale} -5V5" stroke="${INK}" stroke-width="2"/>
      <text x="${5 * scale}" y="-10" text-anchor="middle">10 m</text></g>
  </svg>`;
}

/** Terrain cells shaded by height: land above sea level, water depth below it. */
function drawGround({ heightAt }: BuiltMap, { minX, maxX, minZ, maxZ }: Bounds): string {
  const squares: string[] = [];
  // Starting at the rounded-down edge also fills the cells that the edge cuts.
  for (let x = Math.floor(minX); x < maxX; x++) {
    for (let z = Math.floor(minZ); z < maxZ; z++) {
      const height = heightAt(x + 0.5, z + 0.5);
      // Water at -1 m gets 62 - 9 = 53% and stops darkening at 34%, a little beyond 3 m of depth.
      // Land at 1 m gets 79% and is brightest, at 84%, from 2 m up.
      const light = height < 0 ? Math.max(34, 62 + height * 9) : Math.min(84, 74 + height * 5);
      const color = height < 0 ? `hsl(195 45% ${px(light)}%)` : `hsl(42 38% ${px(light)}%)`;
      // Neighbouring squares overlap by 0.02, which hides the seams between them.
      squares.push(`<path d="M${x} ${z}h1.02v1.02h-1.02z" fill="${color}"/>`);
    }
  }
  return squares.join('');
}

/** Side view of ground, water and character over time, with a stamina graph. */
function drawStrip(samples: readonly Sample[]): string {
  const width = SIZE.width - 2 * MARGIN;
  const end = samples.at(-1)?.t ?? 1;
  // Reaches down to the terrain or the feet, whichever is lower, but to -3 at most, so that deep
  // water doesn't flatten the figures. Over a seabed at -12 the strip ends at -3.6.
  const low = Math.min(...samples.map(({ terrain, pos }) => Math.max(-3, Math.min(terrain, pos.y)))) - 0.6;
  const high = Math.max(...samples.map(({ pos, bodyHeight }) => pos.y + bodyHeight)) + 0.5;
  const scale = STRIP.height / (high - low);
  const x = (t: number): number => (t / end) * width;
  // Heights below the strip are held at its bottom edge, since SVG counts downwards from `high`.
  const y = (height: number): number => (high - Math.max(low, height)) * scale;
  // Closes a height curve along the bottom of the strip, which makes it a filled area.
  const under = (heights: (sample: Sample) => number): string =>
    `M0 ${STRIP.height}L${samples.map((sample) => `${px(x(sample.t))} ${px(y(heights(sample)))}`).join('L')}V${STRIP.height}z`;
  // Spaced widely enough for a prone figure.
  const figures = pickSamples(samples, Math.ceil((1.9 * scale * samples.length) / width)).map(
    ({ t, pos, activity }) => figure(activity, [x(t), y(pos.y)], scale, colorOf(activity), INK),
  );
  // The base line is 374; a stamina of 100 rises 34 pixels to 340, still below the strip.
  const staminaPoints = samples.map(
    ({ t, stamina }) => `${px(x(t))} ${px(STRIP.height + 44 - stamina * 0.34)}`,
  );
  // The order of the layers matters. The second ground area covers the first except for its top
  // 0.3 m, which remains as a deck. Terrain comes last and hides that deck wherever the
  // character's ground is the terrain itself.
  return `<svg x="${MARGIN}" y="${STRIP.top}" width="${width}" height="${STRIP.height + 50}">
    <rect width="100%" height="${STRIP.height}" fill="#cfe3ea"/>
    <path d="${under(({ water }) => water)}" fill="#5fa3b8" opacity="0.75"/>
    <path d="${under(({ ground }) => ground)}" fill="#a9794a"/>
    <path d="${under(({ ground }) => ground - DECK_THICKNESS)}" fill="#7bb3c4"/>
    <path d="${under(({ terrain }) => terrain)}" fill="#c9b48a"/>
    ${figures.join('')}
    <path d="M0 ${STRIP.height + 44}L${staminaPoints.join('L')}V${STRIP.height + 44}z" fill="#4f8f5b" opacity="0.55"/>
    <text x="6" y="${STRIP.height + 38}">stamina</text>
  </svg>`;
}

/** Picks one sample out of each `every`, preferring one with a new movement state. */
function pickSamples(samples: readonly Sample[], every: number): Sample[] {
  const picked: Sample[] = [];
  for (let n = 0; n < samples.length; n += every) {
    // Looks at the middle half of a group to keep neighbouring figures apart: with groups of 8,
    // the first offers samples 2 to 5 and the next 10 to 13.
    const some = samples.slice(n + every / 4, n + (every * 3) / 4);
    const sample =
      some.find(({ activity }) => activity !== picked.at(-1)?.activity) ?? some[some.length >> 1];
    // A short last group may have nothing in its middle half and then gets no figure.
    if (sample) picked.push(sample);
  }
  return picked;
}

/** Labels the timeline with the script's lines. */
function drawLines(texts: readonly string[], samples: readonly Sample[]): string {
  const width = SIZE.width - 2 * MARGIN;
  const end = samples.at(-1)?.t ?? 1;
  const top = STRIP.top + STRIP.height + 56;
  // Matches no index into the script, so the first sample gets a label too.
  let last = -1;
  let row = 0;
  const labels = samples.map(({ t, line }) => {
    // A line spans many samples; the label goes to the first of them.
    if (line === last) return '';
    last = line;
    // Four rows, 15 pixels apart, keep the texts of short successive lines from covering each
    // other.
    row = (row + 1) % 4;
    // Unlike the strip, the labels aren't in a nested SVG, so the margin is added here.
    const x = MARGIN + (t / end) * width;
    return `<path d="M${px(x)} ${STRIP.top}V${top + row * 15}" stroke="${INK}" opacity="0.25"/>
      <text x="${px(x + 3)}" y="${top + row * 15}" font-size="14">${text(texts[line] ?? '')}</text>`;
  });
  return labels.join('');
}
