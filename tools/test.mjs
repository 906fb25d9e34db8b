// `npm test` runs everything that a change must pass: types, lint, layers, unit tests and browser tests. With arguments,
// only the tests whose path contains one of them. Installs missing dependencies and builds first.
import { spawn } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { filesBelow } from './build/fileTimes.mjs';
import { ensureBrowser, ensureDisplay } from './setup/browser.mjs';
import { ensureInstalled } from './setup/installed.mjs';

const root = resolve(import.meta.dirname, '..');
await ensureInstalled(root);

/**
 * Brings paths typed on Windows or completed by a shell into one form: `.\tools\setup` becomes
 * `tools/setup`.
 */
const words = process.argv.slice(2).map((word) => word.replaceAll('\\', '/').replace(/^\.\//, ''));
const isEverything = words.length === 0;
const named = ['src', 'testing', 'tools', 'bundled']
  .flatMap((folder) => filesBelow(root, folder))
  .filter((file) => /\.test\.tsx?$/.test(file) && words.some((word) => file.includes(word)));
const browserTests = named.filter((file) => /\.browser\.test\.tsx?$/.test(file));
const nodeTests = named.filter((file) => !browserTests.includes(file));
if (!isEverything && named.length === 0) {
  console.error(`No test's path contains ${words.join(' or ')}`);
  process.exit(1);
}
const needsBrowser = isEverything || browserTests.length > 0;
/**
 * Stays empty if no browser test is going to run. Otherwise the result reaches the browser tests
 * through their environment.
 */
const ZEMBRICK_BROWSER = needsBrowser ? ensureBrowser() : '';
if (needsBrowser) ensureDisplay();

/**
 * Taken after the installation, so the total covers the steps alone.
 */
const started = performance.now();
const steps = [];

/**
 * Runs a Node script and notes its result and duration for the summary. It resolves to false on
 * failure instead of throwing, so later steps still run. A child ended by a signal has the code
 * null and counts as failed.
 */
async function step(name, values, environment = {}) {
  const start = performance.now();
  const code = await new Promise((done) => {
    const child = spawn(process.execPath, values, {
      cwd: root,
      stdio: ['ignore', 'inherit', 'inherit'],
      env: { ...process.env, ...environment },
    });
    // A child that can't be started may send no `exit`, and the promise would then stay pending.
    child.on('error', () => done(1));
    child.on('exit', done);
  });
  steps.push({ name, ok: code === 0, seconds: (performance.now() - start) / 1000 });
  return code === 0;
}

const counts = { passed: 0, failed: 0, skipped: 0 };

async function tests(name, options = [], environment = {}) {
  // The process id keeps two test runs at the same time from overwriting each other's report.
  const report = resolve(root, `.cache/tests-${process.pid}.json`);
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  await step(name, ['node_modules/vitest/vitest.mjs', 'run', ...reporters, ...options], environment);
  try {
    const { numPassedTests, numFailedTests, numPendingTests } = JSON.parse(readFileSync(report, 'utf8'));
    counts.passed += numPassedTests;
    counts.failed += numFailedTests;
    counts.skipped += numPendingTests;
  } catch {
    // No report: the step has already failed and printed its error.
  }
  rmSync(report, { force: true });
}

/**
 * Without a full run the second entry is just `false`, which `Promise.all` passes through. The
 * result of the check is read from `steps` later.
 */
const [built] = await Promise.all([
  step('build', ['tools/build.mjs']),
  isEverything && step('check', ['tools/check.mjs']),
]);
// An empty list means no filter to Vitest. That is right for a full run, but if the arguments
// match browser tests alone, it would start far more than was asked for, hence the condition.
if (isEverything || nodeTests.length > 0) await tests('tests', nodeTests);
// Each worker has its own browsers; more than four at once only contend for the CPU.
const together = ['--file-parallelism', '--max-workers=4'];
// Left out after a failed build, which already makes the whole run fail. In a full run neither
// call names a file, so `TEST_BROWSER` is what tells this one from the first.
if (built && needsBrowser) {
  await tests('browser tests', [...together, ...browserTests], { TEST_BROWSER: '1', ZEMBRICK_BROWSER });
}

console.log('');
for (const { name, ok, seconds } of steps) {
  console.log(`${ok ? 'ok    ' : 'FAILED'} ${name.padEnd(14)} ${seconds.toFixed(1).padStart(6)} s`);
}
const good = built && steps.every(({ ok }) => ok);
console.log(`${good ? 'Everything passed' : 'Not everything passed'} in ${seconds(started)} s`);
console.log(`${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`);
process.exitCode = good ? 0 : 1;

/**
 * Gives whole seconds for the total. The loop above has a `seconds` of its own, a number from
 * `steps`.
 */
function seconds(since) {
  return ((performance.now() - since) / 1000).toFixed(0);
}
