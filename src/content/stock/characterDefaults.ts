const CIVILIAN: readonly string[] = ['casual', 'shirt', 'longSleeve', 'suit'];

/** The default character models of each role. */
export const CHARACTER_DEFAULTS: ReadonlyMap<string, readonly string[]> = new Map([
  ['civilian', CIVILIAN],
  ['vendor', ['suit']],
]);

/** Picks one of a role's default models by variation number. */
export function defaultCharacterModel(role = 'civilian', variation = 0): string {
  const models = CHARACTER_DEFAULTS.get(role) ?? CIVILIAN;
  return models[Math.abs(variation) % models.length] ?? 'casual';
}
