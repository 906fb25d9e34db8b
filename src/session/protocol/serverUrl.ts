import { DEFAULT_PORT } from '../servers/discoveryProtocol.ts';

/** Returns the WebSocket URL for a typed address: a host, a host and port, or a ws, wss, http or https URL. */
export function serverUrl(address: unknown, secure = false): string {
  const text = String(address ?? '').trim();
  if (!text) throw new Error('Enter a server address');
  if (/^wss?:\/\//i.test(text)) return new URL(text).href;
  if (/^https?:\/\//i.test(text)) return new URL(text.replace(/^http/i, 'ws')).href;
  if (/[\s/\\@]/.test(text.replace(/^\[[^\]]*\]/, ''))) {
    throw new Error("That doesn't look like a server address");
  }
  const hasPort = /^(\[[^\]]*\]|[^:[\]]+):\d+$/.test(text);
  const isBareIpv6 = text.includes(':') && !text.startsWith('[');
  const authority = hasPort ? text : `${isBareIpv6 ? `[${text}]` : text}:${DEFAULT_PORT}`;
  return new URL(`${secure ? 'wss' : 'ws'}://${authority}`).href;
}
