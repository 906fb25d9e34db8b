interface Named {
  readonly aliases?: readonly string[];
}

/** The id of the mode that is asked for by its id or another name. What no mode goes by stays as it is. */
export function resolveModeId(id: string, modes: Readonly<Record<string, Named | undefined>>): string {
  if (Object.hasOwn(modes, id)) return id;
  const others = Object.keys(modes).filter((other) => {
    const aliases: unknown = modes[other]?.aliases;
    return Array.isArray(aliases) && aliases.includes(id);
  });
  if (others.length > 1) throw new Error(`Ambiguous mode alias: ${id}`);
  return others[0] ?? id;
}
