/** What a session is planned with: the packages of a world and the systems that they bring along. */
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

export interface PackagePlan {
  /** The ids of the packages that the session can't do without. */
  readonly required: ReadonlySet<string>;
  /** The ids of the other systems that were chosen. */
  readonly systems: readonly string[];
}

/** The program's own content can't be left out. */
const ALWAYS = ['npc', 'ui'];

/** What a session of a mode needs, and what of the chosen systems comes on top. Throws what is missing first. */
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

  for (const id of ALWAYS) if (packages.has(id)) need(id);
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
