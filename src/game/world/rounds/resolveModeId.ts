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
  // A mode inherits the aliases of the one that it extends.
  const isInherited = (other: string): boolean =>
    others.some((base) => Object.prototype.isPrototypeOf.call(modes[base] ?? {}, modes[other] ?? {}));
  const [first, second] = others.filter((other) => !isInherited(other));
  if (second !== undefined) throw new Error(`Ambiguous mode alias: ${id}`);
  return first ?? id;
}
