// One-line descriptions of guns and attachments, for menus.
import type { AttachmentDefinition, ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { attachmentTargets } from '#simulation/inventory/insertSlots.ts';

const SEPARATOR = ' · ';

const nameOf = (id: string): string => ITEMS[id]?.name ?? id;

/** Returns an empty string for items that are neither guns nor attachments. */
export function weaponDescription(definition: ItemDefinition): string {
  if (definition.kind === 'attachment') return attachmentDescription(definition);
  if (definition.kind !== 'gun') return '';
  const { ammo, magazine, fireInterval, reloadTime } = definition;
  const round = ITEMS[ammo];
  const parts = [
    // A package's gun may have none.
    ...(ammo ? [nameOf(ammo)] : []),
    `${magazine} rounds`,
    `${Math.round(60 / fireInterval)} rpm`,
    `${reloadTime}s reload`,
  ];
  if (round?.kind === 'ammo' && round.ballistics) {
    parts.push(`${round.ballistics.maxDamage}–${round.ballistics.minDamage} damage`);
  }
  return parts.join(SEPARATOR);
}

export function attachmentDescription(definition: AttachmentDefinition): string {
  const { mul = {}, add = {}, set = {} } = definition.attachment ?? {};
  const effects = [
    ...Object.entries(mul).map(([stat, factor]) => `${stat} ×${factor}`),
    ...Object.entries(add).map(([stat, more]) => `${stat} ${more >= 0 ? '+' : ''}${more}`),
    ...Object.entries(set).map(([stat, value]) => `${stat} = ${value}`),
  ];
  const ownId = Object.keys(ITEMS).find((id) => ITEMS[id] === definition);
  const guns = ownId === undefined ? [] : attachmentTargets(ownId).map(({ id }) => nameOf(id));
  const parts = [`${definition.fits} attachment`];
  if (effects.length > 0) parts.push(effects.join(', '));
  if (guns.length > 0) parts.push(`fits: ${[...new Set(guns)].join(', ')}`);
  return parts.join(SEPARATOR);
}
