interface Named {
  readonly aliases?: readonly string[];
}

/** Resolves a mode id or alias to the id. An unknown name is returned unchanged. */
export function resolveModeId(id: string, modes: Readonly<Record<string, Named | undefined>>): string {
  if (Object.hasOwn(modes, id)) return id;
  const others = Object.keys(modes).filter((other) => {
    const aliases: unknown = modes[other]?.aliases;
    return Array.isArray(aliases) && aliases.includes(id);
  });
  if (others.length > 1) throw new Error(`Ambiguous mode alias: ${id}`);
  return others[0] ?? id;
}
