/** Configuration of the page-side IPC script. */
export interface PageSetup {
  /** Name of the DOM event that carries the shell's messages; a random secret per window. */
  readonly channel: string;
  /** Where to POST a request whose JSON text is longer than `maxInlineLength`. */
  readonly payloadPath: string;
  readonly maxInlineLength: number;
  readonly keys: readonly { readonly key: string; readonly command?: boolean }[];
  readonly developerTools: boolean;
  readonly title: string;
  /** In pixels. */
  readonly minWidth: number;
  readonly minHeight: number;
  readonly guardsClosing: boolean;
}

export const BINDING = 'shellMessage';

/** Wraps the IPC and bridge scripts in one closure, so that neither leaks globals into the page. */
export const preloadScript = (setup: PageSetup, link: string, bridge: string): string => `(() => {
  'use strict';
  const send = globalThis.${BINDING};
  delete globalThis.${BINDING};
  if (typeof send !== 'function') return;
  const setup = ${JSON.stringify(setup)};
  const bridge = (shell) => {
${bridge}
  };
${link}
})();`;
