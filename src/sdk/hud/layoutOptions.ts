import { isWithin } from '#core/checks.ts';
import { isRecord, recordKeys } from '#core/plainData.ts';
import { HUD_ANCHORS, HUD_PARTS } from './hudPlaces.ts';

export type HudAnchor = (typeof HUD_ANCHORS)[number];
export type HudPart = keyof typeof HUD_PARTS;

/** An element's place in the HUD's lanes. */
export interface LayoutOptions {
  readonly anchor: HudAnchor;
  /** Ascending from the top of the lane. */
  readonly order: number;
  /** Shown only at the comfortable density. */
  readonly detail: boolean;
  /** Pixels, 60 to 1200; at most the lane's width. */
  readonly width: number;
}

export type LanePlacement = Partial<LayoutOptions>;
export const LANE_FIELDS = recordKeys<keyof LayoutOptions>({
  anchor: true,
  order: true,
  detail: true,
  width: true,
});
/** For each base part: true shows it, false suppresses it, a placement moves it into a lane. */
export type BaseOptions = Partial<
  Record<HudPart, boolean | (LanePlacement & { readonly visible?: boolean })>
>;
type CheckedBaseOptions = Partial<Record<HudPart, boolean | (LayoutOptions & { readonly visible: boolean })>>;

export function layoutOptions(options: LanePlacement = {}): LayoutOptions {
  const { anchor = 'top-center', order = 0, detail = false, width = 320 } = options;
  const isValid =
    HUD_ANCHORS.includes(anchor) &&
    Number.isFinite(order) &&
    typeof detail === 'boolean' &&
    isWithin(width, 60, 1200);
  if (!isValid) throw new Error('Invalid HUD layout; use an anchor, order, width and detail flag');
  return { anchor, order, detail, width };
}

export function baseOptions(options: BaseOptions = {}): CheckedBaseOptions {
  const parts = Object.entries(options).map(([name, value]: [string, unknown]) => {
    if (!Object.hasOwn(HUD_PARTS, name)) throw new Error(`Unknown base HUD part: ${name}`);
    if (typeof value === 'boolean') return [name, value];
    if (!isRecord(value)) throw new Error('HUD part needs true, false or layout options');
    return [name, { ...layoutOptions(value), visible: value.visible !== false }];
  });
  return Object.fromEntries(parts);
}
