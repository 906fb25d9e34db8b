import { createServer as createHttpServer, type ServerResponse } from 'node:http';
import { createServer } from 'node:net';
import { RateLimit } from '#core/rateLimit.ts';
import { awaitRequest } from '#session/protocol/awaitRequest.node.ts';
import { validPort } from '#session/servers/discoveryProtocol.ts';
import { fetchFields } from '#session/servers/fetchFields.node.ts';
import { hostAndPort, type Registration } from '#session/servers/masterProtocol.ts';
import { openPort } from '#session/servers/openPort.node.ts';
import { publicServer, type ServerSummary } from '#session/servers/serverSummary.ts';
import { networkOf, senderOf } from './addresses.ts';
import { ServerTable } from './serverTable.ts';
import type { ListSettings } from './settings.ts';
import { TaskLimit } from './taskLimit.ts';

const MAX_CONNECTIONS = 2000;
/** Ends slow requests, large bodies, and answers that nobody reads. */
const MAX_CONNECTION_MS = 10_000;
const MAX_CHECKS = 1000;
/** Servers are slow in their first seconds. */
const CHECK_TIMEOUT_MS = 5000;
/** A host may start many servers at once. */
const CHECKS_AT_ONCE = 64;
const CHECKS_PER_SECOND = 1;
const MAX_LIMITS = 100_000;

interface MasterList {
  readonly port: number;
  /** Stops accepting connections. Those that are open end within seconds. */
  close(): void;
}

/** Serves the list. `masterProtocol.ts` describes how servers get onto it. */
export async function openMasterList({ host, port, official, refused }: ListSettings): Promise<MasterList> {
  const table = new ServerTable();
  const checks = new TaskLimit(MAX_CHECKS);
  const connections = new TaskLimit(MAX_CONNECTIONS);
  const limits = new Map<string, RateLimit>();

  /** A listed server has a limit of its own, which others behind the same router can't use up. */
  function mayCheck(address: string, network: string): boolean {
    const key = table.has(address) ? address : network;
    const limit = limits.get(key) ?? new RateLimit(CHECKS_AT_ONCE, CHECKS_PER_SECOND);
    if (limits.size > MAX_LIMITS) limits.clear();
    limits.set(key, limit);
    return limit.take(performance.now());
  }

  /** Reads a server's `/info`. Returns undefined if no server answers there, or one that isn't public. */
  async function check(host: string, port: number): Promise<ServerSummary | undefined> {
    const deadline = new AbortController();
    const finish = checks.start(() => deadline.abort());
    const request = { host, port, path: '/info', signal: deadline.signal };
    const info = await fetchFields(request, CHECK_TIMEOUT_MS).catch(() => undefined);
    finish();
    return info?.public === true ? publicServer(info) : undefined;
  }

  async function register(host: string, port: number, hasStopped: boolean): Promise<Registration> {
    const address = hostAndPort(host, port);
    const network = networkOf(host);
    if (refused.has(network)) return { address, result: 'refused' };
    if (!mayCheck(address, network)) return { address, result: table.has(address) ? 'listed' : 'crowded' };
    const startedAt = performance.now();
    const server = await check(host, port);
    if (server) {
      const isListed = table.set(address, network, server, official.has(address));
      return { address, result: isListed ? 'listed' : 'crowded' };
    }
    // Whoever shares the address of a router can't remove a server that runs. It may have restarted during a slow check.
    if (hasStopped) table.delete(address, startedAt);
    return { address, result: table.has(address) ? 'listed' : 'unreachable' };
  }

  const http = createHttpServer((request, response) => {
    const { method = '', url = '', socket } = request;
    // As `awaitRequest` does with what comes at once.
    socket.removeAllListeners('data').on('data', () => socket.destroy());
    if (method === 'GET' && url === '/servers') return answer(response, table.page());
    const sender = senderOf(request);
    const serverPort = Number(/^\/servers\/(\d+)$/.exec(url)?.[1]);
    if (!['PUT', 'DELETE'].includes(method) || !validPort(serverPort) || !sender) {
      return response.writeHead(404).end();
    }
    void register(sender, serverPort, method === 'DELETE').then((registration) =>
      answer(response, JSON.stringify(registration)),
    );
  });
  http.maxRequestsPerSocket = 1;
  // Hands its connections to `http`.
  const server = createServer((socket) => {
    const end = () => socket.destroy();
    const finish = connections.start(end);
    const timer = setTimeout(end, MAX_CONNECTION_MS);
    socket.once('close', () => {
      clearTimeout(timer);
      finish();
    });
    awaitRequest(socket, () => http.emit('connection', socket));
  });
  const address = await openPort(server, host, port);
  return {
    port: address.port,
    close: () => void server.close(),
  };
}

const answer = (response: ServerResponse, json: string | Uint8Array): unknown =>
  response.writeHead(200, { 'content-type': 'application/json; charset=utf-8' }).end(json);
