/** A mode class's map requirements. */
interface MapRequirements<Built> {
  readonly needs?: readonly string[];
  /** The required features that a built map lacks. */
  missingOn(map: Built): readonly string[];
}

export interface MapCompatibility {
  readonly missing: readonly string[];
  /** Whether the built map was checked, rather than the features that its package advertises. */
  readonly verified: boolean;
}

/** Whether a mode can run on a map of the catalogue, as far as is known before the map is built. */
export function mapCompatibility<Built extends { readonly def: { readonly id: string } }>(
  mode: MapRequirements<Built>,
  { id, menuFeatures }: { readonly id: string; readonly menuFeatures?: readonly string[] },
  built?: Built,
): MapCompatibility {
  if (built?.def.id === id) return { missing: mode.missingOn(built), verified: true };
  const missing = menuFeatures ? (mode.needs ?? []).filter((need) => !menuFeatures.includes(need)) : [];
  return { missing, verified: false };
}
