// Server side of discovery: maintains a heartbeat record on this machine and replies to LAN multicast queries.
import { randomUUID } from 'node:crypto';
import { createSocket, type RemoteInfo, type Socket } from 'node:dgram';
import { rmSync } from 'node:fs';
import { chmod, mkdir, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { reasonOf } from '#core/reasonOf.ts';
import { type DiscoveryReply, GROUP, parse, REPLY_FOR, validNonce } from './discoveryProtocol.ts';
import { DIRECTORY, type DiscoveryNetwork, isLoopbackHost, MACHINE_NETWORK } from './network.node.ts';
import { publicServer, type ServerInfo } from './serverSummary.ts';

const HEARTBEAT_INTERVAL_MS = 2000;
const MIN_REPLY_INTERVAL_MS = 500;
const MAX_TRACKED_SENDERS = 256;
const JOIN_INTERVAL_MS = 10_000;

interface Advertisement {
  readonly port: number;
  /** The server's bind address. */
  readonly host?: string;
  /** Called for each reply, so that player counts are current. */
  readonly info: () => ServerInfo;
  readonly directory?: string;
  readonly onWarning?: (warning: string) => void;
  readonly network?: DiscoveryNetwork;
}

/** Makes the server discoverable until the returned handle is closed. */
export function advertiseServer({
  port,
  host = '0.0.0.0',
  info,
  directory = DIRECTORY,
  onWarning = () => {},
  network = MACHINE_NETWORK,
}: Advertisement): { close(): void } {
  const stopHeartbeat = startHeartbeat(directory, { port, host }, (reason) =>
    onWarning(`Local server listing unavailable: ${reason}`),
  );
  const stopResponder = isLoopbackHost(host)
    ? undefined
    : startResponder(network, port, info, (reason) => onWarning(`LAN discovery unavailable: ${reason}`));
  return {
    close() {
      stopHeartbeat();
      stopResponder?.();
    },
  };
}

/** Rewrites the record periodically, so that a crashed server's record expires within seconds. */
function startHeartbeat(
  directory: string,
  server: { port: number; host: string },
  onFirstFailure: (reason: string) => void,
): () => void {
  const record = join(directory, `${randomUUID()}.json`);
  const unfinished = `${record}.tmp`;
  let closed = false;
  let writing = false;

  async function write(onFailure: (reason: string) => void): Promise<void> {
    if (writing) return;
    writing = true;
    try {
      // Like /tmp itself: the servers of all users keep records there, and delete only their own.
      if (await mkdir(directory, { recursive: true })) await chmod(directory, 0o1777);
      await writeFile(unfinished, JSON.stringify({ ...server, at: Date.now() }), { mode: 0o600 });
      // Atomic rename: readers never see a partial record.
      if (!closed) await rename(unfinished, record);
    } catch (failure) {
      if (!closed) onFailure(reasonOf(failure));
    }
    writing = false;
    if (closed) remove();
  }
  function remove(): void {
    for (const file of [record, unfinished]) {
      try {
        rmSync(file, { force: true });
      } catch {
        // A leftover record expires within seconds, and the next scan deletes it.
      }
    }
  }

  void write(onFirstFailure);
  const timer = setInterval(() => void write(() => {}), HEARTBEAT_INTERVAL_MS);
  timer.unref();
  return () => {
    if (closed) return;
    closed = true;
    clearInterval(timer);
    // Synchronously: the process is often about to exit.
    remove();
  };
}

function startResponder(
  network: DiscoveryNetwork,
  port: number,
  info: () => ServerInfo,
  onFailure: (reason: string) => void,
): () => void {
  const lastReply = new Map<string, number>();
  let closed = false;
  // Several servers on one machine share the port.
  const socket = createSocket({ type: 'udp4', reuseAddr: true });

  function onQuery(datagram: Uint8Array, sender: RemoteInfo): void {
    if (closed || !network.localAddress(sender.address)) return;
    const { type, nonce } = parse(datagram);
    const replyType = typeof type === 'string' ? REPLY_FOR.get(type) : undefined;
    if (replyType === undefined || !validNonce(nonce)) return;
    const now = performance.now();
    const senderKey = `${sender.address}:${sender.port}`;
    if (now - (lastReply.get(senderKey) ?? Number.NEGATIVE_INFINITY) < MIN_REPLY_INTERVAL_MS) return;
    const summary = publicServer(info());
    if (!summary) return;
    if (lastReply.size > MAX_TRACKED_SENDERS) lastReply.clear();
    lastReply.set(senderKey, now);
    const reply: DiscoveryReply = { type: replyType, nonce, port, info: summary };
    socket.send(JSON.stringify(reply), sender.port, sender.address, () => {});
  }

  socket.on('error', (failure) => onFailure(reasonOf(failure)));
  socket.on('message', onQuery);
  socket.bind(network.queryPort, () => {
    if (closed) return;
    try {
      socket.setMulticastTTL(1);
      joinGroup(socket, network);
    } catch (failure) {
      onFailure(reasonOf(failure));
    }
  });
  // The network may come up later than the server.
  const timer = setInterval(() => {
    try {
      joinGroup(socket, network);
    } catch {
      // There is still no network, or no new one.
    }
  }, JOIN_INTERVAL_MS);
  timer.unref();
  return () => {
    if (closed) return;
    closed = true;
    clearInterval(timer);
    socket.close();
  };
}

function joinGroup(socket: Socket, network: DiscoveryNetwork): void {
  let joined = 0;
  for (const { address, internal } of network.interfaces()) {
    if (internal) continue;
    try {
      socket.addMembership(GROUP, address);
      joined++;
    } catch {
      // This interface doesn't support multicast; others may.
    }
  }
  if (joined === 0) socket.addMembership(GROUP);
}
