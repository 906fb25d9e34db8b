// The browser doesn't support custom schemes, so a private origin such as `zembrick://game` is mapped to an http origin
// under `localhost`. That is a secure context, yet still allows unencrypted WebSocket connections.

const HOST = /^game\.([a-z]+)\.localhost$/;

export const browserHost = (scheme: string): string => `game.${scheme}.localhost`;

/** `zembrick://game/index.html` → `http://game.zembrick.localhost/index.html` */
export function toBrowserUrl(url: string): string {
  const [, scheme = '', rest = ''] = /^([a-z]+):\/\/game(\/.*)?$/.exec(url) ?? [];
  return scheme === '' ? url : `http://${browserHost(scheme)}${rest || '/'}`;
}

/** Inverse of `toBrowserUrl`. URLs that are not exactly on a private origin are returned unchanged. */
export function fromBrowserUrl(url: string, schemes: readonly string[]): string {
  if (!URL.canParse(url)) return url;
  const { protocol, hostname, port, username, password, pathname, search, hash } = new URL(url);
  const scheme = HOST.exec(hostname)?.[1];
  const plain = protocol === 'http:' && port === '' && username === '' && password === '';
  if (!plain || scheme === undefined || !schemes.includes(scheme)) return url;
  return `${scheme}://game${pathname}${search}${hash}`;
}
