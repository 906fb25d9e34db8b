/** What the class of a mode says of the maps that it can run on. */
interface PlacedMode<Built> {
  readonly needs?: readonly string[];
  /** What a built map lacks. */
  missingOn(map: Built): readonly string[];
}

export interface MapCompatibility {
  readonly missing: readonly string[];
  /** Asked of the map itself, and not only of what its package says. */
  readonly verified: boolean;
}

/** Whether a mode can run on a map of the catalogue, as far as it can be told before the map is built. */
export function mapCompatibility<Built extends { readonly def: { readonly id: string } }>(
  mode: PlacedMode<Built>,
  { id, menuFeatures }: { readonly id: string; readonly menuFeatures?: readonly string[] },
  built?: Built,
): MapCompatibility {
  if (built?.def.id === id) return { missing: mode.missingOn(built), verified: true };
  const missing = menuFeatures ? (mode.needs ?? []).filter((need) => !menuFeatures.includes(need)) : [];
  return { missing, verified: false };
}
