/** Returns a lookup by id that searches again only when the cached element has left the page. */
function domCache(root?: NonElementParentNode): (id: string) => HTMLElement | undefined {
  const found = new Map<string, HTMLElement | undefined>();
  return (id) => {
    const cached = found.get(id);
    if (cached?.isConnected) return cached;
    const element = ((root ?? document).getElementById(id) as HTMLElement | null) ?? undefined;
    found.set(id, element);
    return element;
  };
}

export const byId = domCache();
