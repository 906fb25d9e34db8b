// The HUD layout format used by packages, rule programs and the Studio: a data-only tree of positioned elements.
// Lengths are design units on a 1280 × 720 reference screen.
import { isFiniteNumber } from '#core/checks.ts';
import { clamp } from '#core/math.ts';
import { fieldsOf, recordKeys } from '#core/plainData.ts';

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

/** How a panel lays out its children. */
export const HUD_FLOWS = Object.freeze(['free', 'row', 'column'] as const);
export type HudFlow = (typeof HUD_FLOWS)[number];

interface WidgetStyle {
  readonly width: number;
  readonly height: number;
  readonly color: string;
}

const style = (width: number, height: number, color: string): WidgetStyle =>
  Object.freeze({ width, height, color });

/** Default size and colour of each widget kind. */
export const HUD_ELEMENT_DEFAULTS: Readonly<Record<HudWidget, WidgetStyle>> = Object.freeze({
  panel: style(300, 94, '#12212c'),
  text: style(150, 30, '#f5f5ef'),
  image: style(100, 100, '#f5f5ef'),
  bar: style(160, 24, '#ff825d'),
  list: style(240, 110, '#f5f5ef'),
  button: style(140, 36, '#ff825d'),
});

export interface HudElement {
  /** Unique within the document. */
  readonly id: string;
  readonly kind: HudWidget;
  /** The text of a text or button without a live value, and the accessible name of others; defaults to the kind. */
  readonly label: string;
  /** The point of the element that is aligned with the same point of its parent. */
  readonly anchor: HudPlacement;
  /** Offset from the anchor, to the right. */
  readonly x: number;
  /** Offset from the anchor, downwards. */
  readonly y: number;
  /** Stacking order; higher is on top. */
  readonly z: number;
  /** Depends on the kind. */
  readonly width: number;
  /** Depends on the kind. */
  readonly height: number;
  /** #rrggbb or #rrggbbaa. Depends on the kind. */
  readonly color: string;
  /** Of the text. */
  readonly align: 'left' | 'center' | 'right';
  /** In a row or column, children are laid out in sequence and their own positions are ignored. */
  readonly flow: HudFlow;
  /** Between children in a row or column. */
  readonly gap: number;
  /** An image of an installed package, such as "addons/shop/logo.png", or empty. */
  readonly source: string;
  /** Panels only. */
  readonly children: readonly HudElement[];
}

export interface HudDocument {
  readonly name: string;
  readonly children: readonly HudElement[];
}

/** An element as authors write it. */
export interface AuthoredHudElement
  extends Pick<HudElement, 'id' | 'kind'>,
    Partial<Omit<HudElement, 'id' | 'kind' | 'children'>> {
  /** Panels only. */
  readonly children?: readonly AuthoredHudElement[];
}

export const HUD_ELEMENT_FIELDS = recordKeys<keyof HudElement>({
  id: true,
  kind: true,
  label: true,
  anchor: true,
  x: true,
  y: true,
  z: true,
  width: true,
  height: true,
  color: true,
  align: true,
  flow: true,
  gap: true,
  source: true,
  children: true,
});

export interface AuthoredHud {
  /** Shown in the Studio; defaults to "HUD". */
  readonly name?: string;
  /** Lengths are pixels of a 1280 × 720 screen, which scales to the window. */
  readonly children: readonly AuthoredHudElement[];
}

const MAX_ELEMENTS = 96;
const MAX_DEPTH = 12;
const MAX_ID_LENGTH = 128;
const MAX_LABEL_LENGTH = 80;
const UNSAFE_KEYS = ['__proto__', 'prototype', 'constructor'];

/** Normalizes an authored document. Invalid optional fields fall back to their defaults. */
export function normalizeHudDocument(input: unknown): HudDocument {
  const { name, children } = fieldsOf(input);
  const elements = hudElements(children, 0, new Set());
  return { name: hudName(name), children: elements };
}

function hudName(name: unknown): string {
  const isNamed = typeof name === 'string' || typeof name === 'number' || typeof name === 'boolean';
  return isNamed && name ? String(name).slice(0, MAX_LABEL_LENGTH) : 'HUD';
}

function hudElements(given: unknown, depth: number, ids: Set<string>): HudElement[] {
  if (!Array.isArray(given)) throw new Error('A HUD needs an element tree.');
  return Array.from(given, (element: unknown) => hudElement(element, depth, ids));
}

function hudElement(given: unknown, depth: number, ids: Set<string>): HudElement {
  if (depth > MAX_DEPTH || ids.size >= MAX_ELEMENTS) {
    throw new Error(`A HUD supports up to ${MAX_ELEMENTS} elements and ${MAX_DEPTH} levels of panels.`);
  }
  const element = fieldsOf(given);
  const { id, kind } = element;
  if (!isElementId(id) || ids.has(id) || !isOneOf(HUD_WIDGETS, kind)) {
    const cause = isOneOf(HUD_WIDGETS, kind) ? `"${id}"` : `kind must be ${HUD_WIDGETS.join(', ')}`;
    throw new Error('A HUD element has an invalid or duplicate ID.', { cause });
  }
  ids.add(id);
  const defaults = HUD_ELEMENT_DEFAULTS[kind];
  return {
    id,
    kind,
    label: typeof element.label === 'string' ? element.label.slice(0, MAX_LABEL_LENGTH) : kind,
    anchor: oneOf(HUD_PLACEMENTS, element.anchor, 'top-left'),
    x: clampOr(element.x, -1280, 1280, 0),
    y: clampOr(element.y, -720, 720, 0),
    z: clampOr(element.z, -100, 100, 0),
    width: clampOr(element.width, 12, 1280, defaults.width),
    height: clampOr(element.height, 12, 720, defaults.height),
    color: hudColor(element.color, defaults.color),
    align: oneOf(['left', 'center', 'right'], element.align, 'center'),
    flow: oneOf(HUD_FLOWS, element.flow, 'free'),
    gap: clampOr(element.gap, 0, 80, 6),
    source: hudImagePath(element.source),
    children: kind === 'panel' ? hudElements(element.children ?? [], depth + 1, ids) : [],
  };
}

/** Element ids are used as record keys for live values, so they must be safe keys. */
const isElementId = (id: unknown): id is string =>
  typeof id === 'string' && id !== '' && id.length <= MAX_ID_LENGTH && !UNSAFE_KEYS.includes(id);

const isOneOf = <Value extends string>(values: readonly Value[], value: unknown): value is Value =>
  values.includes(value as Value);

const oneOf = <Value extends string>(values: readonly Value[], value: unknown, fallback: Value): Value =>
  isOneOf(values, value) ? value : fallback;

const clampOr = (value: unknown, min: number, max: number, fallback: number): number =>
  isFiniteNumber(value) ? clamp(value, min, max) : fallback;

/** Returns the value if it is #rgb, #rgba, #rrggbb or #rrggbbaa, otherwise the fallback. */
export const hudColor = (value: unknown, fallback = '#f5f5ef'): string =>
  typeof value === 'string' && /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(value) ? value : fallback;

const IMAGE = /^(assets|assetpacks|addons|gamemodes)\/[\p{L}\p{M}\d_./ -]*\.(png|webp|jpe?g|gif|svg)$/iu;

/** Returns the path if it names an image in the installed content, otherwise an empty string. */
export function hudImagePath(value: unknown): string {
  const path = typeof value === 'string' ? value.trim() : '';
  const isSafe = IMAGE.test(path) && path.split('/').every((part) => !['', '.', '..'].includes(part));
  return isSafe ? path : '';
}
