/** The input of session planning: a world's packages and the systems they define. */
export interface PlannedPackages {
  /** By id. */
  readonly packages: ReadonlyMap<string, { readonly requires?: readonly string[] }>;
  readonly systemDefs: ReadonlyMap<string, PlannedSystem>;
}

interface PlannedSystem {
  readonly def: { readonly autoStart?: boolean };
  /** The id of its package. */
  readonly pkg: string;
}

interface PackagePlan {
  /** The ids of the packages that the session requires. */
  readonly required: ReadonlySet<string>;
  /** The ids of the chosen optional systems. */
  readonly systems: readonly string[];
}

/** Base packages that every session requires. */
const BASE_PACKAGES = ['npc', 'ui'];

/** Resolves a mode's required packages and the chosen optional systems. Throws on the first missing dependency. */
export function packagePlan(
  { packages, systemDefs }: PlannedPackages,
  { requires = [] }: { readonly requires?: readonly string[] },
  chosen: readonly string[] = [],
): PackagePlan {
  const required = new Set<string>();
  const need = (id: string): void => {
    if (required.has(id)) return;
    const manifest = packages.get(id);
    if (!manifest) throw new Error(`Missing required addon: ${id}`);
    required.add(id);
    // "id@major"
    for (const requirement of manifest.requires ?? []) need(requirement.split('@', 1)[0] ?? '');
  };

  for (const id of BASE_PACKAGES) if (packages.has(id)) need(id);
  for (const { def, pkg } of systemDefs.values()) if (def.autoStart) need(pkg);
  for (const id of requires) {
    const system = systemDefs.get(id);
    if (!system) throw new Error(`Missing required system: ${id}`);
    need(system.pkg);
  }
  const systems = [...new Set(chosen)].filter((id) => {
    const system = systemDefs.get(id);
    return system && !system.def.autoStart && !required.has(system.pkg);
  });
  return { required, systems };
}
