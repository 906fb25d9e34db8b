// Validates the items that packages define, once on registration.
import { GUN_VIEWS } from '#content/stock/gunViews.ts';
import { INVENTORY } from '#content/stock/inventory.ts';
import { ITEMS } from '#content/stock/items.ts';
import { SOUNDS } from '#content/stock/sounds.ts';
import { WEAPON_MUZZLES } from '#content/stock/weaponMuzzles.ts';
import { assert, isNumberList } from '#core/checks.ts';
import { nearestName } from '#core/nearestName.ts';
import { isRecord } from '#core/plainData.ts';
import { ammoDefinition, weaponDefinition } from '../weapons/weaponDefinition.ts';
import { checkSpelling, completeFields, ITEM_KINDS, itemRules } from './fieldRules.ts';

type Row = Readonly<Record<string, unknown>>;

export interface CheckedRow {
  readonly row: object;
  /** One sentence for each field that seems wrong. */
  readonly hints: readonly string[];
}

const HELD_IN = ['primary', ...INVENTORY.weapons, 'throwable'];
const HELD_KINDS = ['gun', 'melee', 'tool', 'throwable'];

/** Throws on the first error. `declared` lists the items that the package has yet to define. */
export function packageItem(id: string, given: Row, declared: readonly string[]): CheckedRow {
  const subject = `items "${id}"`;
  const rules = itemRules(given.kind);
  if (!rules) {
    checkShape(subject, given);
    const meant = typeof given.kind === 'string' && nearestName(given.kind, ITEM_KINDS);
    const hint = `${subject} has an unknown kind "${given.kind}"; did you mean "${meant}"?`;
    return { row: given, hints: meant ? [hint] : [] };
  }
  const hints = checkSpelling(subject, given, rules);
  // A grenade's damage is that of its explosion.
  const needed = given.kind === 'throwable' && !given.fuse ? { ...rules, damage: 34 } : rules;
  const row = completeFields(subject, normalized(given), needed, hints);
  checkShape(subject, row);
  hints.push(...unknownSlot(subject, row));
  if (row.kind === 'gun') hints.push(...misspeltNames(subject, row, declared), ...unknownModel(subject, row));
  return { row, hints };
}

/** Packages' models have a dot in their ids, and may be registered after the gun. */
function unknownModel(subject: string, { model }: Row): string[] {
  if (typeof model !== 'string' || model.includes('.')) return [];
  const stock = Object.keys(WEAPON_MUZZLES);
  const isKnown = stock.includes(model) || Object.values(ITEMS).some((item) => item?.model === model);
  return isKnown ? [] : [`${subject} has an unknown model "${model}"; ${suggestion(model, stock)}`];
}

/** A gun's ammunition, view and sound may also be another package's, so only likely misspellings count. */
function misspeltNames(subject: string, gun: Row, declared: readonly string[]): string[] {
  const rounds = Object.keys(ITEMS).filter((id) => ITEMS[id]?.kind === 'ammo');
  const known = {
    ammo: [...rounds, ...declared],
    view: Object.keys(GUN_VIEWS),
    sound: Object.keys(SOUNDS),
  };
  return Object.entries(known).flatMap(([field, names]) => {
    const name = gun[field];
    const meant = typeof name === 'string' && !names.includes(name) && nearestName(name, names);
    return meant ? [`${subject} has an unknown ${field} "${name}"; did you mean "${meant}"?`] : [];
  });
}

function normalized(given: Row): Row {
  if (given.kind === 'gun') return weaponDefinition(given) as Row;
  return given.kind === 'ammo' ? (ammoDefinition(given) as Row) : given;
}

/** Every attachment is tested against the slots of every item, so a malformed one would break other packages. */
function checkShape(subject: string, { size, grids, inserts }: Row): void {
  const isGridSize = (value: unknown): boolean => isNumberList(value, 2, 0);
  const isSlot = (slot: unknown): boolean =>
    isRecord(slot) && typeof slot.id === 'string' && typeof slot.accepts === 'string';
  const isListOf = (value: unknown, test: (entry: unknown) => boolean): boolean =>
    value === undefined || value === null || (Array.isArray(value) && value.every(test));
  assert(size === undefined || isGridSize(size), `${subject} needs a size of [width, height]`);
  assert(isListOf(grids, isGridSize), `${subject} needs grids of [width, height]`);
  assert(isListOf(inserts, isSlot), `${subject} needs inserts with an id and what they accept`);
}

/** An item without a slot of its own is only carried. */
function unknownSlot(subject: string, { kind, equip }: Row): string[] {
  const isHeld = HELD_KINDS.includes(String(kind));
  if (typeof equip !== 'string' || !(isHeld || kind === 'clothing')) return [];
  const slots: readonly string[] = isHeld ? HELD_IN : INVENTORY.slots;
  return slots.includes(equip)
    ? []
    : [`${subject} has an unknown equip "${equip}"; ${suggestion(equip, slots)}`];
}

function suggestion(word: string, known: readonly string[]): string {
  const meant = nearestName(word, known);
  return meant === undefined ? `use one of ${known.join(', ')}` : `did you mean "${meant}"?`;
}
