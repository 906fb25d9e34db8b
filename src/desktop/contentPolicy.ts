// What the pages may load and run, as the browser enforces it.

/** The maker's site, with the news and the updates. There is none yet; this name never resolves. */
export const WEB_SITE = 'https://zembrick.invalid';

/**
 * The worker that unpacks KTX2 textures. Its decoder builds functions from text, which no page may do: this one file
 * may, in a thread of its own that sees neither the page nor the bridge.
 */
export const TEXTURE_DECODER = '/js/textureDecoder.js';

const policy = (scripts: string): string =>
  [
    `default-src 'self'`,
    `script-src ${scripts}`,
    `style-src 'self' 'unsafe-inline'`,
    `font-src 'self'`,
    `img-src 'self' data: blob:`,
    // Models carry their pictures as `data:` addresses, and their loader fetches those.
    `connect-src 'self' data: blob: ws: wss: ${WEB_SITE}`,
    `media-src 'self' blob:`,
    `worker-src 'self' blob:`,
    `object-src 'none'`,
    `base-uri 'self'`,
    `frame-src 'none'`,
  ].join('; ');

const pagePolicy = policy(`'self' 'wasm-unsafe-eval'`);
const decoderPolicy = policy(`'self' 'wasm-unsafe-eval' 'unsafe-eval'`);

export const contentPolicy = (path: string): string =>
  path === TEXTURE_DECODER ? decoderPolicy : pagePolicy;
