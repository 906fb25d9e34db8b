import { recordKeys } from '#core/plainData.ts';
import type { StockDamageKind } from './damageKind.ts';

export interface HitZone {
  readonly label: string;
  /** Damage multiplier. */
  readonly damage: number;
}

const zones = {
  head: { label: 'Head', damage: 2.2 },
  neck: { label: 'Neck', damage: 1.6 },
  thorax: { label: 'Upper chest', damage: 1 },
  stomach: { label: 'Stomach', damage: 0.9 },
  arms: { label: 'Arms', damage: 0.6 },
  legs: { label: 'Legs', damage: 0.65 },
} as const satisfies Record<string, HitZone>;

export type HitZoneId = keyof typeof zones;

/** Zone bands as fractions of the body's height or, when prone, of its length from the feet. */
export interface ZoneBands {
  /** Lowest first; `to` is each band's exclusive upper bound. */
  readonly bands: readonly { readonly zone: HitZoneId; readonly to: number }[];
  /** Between `from` and `to`, hits further out than `side` × half the body's width are arm hits. */
  readonly arms?: { readonly from: number; readonly to: number; readonly side: number };
}

export interface ZoneLayout extends ZoneBands {
  readonly prone?: ZoneBands;
}

const HITS_ZONE: Readonly<Record<StockDamageKind, boolean>> = {
  bullet: true,
  thrown: true,
  melee: true,
  explosion: false,
  crush: false,
  other: false,
};

/** Hit zones and their damage multipliers. */
export const HIT_ZONES: {
  readonly zones: Readonly<Record<HitZoneId, HitZone>>;
  /** The damage kinds that hit a zone; all others apply to the whole body. */
  readonly kinds: readonly string[];
  readonly layouts: { readonly humanoid: ZoneLayout };
} = {
  zones,
  kinds: recordKeys(HITS_ZONE).filter((kind) => HITS_ZONE[kind]),
  layouts: {
    humanoid: {
      bands: [
        { zone: 'legs', to: 0.48 },
        { zone: 'stomach', to: 0.62 },
        { zone: 'thorax', to: 0.82 },
        { zone: 'neck', to: 0.87 },
        { zone: 'head', to: Number.POSITIVE_INFINITY },
      ],
      arms: { from: 0.5, to: 0.84, side: 0.62 },
      prone: {
        bands: [
          { zone: 'legs', to: 0.45 },
          { zone: 'stomach', to: 0.58 },
          { zone: 'thorax', to: 0.8 },
          { zone: 'neck', to: 0.85 },
          { zone: 'head', to: Number.POSITIVE_INFINITY },
        ],
        arms: { from: 0.5, to: 0.85, side: 0.6 },
      },
    },
  },
};
