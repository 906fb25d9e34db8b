import { INVENTORY } from '#content/stock/inventory.ts';
import { esc } from '#sdk/hud/markup.ts';
import { setAttribute, setClass, setHidden, setHtml, setText } from '#sdk/hud/pageWrites.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { byId } from '../byId.ts';

/** The contents of the weapon panel, for a held item or a vehicle's seat. Empty notes are hidden. */
interface WeaponReadout {
  readonly name: string;
  readonly kind: string;
  readonly ammo: string;
  readonly reloadNote: string;
  readonly emptyNote: string;
  /** Escaped markup. */
  readonly slots: string;
}

export function drawWeapon({ name, kind, ammo, reloadNote, emptyNote, slots }: WeaponReadout): void {
  const panel = byId('weapon');
  setAttribute(panel, 'data-kind', kind);
  // A mounted weapon needn't have a name.
  const isUnarmed = !name && !ammo;
  setClass(panel, 'unarmed', isUnarmed);
  // A vehicle's seat may have neither weapons nor instruments.
  setHidden(panel, isUnarmed && !slots);
  setText(byId('weaponName'), name);
  setText(byId('ammo'), ammo);
  drawNote('reloadNote', reloadNote);
  drawNote('emptyNote', emptyNote);
  setHtml(byId('slots'), slots);
}

/** Shows a text, or hides its element while it is empty. */
export function drawNote(id: string, text: string): void {
  const element = byId(id);
  if (text) setText(element, text);
  setHidden(element, !text);
}

export function drawHeldItem(player: Character): void {
  const { item, reloading } = player;
  const { name, kind } = item.def;
  const reserve = kind === 'gun' ? player.reserveFor(item) : 0;
  const isEmpty = kind === 'gun' && !item.ammo && !reloading;
  const advice = reserve > 0 ? 'Reload to continue' : 'Out of ammo';
  // On a boat's seat, tools are out of use, as everything is for the dead.
  const isShown = player.alive && (kind !== 'tool' || !player.seated);
  drawWeapon({
    name: isShown ? name : '',
    kind,
    ammo: isShown ? ammoText(player, reserve) : '',
    reloadNote: reloading ? 'Reloading' : '',
    emptyNote: isEmpty ? advice : '',
    slots: isShown ? slotLine(player) : '',
  });
}

function ammoText({ item: { id, def, ammo = 0 }, inv }: Character, reserve: number): string {
  if (def.kind === 'tool') return def.useHint ?? 'Hold to use';
  if (def.kind === 'gun') return `${ammo} / ${reserve}`;
  if (def.kind === 'melee') return '';
  return 'infinite' in def && def.infinite ? '∞' : `× ${inv.count(id)}`;
}

/** What the slot line shows for each number key, and its markup; kept because building it is slow. */
const slotCache = { names: [] as string[], throwables: 0, held: undefined as Character['held'], markup: '' };

function slotLine(player: Character): string {
  const { names } = slotCache;
  let throwables = 0;
  let isStale = player.held !== slotCache.held;
  INVENTORY.keys.forEach((key, index) => {
    const { id, def } = player.itemFor(key);
    // An empty key holds rocks, and is left out.
    const name = id === 'rock' && key !== 'rocks' ? '' : def.name;
    if (name && key === 'throwable') throwables = player.inv.count(id);
    isStale ||= name !== names[index];
    names[index] = name;
  });
  if (isStale || throwables !== slotCache.throwables) {
    const { held } = player;
    Object.assign(slotCache, { throwables, held, markup: slotMarkup(names, held, throwables) });
  }
  return slotCache.markup;
}

const slotMarkup = (names: readonly string[], held: Character['held'], throwables: number): string =>
  INVENTORY.keys
    .flatMap((key, index) => {
      const count = key === 'throwable' ? ` ×${throwables}` : '';
      const mark = key === held ? ' class="held"' : '';
      return names[index] ? `<span${mark}><b>${index + 1}</b> ${esc(names[index])}${count}</span>` : [];
    })
    .join('   ');
