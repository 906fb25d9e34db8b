import { isCharacterModel } from '#content/characters/characterModels.ts';
import type { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import { ITEMS } from '#content/stock/items.ts';
import { isWithin } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import type { ResolvedRole, RoleLook } from '#simulation/roles/role.ts';

const itemNamed = (id: unknown) => (typeof id === 'string' ? ITEMS[id] : undefined);

/** Throws for the role's first reference to content that isn't installed. */
export function checkRoleContent(role: ResolvedRole, bodies: Pick<BodyRegistry, 'get'>): void {
  const { body = 'human', loadout = [], oneOf = [], supplies = [], look, looks } = role;
  bodies.get(body);
  for (const id of [...loadout, ...oneOf]) {
    if (!itemNamed(id)) throw new Error(`equipment: unknown item ${id}`);
  }
  for (const supply of supplies) {
    const { id, count } = fieldsOf(supply);
    if (!itemNamed(id)) throw new Error(`supplies: unknown item ${id}`);
    if (Number.isInteger(count) && Number(count) >= 1) continue;
    throw new Error(`supplies ${id}: count must be a positive integer`);
  }
  for (const one of [look, ...Object.values(looks)]) checkLook(one);
}

function checkLook({ model = [], outfit = [] }: RoleLook): void {
  for (const id of typeof model === 'string' ? [model] : model) {
    if (!isCharacterModel(id)) throw new Error(`unknown character model ${id}`);
  }
  for (const entry of outfit) checkOutfitEntry(entry);
}

function checkOutfitEntry(entry: unknown): void {
  const { id, pick = [id], chance = 1 }: Record<string, unknown> = isRecord(entry) ? entry : { id: entry };
  const isChoice = Array.isArray(pick) && pick.length > 0 && pick.every((one) => typeof one === 'string');
  if (!isChoice) throw new Error('outfit pick needs item ids');
  if (!isWithin(chance, 0, 1)) throw new Error('outfit chance must be 0–1');
  for (const one of pick) {
    const item = itemNamed(one);
    if (!item) throw new Error(`outfit: unknown item ${one}`);
    if (item.kind !== 'clothing') throw new Error(`outfit ${one} is not clothing`);
  }
}
