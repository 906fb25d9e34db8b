/** Where a process gets its packages from. Addresses are relative to the content root. */
export interface PackageSource {
  /** The content catalogue as it is now. */
  catalog(): Promise<unknown>;
  /** Loads and runs an entry script. A process that must not run package code has none. */
  module?: (address: string) => Promise<PackageModule>;
  /** Reads a JSON file; undefined when there is no such file. */
  json?: (address: string) => Promise<unknown>;
}

export type PackageModule = { readonly default?: unknown; readonly [name: string]: unknown };

/** The packages as the shell serves them to its windows. `contentRoot` is the address of the page's folder. */
export const servedPackages = (contentRoot: string): PackageSource => ({
  async catalog() {
    const answer = await fetch(new URL('content-catalog.json', contentRoot), { cache: 'no-store' });
    if (!answer.ok) {
      throw new Error(
        'Content catalog unavailable. Run the content build (npm run build) before publishing.',
      );
    }
    return answer.json();
  },
  module: (address) => import(/* @vite-ignore */ new URL(address, contentRoot).href),
  async json(address) {
    const answer = await fetch(new URL(address, contentRoot), { cache: 'no-store' });
    if (answer.status === 404) return undefined;
    if (!answer.ok) throw new Error(`${address} could not be read (${answer.status})`);
    return answer.json();
  },
});
