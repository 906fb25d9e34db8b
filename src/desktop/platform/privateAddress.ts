// The browser knows no schemes of ours. A private origin such as `zembrick://game` stands for an http origin under
// `localhost`, which the browser takes for secure while plain WebSocket connections stay allowed.

const HOST = /^game\.([a-z]+)\.localhost$/;

export const browserHost = (scheme: string): string => `game.${scheme}.localhost`;

/** `zembrick://game/index.html` → `http://game.zembrick.localhost/index.html` */
export function toBrowser(url: string): string {
  const [, scheme = '', rest = ''] = /^([a-z]+):\/\/game(\/.*)?$/.exec(url) ?? [];
  return scheme === '' ? url : `http://${browserHost(scheme)}${rest || '/'}`;
}

/** The way back. Any address that is not exactly on a private origin stays as it is. */
export function fromBrowser(url: string, schemes: readonly string[]): string {
  if (!URL.canParse(url)) return url;
  const { protocol, hostname, port, username, password, pathname, search, hash } = new URL(url);
  const scheme = HOST.exec(hostname)?.[1];
  const plain = protocol === 'http:' && port === '' && username === '' && password === '';
  if (!plain || scheme === undefined || !schemes.includes(scheme)) return url;
  return `${scheme}://game${pathname}${search}${hash}`;
}
