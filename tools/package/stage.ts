// Collects the files of an installed version. Its folder is the application folder of the build, with what a checkout
// has around that.
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { RELEASE_FILE, type Release } from '#desktop/release.ts';
import { SERVER_DEFAULTS } from '#server/serverConfig.ts';
import { copyLicences } from './licences.ts';

export const CHECKOUT = resolve(import.meta.dirname, '../..');

/** The server loads it at run time. All other dependencies are in the bundles. */
const UNBUNDLED = 'ws';
/** Their types are part of the SDK's. */
const TYPED = ['@types/three', '@dimforge/rapier3d-compat'];

export function stage(folder: string, version: string, release: Release): void {
  rmSync(folder, { recursive: true, force: true });
  const put = (from: string, to = from, left = /\.(test|bench)\.ts$|[\\/]\.build\.json$/) =>
    cpSync(join(CHECKOUT, from), join(folder, to), { recursive: true, filter: (path) => !left.test(path) });
  put('dist', '.');
  put('bundled');
  put('installed/reference.md', 'bundled/reference.md');
  put(`node_modules/${UNBUNDLED}`);
  for (const name of TYPED) put(`node_modules/${name}`, undefined, /[\\/]examples$|\.(mjs|cjs|js|map|wasm)$/);
  // An installation finds the browser and installs the bundled packages with the code that a checkout uses.
  for (const path of ['tools/setup', 'tools/build', 'tools/package/installed']) put(path);

  // These are copied beside the versions.
  put('docs', 'shared/docs');
  put('src/client/window/icon.svg', 'shared/icon.svg');
  put('src/studio/icon.svg', 'shared/studio-icon.svg');
  const settings = JSON.parse(readFileSync(join(CHECKOUT, 'package.json'), 'utf8'));
  copyLicences(
    join(CHECKOUT, 'node_modules'),
    Object.keys(settings.dependencies),
    join(folder, 'shared/licences'),
  );
  const write = (path: string, value: unknown) =>
    writeFileSync(join(folder, path), `${JSON.stringify(value, null, 2)}\n`);
  mkdirSync(join(folder, 'server'));
  write('server/server.json', newServerSettings());
  // The installed packages are ES modules.
  write('shared/package.json', { type: 'module' });
  write(RELEASE_FILE, release);
  writeFileSync(
    join(folder, 'js/ui/buildVersion.js'),
    `export const APP_VERSION = ${JSON.stringify(version)};\n`,
  );
}

/** Not those of the checkout: whoever packs the program may host a server from it. */
function newServerSettings() {
  const { name, motd, port, password, adminPassword, maxPlayers, map, mode, settings } = SERVER_DEFAULTS;
  return {
    _help: 'Every setting is explained in docs/MULTIPLAYER.md.',
    name,
    motd,
    port,
    password,
    adminPassword,
    maxPlayers,
    map,
    mode,
    settings,
  };
}
