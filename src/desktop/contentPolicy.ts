// The Content Security Policy (CSP) of the pages.

/** The publisher's site for news and updates. A placeholder: this name never resolves. */
export const WEB_SITE = 'https://zembrick.invalid';

/**
 * The KTX2 transcoder worker. It needs `unsafe-eval`, which only this file is granted; as a worker it has no access to
 * the page or the bridge.
 */
export const TEXTURE_DECODER = '/js/textureDecoder.js';

const policy = (scripts: string): string =>
  [
    `default-src 'self'`,
    `script-src ${scripts}`,
    `style-src 'self' 'unsafe-inline'`,
    `font-src 'self'`,
    `img-src 'self' data: blob:`,
    // Models embed their textures as `data:` URLs, which the loader fetches.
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
