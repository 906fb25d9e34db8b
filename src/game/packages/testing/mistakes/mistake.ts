// A row of the table of typical mistakes, and the packages that make them.
import type { World } from '#game/world/world.ts';
import { addonPackage, modePackage, type PackageFiles } from '#testing/testContent.ts';

export type Mistakes = Readonly<Record<string, Mistake>>;

export interface Mistake {
  /** The row's packages. Their folders' names must be unique in the table: messages are assigned to rows by them. */
  readonly files: PackageFiles;
  /** Everything that is printed about the row, in order. */
  readonly says: readonly string[];
  /** What brings the mistake to light, if installing the packages and playing their modes and maps doesn't. */
  readonly play?: (world: World) => readonly string[];
}

/** A mode whose class has the given members. */
export const mode = (id: string, members: string, manifest?: object): PackageFiles =>
  modePackage(
    id,
    `import { GameMode } from '../../js/sdk/modes.js';
export default class extends GameMode {
${members}
}`,
    manifest,
  );

/** An addon whose `install` function has the given body; `provides` is the source of an object. */
export const addon = (id: string, install: string, provides = '{}'): PackageFiles =>
  addonPackage(
    id,
    `export default { id: '${id}', version: '1.0.0', provides: ${provides}, install(api) {
${install}
} };`,
  );

/** A playable map, with the given members in its definition. */
export const map = (id: string, members: string, manifest?: object): PackageFiles => ({
  [`maps/${id}/manifest.json`]: JSON.stringify({ id, version: '1.0.0', entry: 'index.js', ...manifest }),
  [`maps/${id}/index.js`]: `import flat from '../flat/flat.js';
export default { ...flat, id: '${id}', ${members} };`,
});

/** An addon with one item, a copy of a stock item with changed fields. */
export const item = (id: string, stock: string, changes: string): PackageFiles =>
  addon(
    id,
    `api.content.items.add('${id}.thing', { ...api.content.items.get('${stock}'), ${changes} });`,
    `{ items: ['${id}.thing'] }`,
  );

/** An addon with one object that has the given fields. */
export const object = (id: string, fields: string): PackageFiles =>
  addon(id, `api.objects.define('${id}.thing', { ${fields} });`, `{ objects: ['${id}.thing'] }`);

/** An asset pack with the given assets. */
export const assets = (id: string, fields: string, manifest?: object): PackageFiles => ({
  [`assetpacks/${id}/manifest.json`]: JSON.stringify({
    id,
    version: '1.0.0',
    entry: 'index.js',
    ...manifest,
  }),
  [`assetpacks/${id}/index.js`]: `export default { assets: { ${fields} } };`,
});

/** What is printed for an addon that failed in the second line of its script. */
export const unavailable = (id: string, reason: string): string =>
  `addon:${id} (addons/${id}) unavailable: Package ${id} failed to install: ${reason} (at addons/${id}/index.js:2)`;
