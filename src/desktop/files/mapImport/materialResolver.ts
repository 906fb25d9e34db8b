/*
 * Resolves a material name to its properties by reading and parsing its VMT. A patch first
 * resolves its `include` through the same function, then lays its own blocks on top. The chain of
 * paths travels down the recursion, while the cache is shared by all lookups of one resolver.
 */
import { type MaterialProperties, parseSourceMaterial } from '#content/source/sourceMaterial.ts';
import { assert } from '#core/checks.ts';
import type { MaterialLookup } from './contentReader.ts';
import { materialPath } from './materialFiles.ts';

/** The material itself and seven ancestors. */
const MAX_PATCH_CHAIN = 8;

/** Returns a cached lookup of a material's properties, with patch materials merged onto what they include. */
export function materialResolver(
  lookup: MaterialLookup,
): (name: string) => Promise<MaterialProperties | undefined> {
  const cache = new Map<string, MaterialProperties>();

  async function resolve(name: string, chain: readonly string[]): Promise<MaterialProperties | undefined> {
    const path = materialPath(name, 'vmt');
    assert(!chain.includes(path) && chain.length < MAX_PATCH_CHAIN, 'Cyclic/deep VMT patch');
    if (cache.has(path)) return cache.get(path);
    const bytes = await lookup(path);
    // A missing material isn't cached, so it is looked up again when next named.
    if (!bytes) return undefined;
    const { shader, properties } = parseSourceMaterial(new TextDecoder().decode(bytes));
    const resolved = shader === 'patch' ? await applyPatch(properties, [...chain, path]) : properties;
    cache.set(path, resolved);
    return resolved;
  }

  async function applyPatch({ include, insert, replace }: MaterialProperties, chain: readonly string[]) {
    const base = typeof include === 'string' ? await resolve(include, chain) : undefined;
    // Later spreads win: `replace` beats `insert`, which beats the base. A missing base leaves
    // just the patch's own values.
    return { ...base, ...asBlock(insert), ...asBlock(replace) };
  }

  return (name) => resolve(name, []);
}

const asBlock = (value: MaterialProperties[string] | undefined) => (typeof value === 'object' ? value : {});
