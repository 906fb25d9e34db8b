import { resolve } from 'node:path';
import { defineConfig } from 'vitest/config';

// Tests stand beside what they test. `*.test.ts` runs in Node alone; `*.browser.test.ts` drives a real browser
// against the built program and runs after the build.
const browser = process.env.TEST_BROWSER === '1';

export default defineConfig({
  plugins: [
    {
      name: 'module-cache-exceptions',
      configureVitest({ experimental_defineCacheKeyGenerator: defineCacheKey }) {
        defineCacheKey(({ environment, id, sourceCode }) => {
          // Every test world has its own copy of the packages, in a temporary folder.
          const isTemporary = !id.startsWith(environment.config.root);
          // A glob's files come and go. Vitest itself doesn't see those with a type.
          return isTemporary || sourceCode.includes('import.meta.glob<') ? false : undefined;
        });
      },
    },
  ],
  resolve: {
    alias: [
      // Bundled packages import the interface where a build puts it; their tests run on its sources.
      { find: /^(?:\.\.\/)+js\/sdk\/(\w+)\.js$/, replacement: resolve(import.meta.dirname, 'src/sdk/$1.ts') },
    ],
  },
  test: {
    include: browser
      ? ['{src,testing,tools}/**/*.browser.test.{ts,tsx}']
      : ['{src,testing,tools,bundled}/**/*.test.{ts,tsx}'],
    exclude: browser ? [] : ['**/*.browser.test.{ts,tsx}', 'node_modules/**', 'dist/**'],
    setupFiles: browser ? ['testing/browser/setup.ts'] : [],
    // These only catch hangs, so they leave room for a busy machine.
    testTimeout: 600_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: browser ? 180_000 : 30_000 } },
    fileParallelism: !browser,
    // The browser tests of a worker share its modules, so that `testing/browser/gameBrowser.ts` can reuse a browser.
    isolate: !browser,
    // Keeps transformed modules between runs, so that a single test starts sooner.
    experimental: { fsModuleCache: true, fsModuleCachePath: '.cache/vitest' },
    // A busy machine that draws in software now and then lets a window wait too long.
    retry: browser ? 1 : 0,
  },
});
