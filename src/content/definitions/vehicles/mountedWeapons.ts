import { VEHICLE_WEAPONS } from '#content/stock/vehicleWeapons.ts';
import { assert } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { checkNumber, type Fields, hasId } from './fieldChecks.ts';
import type { RigDefinition } from './vehicleSchema.ts';

/** The `from` values that alternate between a left and a right anchor. */
export const MUZZLE_PAIRS = new Map<unknown, readonly string[]>([
  ['pods', ['podL', 'podR']],
  ['nose', ['gunL', 'gunR']],
]);

/** Whether a weapon has its own anchor, the one that it fires from, or both of a pair. */
export function hasMuzzle(id: string, weapon: unknown, anchors: object): boolean {
  const isAnchor = (name: unknown): boolean => hasId(anchors, name);
  const { from } = fieldsOf(weapon);
  return isAnchor(id) || isAnchor(from) || (MUZZLE_PAIRS.get(from)?.every(isAnchor) ?? false);
}

const noMuzzle = (id: string): string => `Choose a muzzle anchor for mounted weapon: ${id}`;

/** Checks that the seats' weapons exist and, if `anchors` is given, that each has a muzzle. */
export function checkSeatWeapons(
  seats: readonly Fields[],
  own: Fields,
  anchors?: RigDefinition['anchors'],
): void {
  const known: Fields = { ...VEHICLE_WEAPONS, ...own };
  const ids = seats
    .flatMap(({ weapons }) => weapons ?? [])
    .map((id) => {
      assert(hasId(known, id), `Unknown mounted weapon: ${id}`);
      return id;
    });
  if (!anchors) return;
  for (const id of ids) assert(hasMuzzle(id, known[id], anchors), noMuzzle(id));
}

/** Validates one of the definition's own weapons and applies its defaults. */
export function mountedWeapon(id: string, value: unknown, { anchors }: RigDefinition): Fields {
  assert(
    isRecord(value) && (value.kind === 'hitscan' || value.kind === 'shell'),
    `Invalid mounted weapon: ${id}`,
  );
  const weapon = { ...value };
  checkNumber(weapon.interval, 'weapon interval', 0.001);
  checkNumber(weapon.magazine, 'weapon magazine', 1, 100_000);
  if (weapon.kind === 'hitscan') {
    checkNumber(weapon.damage, 'weapon damage', 0);
    checkNumber(weapon.range, 'weapon range', 0.001);
    weapon.spread = checkNumber(weapon.spread ?? 0, 'weapon spread', 0, 1);
  } else {
    checkNumber(weapon.speed, 'projectile speed', 0);
    checkNumber(weapon.direct, 'projectile damage', 0);
    checkNumber(weapon.gravity ?? 0, 'projectile gravity', 0);
    if (weapon.splash) {
      const { damage, radius } = fieldsOf(weapon.splash);
      checkNumber(damage, 'explosion damage', 0);
      checkNumber(radius, 'explosion radius', 0.001, 1000);
    }
  }
  assert(hasId(anchors, weapon.from), noMuzzle(id));
  return weapon;
}
