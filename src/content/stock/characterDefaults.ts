const CIVILIAN: readonly string[] = ['casual', 'shirt', 'longSleeve', 'suit'];

/** The character models that people of a role have when nobody chose one for them. */
export const CHARACTER_DEFAULTS: ReadonlyMap<string, readonly string[]> = new Map([
  ['civilian', CIVILIAN],
  ['vendor', ['suit']],
]);

/** One of them; people with different numbers look different. */
export function defaultCharacterModel(role = 'civilian', variation = 0): string {
  const models = CHARACTER_DEFAULTS.get(role) ?? CIVILIAN;
  return models[Math.abs(variation) % models.length] ?? 'casual';
}
