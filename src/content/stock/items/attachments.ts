import type { AttachmentSlot, KnownMount } from '../attachmentSlots.ts';
import { mapRows } from '../rows.ts';
import type { AttachmentDefinition, GunDefinition } from './itemDefinition.ts';

type GunNumber = Extract<
  keyof GunDefinition,
  | 'spread'
  | 'aimSpread'
  | 'recoil'
  | 'aimFov'
  | 'aimSpeed'
  | 'soundVolume'
  | 'noise'
  | 'magazine'
  | 'reloadTime'
  | 'range'
  | 'fireInterval'
  | 'moveMultiplier'
>;

interface AttachmentRow extends Omit<AttachmentDefinition, 'kind'> {
  readonly fits: AttachmentSlot;
  readonly fitsMount: { readonly [Prop in keyof KnownMount]?: readonly KnownMount[Prop][] };
  readonly attachment: {
    readonly mul?: { readonly [Name in GunNumber]?: number };
    readonly add?: { readonly [Name in GunNumber]?: number };
    readonly set?: { readonly [Name in GunNumber]?: number } & { readonly scope?: boolean };
  };
  readonly look: {
    readonly shape: 'optic' | 'scope' | 'can' | 'brake' | 'grip' | 'laser' | 'mag';
    readonly color: number;
  };
}

export const ATTACHMENTS = mapRows(
  {
    redDot: {
      name: 'Red dot sight',
      fits: 'optic',
      size: [1, 1],
      fitsMount: { rail: ['picatinny'] },
      attachment: { mul: { aimSpread: 0.85, aimSpeed: 1.1 }, add: { aimFov: -4 } },
      look: { shape: 'optic', color: 0x2a2d30 },
    },
    pistolDot: {
      name: 'Pistol red dot',
      fits: 'optic',
      size: [1, 1],
      fitsMount: { rail: ['pistol'] },
      attachment: { mul: { aimSpread: 0.88, aimSpeed: 1.08 }, add: { aimFov: -2 } },
      look: { shape: 'optic', color: 0x34373a },
      color: 0x2a2d30,
    },
    scope4x: {
      name: '4× scope',
      fits: 'optic',
      size: [2, 1],
      fitsMount: { rail: ['picatinny'], class: ['rifle', 'dmr', 'sniper', 'lmg'] },
      attachment: { mul: { aimSpread: 0.6, aimSpeed: 0.7 }, set: { aimFov: 22, scope: true } },
      look: { shape: 'scope', color: 0x1f2326 },
    },
    pistolSuppressor: {
      name: 'Pistol suppressor (9mm)',
      fits: 'muzzle',
      size: [2, 1],
      fitsMount: { muzzle: ['pistol9'] },
      attachment: { mul: { soundVolume: 0.35, noise: 0.35, range: 0.92, recoil: 0.92 } },
      look: { shape: 'can', color: 0x303336 },
    },
    suppressor: {
      name: 'Rifle suppressor (5.56 / 7.62)',
      fits: 'muzzle',
      size: [2, 1],
      fitsMount: { muzzle: ['rifle556', 'rifle762'] },
      attachment: { mul: { soundVolume: 0.35, noise: 0.35, range: 0.92, recoil: 0.9 } },
      look: { shape: 'can', color: 0x303336 },
    },
    sniperSuppressor: {
      name: '.50 suppressor',
      fits: 'muzzle',
      size: [3, 1],
      fitsMount: { muzzle: ['bmg50'] },
      attachment: { mul: { soundVolume: 0.45, noise: 0.45, recoil: 0.85 } },
      look: { shape: 'can', color: 0x2b2d30 },
    },
    compensator: {
      name: 'Rifle compensator',
      fits: 'muzzle',
      size: [1, 1],
      fitsMount: { muzzle: ['rifle556', 'rifle762'] },
      attachment: { mul: { recoil: 0.7, spread: 1.05, noise: 1.15 } },
      look: { shape: 'brake', color: 0x4a4f53 },
    },
    foregrip: {
      name: 'Vertical foregrip',
      fits: 'underbarrel',
      size: [1, 1],
      fitsMount: { rail: ['picatinny'] },
      attachment: { mul: { recoil: 0.8, spread: 0.9, aimSpeed: 0.95 } },
      look: { shape: 'grip', color: 0x2c2e30 },
    },
    laser: {
      name: 'Laser sight',
      fits: 'underbarrel',
      size: [1, 1],
      fitsMount: { rail: ['picatinny'] },
      attachment: { mul: { spread: 0.8 } },
      look: { shape: 'laser', color: 0x3b2a2a },
    },
    pistolLight: {
      name: 'Pistol laser / light',
      fits: 'underbarrel',
      size: [1, 1],
      fitsMount: { rail: ['pistol'] },
      attachment: { mul: { spread: 0.85 } },
      look: { shape: 'laser', color: 0x463030 },
      color: 0x3b2a2a,
    },
    pistolExtMag: {
      name: 'Extended Glock magazine',
      fits: 'magazine',
      size: [1, 2],
      fitsMount: { magazine: ['glock'] },
      attachment: { mul: { magazine: 1.75, reloadTime: 1.1 } },
      look: { shape: 'mag', color: 0x26282a },
    },
    smgExtMag: {
      name: 'Extended SMG magazine',
      fits: 'magazine',
      size: [1, 2],
      fitsMount: { magazine: ['smg9'] },
      attachment: { mul: { magazine: 1.6, reloadTime: 1.12, aimSpeed: 0.97 } },
      look: { shape: 'mag', color: 0x26282a },
    },
    extendedMag: {
      name: 'Extended STANAG magazine',
      fits: 'magazine',
      size: [1, 2],
      fitsMount: { magazine: ['stanag'] },
      attachment: { mul: { magazine: 1.5, reloadTime: 1.15, aimSpeed: 0.95 } },
      look: { shape: 'mag', color: 0x26282a },
    },
  } satisfies Record<string, AttachmentRow>,
  (row: AttachmentRow): AttachmentDefinition => ({ kind: 'attachment', color: row.look.color, ...row }),
);

export type AttachmentId = keyof typeof ATTACHMENTS;
