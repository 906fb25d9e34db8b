/** A gun's attachment slots. */
export const ATTACHMENT_SLOTS = {
  optic: { label: 'Optic' },
  muzzle: { label: 'Muzzle' },
  underbarrel: { label: 'Underbarrel' },
  magazine: { label: 'Magazine' },
} as const satisfies Record<string, { label: string }>;

export type AttachmentSlot = keyof typeof ATTACHMENT_SLOTS;

/** Metres from a sight's base to its dot, which must lie on the line of sight when aiming. */
export const DOT_HEIGHT = 0.02;

/** The mount properties that attachments may require, with their names for "does not fit" messages. */
export const MOUNT_PROPS = {
  class: 'weapon type',
  rail: 'rail',
  muzzle: 'muzzle thread',
  magazine: 'magazine',
} as const satisfies Record<string, string>;

export type MountProp = keyof typeof MOUNT_PROPS;

/** Display labels of mount values; a value without one is shown as is. */
export const MOUNT_LABELS = {
  class: {
    pistol: 'pistol',
    smg: 'SMG',
    rifle: 'rifle',
    dmr: 'marksman rifle',
    sniper: 'sniper rifle',
    shotgun: 'shotgun',
    lmg: 'machine gun',
  },
  rail: { picatinny: 'Picatinny rail', pistol: 'pistol rail', none: 'no rail' },
  muzzle: {
    pistol9: '9mm pistol thread',
    rifle556: '5.56 thread',
    rifle762: '7.62 thread',
    bmg50: '.50 BMG thread',
  },
  magazine: { glock: 'Glock magazine', smg9: 'SMG magazine', stanag: 'STANAG magazine', ak: 'AK magazine' },
} as const satisfies Record<MountProp, Record<string, string>>;

/** The labelled values of each mount property. */
export type KnownMount = { readonly [Prop in MountProp]: keyof (typeof MOUNT_LABELS)[Prop] };
