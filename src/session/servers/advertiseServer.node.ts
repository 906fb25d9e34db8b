// A running server's side of discovery: it keeps a small record on this computer up to date and answers the
// queries of the local network.
import { randomUUID } from 'node:crypto';
import { createSocket, type RemoteInfo, type Socket } from 'node:dgram';
import { rmSync } from 'node:fs';
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { GROUP, parse, REPLY_FOR, validNonce } from './discoveryProtocol.ts';
import { DIRECTORY, type DiscoveryNetwork, isLoopbackHost, MACHINE_NETWORK } from './network.node.ts';
import { publicServer, type ServerInfo } from './serverSummary.ts';

const RECORD_EVERY_MS = 2000;
const REPLY_SPACING_MS = 500;
const MOST_SENDERS = 256;

export interface Advertisement {
  readonly port: number;
  /** The address the server listens on. */
  readonly host?: string;
  /** Asked for each reply, so that player counts are current. */
  readonly info: () => ServerInfo;
  readonly directory?: string;
  readonly onWarning?: (warning: string) => void;
  readonly network?: DiscoveryNetwork;
}

const reasonOf = (failure: unknown): string => (failure instanceof Error ? failure.message : String(failure));

/** Lets game windows find this server until the handle is closed. */
export function advertiseServer({
  port,
  host = '0.0.0.0',
  info,
  directory = DIRECTORY,
  onWarning = () => {},
  network = MACHINE_NETWORK,
}: Advertisement): { close(): void } {
  const stopRecord = keepRecord(directory, { port, host }, (reason) =>
    onWarning(`Local server listing unavailable: ${reason}`),
  );
  const stopAnswers = isLoopbackHost(host)
    ? undefined
    : answerQueries(network, port, info, (reason) => onWarning(`LAN discovery unavailable: ${reason}`));
  return {
    close() {
      stopRecord();
      stopAnswers?.();
    },
  };
}

/** Rewrites the record so often that a server that stopped without a word is forgotten within seconds. */
function keepRecord(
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
      await mkdir(directory, { recursive: true });
      await writeFile(unfinished, JSON.stringify({ ...server, at: Date.now() }), { mode: 0o600 });
      // A reader never meets half a record.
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
        // What stays is stale in seconds, and the next scan deletes it.
      }
    }
  }

  void write(onFirstFailure);
  const timer = setInterval(() => void write(() => {}), RECORD_EVERY_MS);
  timer.unref();
  return () => {
    if (closed) return;
    closed = true;
    clearInterval(timer);
    // At once: a server that closes is often about to exit.
    remove();
  };
}

function answerQueries(
  network: DiscoveryNetwork,
  port: number,
  info: () => ServerInfo,
  onFailure: (reason: string) => void,
): () => void {
  const lastReply = new Map<string, number>();
  let closed = false;
  // Several servers of one computer listen on the port at once.
  const socket = createSocket({ type: 'udp4', reuseAddr: true });

  function answer(datagram: Uint8Array, sender: RemoteInfo): void {
    if (closed || !network.localAddress(sender.address)) return;
    const { type, nonce } = parse(datagram);
    const replyType = typeof type === 'string' ? REPLY_FOR.get(type) : undefined;
    if (replyType === undefined || !validNonce(nonce)) return;
    const now = performance.now();
    const asker = `${sender.address}:${sender.port}`;
    if (now - (lastReply.get(asker) ?? Number.NEGATIVE_INFINITY) < REPLY_SPACING_MS) return;
    const summary = publicServer(info());
    if (!summary) return;
    if (lastReply.size > MOST_SENDERS) lastReply.clear();
    lastReply.set(asker, now);
    const reply = JSON.stringify({ type: replyType, nonce, port, info: summary });
    socket.send(reply, sender.port, sender.address, () => {});
  }

  socket.on('error', (failure) => onFailure(reasonOf(failure)));
  socket.on('message', answer);
  socket.bind(network.queryPort, () => {
    if (closed) return;
    try {
      socket.setMulticastTTL(1);
      joinGroup(socket, network);
    } catch (failure) {
      onFailure(reasonOf(failure));
    }
  });
  return () => {
    if (closed) return;
    closed = true;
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
      // An interface without multicast; another one may have it.
    }
  }
  if (joined === 0) socket.addMembership(GROUP);
}
