// Packs the built program into installers for Linux and Windows, and signs the update feed.
import { mkdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { RELEASE } from '#desktop/release.ts';
import { readCommandLine } from '../setup/commandLine.mjs';
import { publicKeyOf, writeFeed } from './feed.ts';
import { LINUX_SYSTEM, packLinux } from './linux.ts';
import { CHECKOUT, stage } from './stage.ts';
import { canPackWindows, packWindows, WINDOWS_SYSTEM } from './windows.ts';

const { values } = readCommandLine('npm run package -- [--key FILE]', {
  options: { key: { type: 'string' } },
});
const keyFile = values.key?.toString();
const key = keyFile && readFileSync(resolve(process.env.INIT_CWD ?? '.', keyFile), 'utf8');
if (key && publicKeyOf(key) !== RELEASE.publish?.publicKey.trim()) {
  console.error(`src/desktop/release.ts has to name the feed, and this public key:\n${publicKeyOf(key)}`);
  process.exit(1);
}
const { version } = JSON.parse(readFileSync(join(CHECKOUT, 'package.json'), 'utf8')) as { version: string };
const output = join(CHECKOUT, 'release');
rmSync(output, { recursive: true, force: true });
mkdirSync(output);

const systems = { [LINUX_SYSTEM]: packLinux, ...(canPackWindows() && { [WINDOWS_SYSTEM]: packWindows }) };
const installers: Record<string, string> = {};
for (const [system, pack] of Object.entries(systems)) {
  const folder = join(CHECKOUT, '.cache/package', system);
  stage(folder, version, RELEASE);
  const file = await pack(folder, version, output);
  rmSync(folder, { recursive: true });
  console.log(`release/${file}: ${(statSync(join(output, file)).size / 1e6).toFixed(1)} MB`);
  installers[system] = file;
}
if (key) writeFeed(output, version, installers, key);
if (!canPackWindows()) console.warn('No Windows installer: it needs the packages nsis and chromium.');
