import { defineConfig } from 'vitest/config';

// Tests stand beside what they test. `*.test.ts` runs in Node alone; `*.browser.test.ts` drives a real browser
// against the built program and runs after the build.
const browser = process.env.TEST_BROWSER === '1';

export default defineConfig({
  test: {
    include: browser ? ['{src,tools}/**/*.browser.test.ts'] : ['{src,tools,bundled}/**/*.test.ts'],
    exclude: browser ? [] : ['**/*.browser.test.ts', 'node_modules/**', 'dist/**'],
    testTimeout: browser ? 60_000 : 10_000,
    fileParallelism: !browser,
  },
});
