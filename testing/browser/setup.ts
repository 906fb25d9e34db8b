// Runs before every browser test file: unexpected page errors fail the tests, and open games are closed.
import { afterAll, afterEach, beforeEach, test } from 'vitest';
import { reuseBrowsers } from './gameBrowser.ts';
import { openGames } from './openGames.ts';
import { takeExpectedErrors, takePageErrors } from './pageErrors.ts';

const expectedInFile: RegExp[] = [];
/** An error may arrive after the test that expected it has ended. */
const expectedEarlier: RegExp[] = [];
/** These fail the file: blamed on a test, they would vanish when it is retried. */
const betweenTests: string[] = [];
let sharedGames = new Set(openGames);

const closeBrowser = reuseBrowsers();
// Closed when the worker ends, since other files may run in it after this one.
// biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names of fixtures from the pattern
const workerTest = test.extend('worker', { scope: 'worker' }, ({}, { onCleanup }) => onCleanup(closeBrowser));
workerTest.beforeAll(({ worker }) => worker);

function failOn(errors: readonly string[], expected: readonly RegExp[]): void {
  const unexpected = errors.filter((error) => !expected.some((pattern) => pattern.test(error)));
  if (unexpected.length > 0) throw new Error(`Unexpected page errors:\n${unexpected.join('\n')}`);
}

beforeEach(() => {
  expectedInFile.push(...takeExpectedErrors());
  betweenTests.push(...takePageErrors());
  sharedGames = new Set(openGames);
});

afterEach(async () => {
  for (const game of openGames) if (!sharedGames.has(game)) await game.close();
  const expected = takeExpectedErrors();
  expectedEarlier.push(...expected);
  failOn(takePageErrors(), [...expectedInFile, ...expected]);
});

afterAll(async () => {
  for (const game of openGames) await game.close();
  const expected = [...expectedInFile, ...expectedEarlier, ...takeExpectedErrors()];
  failOn([...betweenTests, ...takePageErrors()], expected);
});
