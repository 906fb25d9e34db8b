/** What the page's side of the link has to know. */
export interface PageSetup {
  /** Name of the event on the page's window that carries answers; a new secret for every window. */
  readonly channel: string;
  readonly keys: readonly { readonly key: string; readonly command?: boolean }[];
  readonly developerTools: boolean;
  /** Pixels. */
  readonly minWidth: number;
  readonly minHeight: number;
  readonly guardsClosing: boolean;
}

export const BINDING = 'shellMessage';

/** Puts the link and a bridge script together, so that neither leaves a name of its own in the page. */
export const insidePage = (setup: PageSetup, link: string, bridge: string): string => `(() => {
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
