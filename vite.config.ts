import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename, posix, resolve } from 'node:path';
import { defineConfig, type Plugin } from 'vite';

// One build for the pages, the SDK, the shell, the server and the master list. They share chunks, so a package that imports
// `/js/sdk/index.js` gets the same class instances as the game.

const root = import.meta.dirname;

const entries: Record<string, string> = {
  'js/game': 'src/client/window/index.html',
  'js/studio': 'src/studio/studio.html',
  'js/desktop/main': 'src/desktop/main.ts',
  'js/desktop/contentManifest': 'src/desktop/contentManifest.ts',
  'js/desktop/importWorker': 'src/desktop/files/mapImport/importWorker.ts',
  'js/desktop/gameBridge': 'src/desktop/bridges/gameBridge.ts',
  'js/desktop/studioBridge': 'src/desktop/bridges/studioBridge.ts',
  'js/desktop/pageLink': 'src/desktop/platform/page/pageLink.ts',
  'js/desktop/dialogPage': 'src/desktop/platform/dialogs/dialogPage.ts',
  'js/server/main': 'src/server/main.ts',
  'js/masterList/main': 'src/masterList/main.ts',
  'js/tools/headless': 'tools/headless/main.ts',
  'js/sdk/index': 'src/sdk/index.ts',
  'js/sdk/modes': 'src/sdk/modes.ts',
  'js/sdk/controls': 'src/sdk/controls.ts',
  'js/sdk/vehicles': 'src/sdk/vehicles.ts',
  'js/sdk/creator': 'src/sdk/creator.ts',
  'js/sdk/logic': 'src/sdk/logic.ts',
  'js/sdk/files': 'src/sdk/files.ts',
  'js/sdk/legacy': 'src/sdk/legacy.ts',
};

/** Emits the HTML pages at the root of the application folder, wherever their sources are. */
const pagesAtRoot: Plugin = {
  name: 'pages-at-root',
  enforce: 'post',
  generateBundle(_options, bundle) {
    for (const file of Object.values(bundle)) {
      if (file.type === 'asset' && file.fileName.endsWith('.html')) file.fileName = basename(file.fileName);
    }
  },
};

/**
 * Modules that are written after bundling, so they are kept external and imported by their output paths. None of them is
 * part of the content digest: builds that ask different master lists can join each other.
 */
const identity = new Map([
  ['buildVersion.ts', 'js/ui/buildVersion.js'],
  ['buildContent.ts', 'js/net/buildContent.js'],
  ['masterServerUrl.ts', 'js/deploy.js'],
]);
const externalIdentity: Plugin = {
  name: 'external-build-identity',
  enforce: 'pre',
  resolveId(source) {
    const written = identity.get(posix.basename(source));
    return written ? { id: `written:${written}`, external: true } : null;
  },
  generateBundle(_options, bundle) {
    for (const file of Object.values(bundle)) {
      if (file.type !== 'chunk') continue;
      const folder = posix.dirname(file.fileName);
      file.code = file.code.replace(/(["'])written:(.*?)\1/g, (_, quote, written) => {
        const path = posix.relative(folder, written);
        return `${quote}${path.startsWith('.') ? path : `./${path}`}${quote}`;
      });
    }
  },
};

/** The block editor's images and cursors, which it would otherwise load from the internet. */
const blockEditorMedia: Plugin = {
  name: 'block-editor-media',
  generateBundle() {
    const folder = resolve(root, 'node_modules/blockly/media');
    for (const name of readdirSync(folder).filter((file) => !file.endsWith('.mp3'))) {
      const source = readFileSync(resolve(folder, name));
      this.emitFile({ type: 'asset', fileName: `js/vendor/blockly/${name}`, source });
    }
  },
};

const chunkFileNames = 'js/shared/[name]-[hash].js';
const assetFileNames = 'js/files/[name]-[hash][extname]';
const bundler = {
  // Modules hold the paths of their sources, relative to this folder. By default that is the one in which the build was
  // started, and players whose modules differ can't join each other.
  cwd: root,
  // The first start on a slow computer would print a profile of the build.
  checks: { bundlerTimings: false },
};

export default defineConfig({
  root,
  base: '/',
  publicDir: false,
  logLevel: 'warn',
  plugins: [externalIdentity, pagesAtRoot, blockEditorMedia],
  build: {
    outDir: 'dist',
    // Built-in packages and generated assets live there too; `tools/build.mjs` removes stale files.
    emptyOutDir: false,
    target: 'es2023',
    // Hosts compare tables and functions by their source text, and stack traces should stay readable.
    minify: false,
    modulePreload: false,
    reportCompressedSize: false,
    chunkSizeWarningLimit: 20_000,
    assetsInlineLimit: 0,
    rolldownOptions: {
      ...bundler,
      input: Object.fromEntries(
        Object.entries(entries).filter(([, source]) => existsSync(resolve(root, source))),
      ),
      external: [/^node:/, 'playwright-core', 'ws'],
      preserveEntrySignatures: 'exports-only',
      output: { entryFileNames: '[name].js', chunkFileNames, assetFileNames },
    },
  },
  worker: {
    format: 'es',
    rolldownOptions: {
      ...bundler,
      output: { entryFileNames: 'js/[name].js', chunkFileNames, assetFileNames },
    },
  },
});
