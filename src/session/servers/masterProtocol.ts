// How public servers get onto the master list: `PUT /servers/PORT`, repeated while they run, and `DELETE /servers/PORT`
// when they have stopped. Neither has a body. The list reads everything else from `/info` at the address that the request
// came from, so nobody can list or remove servers that aren't theirs.

export const REGISTER_INTERVAL_MS = 60_000;

/** What the list has found. */
export interface Registration {
  readonly result: 'listed' | 'unreachable' | 'refused' | 'crowded';
  /** The `host:port` at which others see the server. */
  readonly address: string;
}

/** `host:port`, with IPv6 hosts in square brackets. */
export const hostAndPort = (host: string, port: number): string =>
  `${host.includes(':') ? `[${host}]` : host}:${port}`;
