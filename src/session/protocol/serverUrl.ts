import { DEFAULT_PORT } from '../servers/discoveryProtocol.ts';

/** Returns the WebSocket URL for a typed address: a host, a host and port, or a ws, wss, http or https URL. */
export function serverUrl(address: unknown, secure = false): string {
  const text = String(address ?? '').trim();
  if (!text) throw new Error('Enter a server address');
  const url = /^(ws|http)s?:\/\//i.test(text) ? text.replace(/^http/i, 'ws') : urlOfHost(text, secure);
  if (!url || !URL.canParse(url)) throw new Error("That doesn't look like a server address");
  return new URL(url).href;
}

function urlOfHost(text: string, secure: boolean): string | undefined {
  if (/[\s/\\@?#]/.test(text.replace(/^\[[^\]]*\]/, ''))) return undefined;
  const hasPort = /^(\[[^\]]*\]|[^:[\]]+):\d+$/.test(text);
  const isBareIpv6 = text.includes(':') && !text.startsWith('[');
  const authority = hasPort ? text : `${isBareIpv6 ? `[${text}]` : text}:${DEFAULT_PORT}`;
  return `${secure ? 'wss' : 'ws'}://${authority}`;
}
