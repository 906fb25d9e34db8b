// Type-checks the bundled packages against the SDK, with the lenient settings that modders' editors use.
import { spawnSync } from 'node:child_process';

const args = ['node_modules/typescript/bin/tsc', '--project', 'bundled/jsconfig.json', '--pretty', 'false'];
const { stdout, stderr, error } = spawnSync(process.execPath, args, { encoding: 'utf8' });
if (error) throw error;
// The SDK's sources are written for strict settings, and are checked with those.
const errors = `${stdout}${stderr}`
  .split(/^(?=\S)/m)
  .filter((text) => text.trim() && !text.startsWith('src/'));
console.error(errors.join(''));
process.exitCode = errors.length > 0 ? 1 : 0;
