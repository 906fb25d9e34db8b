// The layout of a HUD, as packages, rule programs and the Studio write it: a tree of positioned elements, without any
// code. Lengths are design units, of which a screen is 1280 wide and 720 high.
import { clamp } from '#core/math.ts';
import { isRecord } from '#core/plainData.ts';

export const HUD_WIDGETS = Object.freeze(['panel', 'text', 'image', 'bar', 'button', 'list'] as const);
export type HudWidget = (typeof HUD_WIDGETS)[number];

export const HUD_PLACEMENTS = Object.freeze([
  'top-left',
  'top-center',
  'top-right',
  'middle-left',
  'middle-center',
  'middle-right',
  'bottom-left',
  'bottom-center',
  'bottom-right',
] as const);
export type HudPlacement = (typeof HUD_PLACEMENTS)[number];

/** How a panel places its children. */
export const HUD_FLOWS = Object.freeze(['free', 'row', 'column'] as const);
export type HudFlow = (typeof HUD_FLOWS)[number];

interface WidgetLook {
  readonly width: number;
  readonly height: number;
  readonly color: string;
}

const look = (width: number, height: number, color: string): WidgetLook =>
  Object.freeze({ width, height, color });

/** What an element has that says nothing else. */
export const HUD_ELEMENT_DEFAULTS: Readonly<Record<HudWidget, WidgetLook>> = Object.freeze({
  panel: look(300, 94, '#12212c'),
  text: look(150, 30, '#f5f5ef'),
  image: look(100, 100, '#f5f5ef'),
  bar: look(160, 24, '#ff825d'),
  list: look(240, 110, '#f5f5ef'),
  button: look(140, 36, '#ff825d'),
});

export interface HudElement {
  /** Unique within the document. */
  readonly id: string;
  readonly kind: HudWidget;
  /** What a text or a button shows without a live value; for others, their accessible name. */
  readonly label: string;
  /** The point of the element that lies on the same point of its parent. */
  readonly anchor: HudPlacement;
  /** From there, to the right and downwards. */
  readonly x: number;
  readonly y: number;
  /** Higher ones are drawn above. */
  readonly z: number;
  readonly width: number;
  readonly height: number;
  readonly color: string;
  readonly align: 'left' | 'center' | 'right';
  /** In a row or a column, children lie side by side, wherever they would be otherwise. */
  readonly flow: HudFlow;
  readonly gap: number;
  /** The path of an image, or nothing. */
  readonly source: string;
  /** Of a panel. */
  readonly children: readonly HudElement[];
}

export interface HudDocument {
  readonly name: string;
  readonly children: readonly HudElement[];
}

const MOST_ELEMENTS = 96;
const DEEPEST = 12;
const LONGEST_ID = 128;
const LONGEST_LABEL = 80;
const UNSAFE_KEYS = ['__proto__', 'prototype', 'constructor'];

/** The whole document that an author describes. What they got wrong but isn't needed takes its default. */
export function normalizeHudDocument(input: unknown): HudDocument {
  const { name, children } = isRecord(input) ? input : {};
  const elements = hudElements(children, 0, new Set());
  return { name: hudName(name), children: elements };
}

function hudName(name: unknown): string {
  const isNamed = typeof name === 'string' || typeof name === 'number' || typeof name === 'boolean';
  return isNamed && name ? String(name).slice(0, LONGEST_LABEL) : 'HUD';
}

function hudElements(given: unknown, depth: number, ids: Set<string>): HudElement[] {
  if (!Array.isArray(given)) throw new Error('A HUD needs an element tree.');
  return Array.from(given, (element: unknown) => hudElement(element, depth, ids));
}

function hudElement(given: unknown, depth: number, ids: Set<string>): HudElement {
  if (depth > DEEPEST || ids.size >= MOST_ELEMENTS) {
    throw new Error(`A HUD supports up to ${MOST_ELEMENTS} elements and ${DEEPEST} levels of panels.`);
  }
  const element = isRecord(given) ? given : {};
  const { id, kind } = element;
  if (!isElementId(id) || ids.has(id) || !isOneOf(HUD_WIDGETS, kind)) {
    throw new Error('A HUD element has an invalid or duplicate ID.');
  }
  ids.add(id);
  const usual = HUD_ELEMENT_DEFAULTS[kind];
  return {
    id,
    kind,
    label: typeof element.label === 'string' ? element.label.slice(0, LONGEST_LABEL) : kind,
    anchor: oneOf(HUD_PLACEMENTS, element.anchor, 'top-left'),
    x: within(element.x, -1280, 1280, 0),
    y: within(element.y, -720, 720, 0),
    z: within(element.z, -100, 100, 0),
    width: within(element.width, 12, 1280, usual.width),
    height: within(element.height, 12, 720, usual.height),
    color: hudColor(element.color, usual.color),
    align: oneOf(['left', 'center', 'right'], element.align, 'center'),
    flow: oneOf(HUD_FLOWS, element.flow, 'free'),
    gap: within(element.gap, 0, 80, 6),
    source: hudImagePath(element.source),
    children: kind === 'panel' ? hudElements(element.children ?? [], depth + 1, ids) : [],
  };
}

/** Live values travel under these ids, as keys of a record. */
const isElementId = (id: unknown): id is string =>
  typeof id === 'string' && id !== '' && id.length <= LONGEST_ID && !UNSAFE_KEYS.includes(id);

const isOneOf = <Value extends string>(values: readonly Value[], value: unknown): value is Value =>
  values.includes(value as Value);

const oneOf = <Value extends string>(values: readonly Value[], value: unknown, usual: Value): Value =>
  isOneOf(values, value) ? value : usual;

const within = (value: unknown, min: number, max: number, usual: number): number =>
  typeof value === 'number' && Number.isFinite(value) ? clamp(value, min, max) : usual;

/** The colour if it is one, #rgb, #rgba, #rrggbb or #rrggbbaa. */
export const hudColor = (value: unknown, fallback = '#f5f5ef'): string =>
  typeof value === 'string' && /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(value) ? value : fallback;

const IMAGE = /^(assets|assetpacks|addons|gamemodes)\/[\w./ -]*\.(png|webp|jpe?g|gif|svg)$/i;

/** The path of an image among the installed content; anything else becomes nothing. */
export function hudImagePath(value: unknown): string {
  const path = typeof value === 'string' ? value.trim() : '';
  const isSafe = IMAGE.test(path) && path.split('/').every((part) => !['', '.', '..'].includes(part));
  return isSafe ? path : '';
}
