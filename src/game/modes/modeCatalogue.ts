import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import {
  isPackageAvailable,
  onPackageFailure,
  packageModules,
  reportPackageFailure,
  reportPackageMistake,
} from '#content/packages/installedPackages.ts';
import { packageMetadata } from '#content/packages/packageMetadata.ts';
import { openTable } from '#content/stock/openTable.ts';
import { registerModeRoleSpawn } from '#game/sandbox/catalog/registerSpawns.ts';
import { GameMode } from './gameMode.ts';
import { modeMistakes } from './modeMistakes.ts';

/** The installed modes by id, in load order. */
export const MODES = openTable<object, typeof GameMode>({});

/** Runs the installed modes' entry scripts and rebuilds the catalogue. */
export async function loadModes(): Promise<void> {
  for (const id of Object.keys(MODES)) delete MODES[id];
  onPackageFailure(({ type, id }) => {
    if (type === 'mode') delete MODES[id];
  });
  const roleSpawns: Parameters<typeof registerModeRoleSpawn>[] = [];
  for (const { manifest, module } of await packageModules('mode')) {
    if (!isPackageAvailable(manifest)) continue;
    try {
      const mode = installedMode(manifest, module.default);
      // Read here, since a getter may throw. Worlds read `provides` of all modes before they install any.
      void mode.provides;
      for (const [role, spec] of Object.entries(mode.roles ?? {})) {
        roleSpawns.push([manifest.id, role, { ...spec, sourceLabel: mode.label }]);
      }
      MODES[manifest.id] = mode;
      for (const mistake of modeMistakes(mode)) await reportPackageMistake(manifest, mistake);
    } catch (error) {
      reportPackageFailure(manifest, error);
    }
  }
  // Roles are validated later, by each world.
  for (const [id, role, spec] of roleSpawns) if (MODES[id]) registerModeRoleSpawn(id, role, spec);
}

/** Validates a package's exported class and sets the manifest's display metadata on it. */
function installedMode(manifest: CatalogRecord, exported: unknown): typeof GameMode {
  if (!isModeClass(exported)) {
    const advice =
      exported === undefined
        ? `${manifest.entry} has no "export default class"`
        : 'import that class from "../../js/sdk/modes.js"';
    throw new Error(`Mode ${manifest.id} must extend GameMode (${advice})`);
  }
  // Two packages may export one class, but each needs metadata of its own.
  const isTaken = Object.hasOwn(exported, 'packageManifest') && exported.packageManifest?.id !== manifest.id;
  const mode = isTaken ? class extends exported {} : exported;
  const metadata = Object.freeze(packageMetadata(manifest, mode));
  const { label, summary: about } = metadata;
  const statics = { packageManifest: manifest, label, about, packageMetadata: metadata };
  for (const [name, value] of Object.entries(statics)) {
    Object.defineProperty(mode, name, { value, enumerable: true, configurable: true });
  }
  return mode;
}

const isModeClass = (value: unknown): value is typeof GameMode =>
  typeof value === 'function' && value.prototype instanceof GameMode;
