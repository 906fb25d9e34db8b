// The effects of attachments on gun stats.
import { AIM_FOV_RANGE } from '#content/definitions/weapons/weaponDefinition.ts';
import type { AttachmentDefinition, GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { clamp } from '#core/math.ts';
import { baseOf, insertSlots } from './insertSlots.ts';
import type { ItemInstance } from './item.ts';

/** The numeric stats that attachments may change, with the range each is clamped to. */
export const ATTACHMENT_STATS = {
  spread: [0, 1],
  aimSpread: [0.01, 2],
  recoil: [0, 1],
  aimFov: AIM_FOV_RANGE,
  aimSpeed: [0.5, 60],
  soundVolume: [0, 2],
  noise: [0, 3],
  magazine: [1, 999],
  reloadTime: [0.1, 20],
  range: [5, 2000],
  fireInterval: [0.02, 10],
  moveMultiplier: [0.3, 1.5],
} as const satisfies Partial<Record<keyof GunDefinition, readonly [min: number, max: number]>>;

/** The boolean stats that attachments may set. */
export const BOOLEAN_STATS = ['scope'] as const satisfies readonly (keyof GunDefinition)[];

/** Degrees: the aim view of a gun whose own scope gave way to another optic. */
const UNSCOPED_AIM_FOV = 50;

/** The stock model whose scope is a part of the gun: any other optic goes on top of it. */
const SCOPED_MODEL = 'sniper50';

type Stat = keyof typeof ATTACHMENT_STATS;

const isStat = (name: string): name is Stat => Object.hasOwn(ATTACHMENT_STATS, name);
const isSwitch = (name: string): boolean => (BOOLEAN_STATS as readonly string[]).includes(name);

type Attachment = ItemInstance & { readonly def: AttachmentDefinition };

/** An item's attachments, in slot order. */
export const attachmentsOf = (item: ItemInstance): Attachment[] =>
  Object.values(item.inserts ?? {}).filter(
    (inserted): inserted is Attachment =>
      inserted !== undefined && 'attachment' in inserted.def && inserted.def.attachment !== undefined,
  );

/** The gun definition with the attachments' effects applied. */
export function effectiveDef(
  base: GunDefinition,
  attachments: readonly Pick<Attachment, 'id' | 'def'>[],
): GunDefinition {
  if (attachments.length === 0) return base;
  const { noise = 1, soundVolume = 1 } = base;
  const stats: Record<string, unknown> = { ...base, baseDef: base, noise, soundVolume };
  if (base.scope && base.model !== SCOPED_MODEL && attachments.some(({ def }) => def.fits === 'optic'))
    Object.assign(stats, { scope: false, aimFov: UNSCOPED_AIM_FOV });
  for (const { def } of attachments) {
    const { set = {}, mul = {}, add = {} } = def.attachment ?? {};
    for (const [name, value] of Object.entries(set)) {
      if (isStat(name) ? Number.isFinite(value) : isSwitch(name)) stats[name] = value;
    }
    for (const [name, factor] of Object.entries(mul)) change(stats, name, (value) => value * factor);
    for (const [name, more] of Object.entries(add)) change(stats, name, (value) => value + more);
  }
  for (const [name, [least, most]] of Object.entries(ATTACHMENT_STATS)) {
    const value = stats[name];
    if (typeof value === 'number' && value !== base[name as Stat]) stats[name] = clamp(value, least, most);
  }
  if (typeof stats.magazine === 'number') stats.magazine = Math.max(1, Math.round(stats.magazine));
  stats.attachmentIds = attachments.map(({ id }) => id);
  return Object.freeze(stats) as unknown as GunDefinition;
}

function change(stats: Record<string, unknown>, name: string, next: (value: number) => number): void {
  const value = isStat(name) ? stats[name] : undefined;
  const changed = typeof value === 'number' ? next(value) : Number.NaN;
  // Ignore modifiers that give a non-finite result.
  if (Number.isFinite(changed)) stats[name] = changed;
}

/** Recomputes a gun's stats from its attachments. Returns the number of rounds that no longer fit its magazine. */
export function refreshItemStats(item: ItemInstance): number {
  const base = item.baseDef ?? baseOf(item.def);
  if (base.kind !== 'gun' || !base.attachments || insertSlots(base).length === 0) return 0;
  const def = effectiveDef(base, attachmentsOf(item));
  item.baseDef = base;
  item.def = def;
  const { ammo } = item;
  if (ammo === undefined || !Number.isFinite(ammo) || ammo <= def.magazine) return 0;
  item.ammo = def.magazine;
  return ammo - def.magazine;
}

/** The noise multiplier of the held weapon. */
export function weaponNoise({ item }: { readonly item: { readonly def: object } }): number {
  return ('noise' in item.def ? (item.def.noise as number | undefined) : undefined) ?? 1;
}
