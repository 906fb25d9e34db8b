// Remote sessions and a server in one process, on a simulated clock and line, so that a run is repeatable.
import { EventEmitter } from 'node:events';
import { onTestFinished, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { InputState } from '#client/input/inputState.ts';
import { Connection } from '#client/network/connection.ts';
import { RemoteSession, type SessionHooks } from '#client/network/remoteSession.ts';
import { MAX_FRAME_SECONDS } from '#core/clock.ts';
import { mulberry32 } from '#core/random.ts';
import { createWorld } from '#game/createWorld.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import { acceptConnection } from '#server/connections.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { TestServer } from './testServer.ts';

const TICK_MS = 1000 / 60;
/** Frames and ticks that are less apart, in milliseconds, happen at the same time. */
const SAME_TIME_MS = 1e-3;

export interface Line {
  /** Milliseconds, of the round trip. */
  readonly latency?: number;
  readonly jitter?: number;
  /** The fraction of packets that are lost, in both directions. */
  readonly loss?: number;
  /** Of the clients. */
  readonly frameRate?: number;
}

export type SimulatedNetwork = ReturnType<typeof simulateNetwork>;
export type SimulatedPlayer = Awaited<ReturnType<SimulatedNetwork['join']>>;

export function simulateNetwork(
  server: TestServer,
  { latency = 0, jitter = 0, loss = 0, frameRate = 60 }: Line = {},
) {
  let now = 1000;
  let stalledUntil = 0;
  const random = mulberry32(1);
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  const pipes: { readonly dueAt: number; deliver(): void }[][] = [];
  const frames: (() => void)[] = [];

  /**
   * One direction of a connection. Like TCP, it sends a lost packet again after a round trip, and holds back all that
   * follows until then.
   */
  function pipe(): (deliver: () => void) => void {
    const queue: (typeof pipes)[number] = [];
    pipes.push(queue);
    return (deliver) => {
      let dueAt = Math.max(now, stalledUntil) + (latency + jitter * (2 * random() - 1)) / 2;
      while (loss > 0 && random() < loss) dueAt += latency;
      queue.push({ dueAt, deliver });
    };
  }

  /** The browser's WebSocket, as far as `Connection` uses it. */
  class SimulatedSocket {
    static readonly OPEN = 1;
    readyState = 1;
    onopen = (): void => {};
    onmessage = (_event: { data: string }): void => {};
    onclose = (_event: { code: number; reason: string }): void => {};
    readonly #up = pipe();
    readonly #down = pipe();
    readonly #peer = Object.assign(new EventEmitter(), {
      bufferedAmount: 0,
      send: (message: Buffer) => {
        // As the system does before `send` returns.
        const data = String(message);
        this.#down(() => this.onmessage({ data }));
      },
      ping: () => this.#down(() => this.#up(() => this.#peer.emit('pong', ''))),
      close: (code: number, reason: string) => this.#down(() => this.onclose({ code, reason })),
      terminate() {},
    });

    constructor() {
      acceptConnection(server.state, this.#peer as unknown as WebSocket, `10.0.0.${pipes.length}`);
      this.#down(() => this.onopen());
    }
    send(text: string): void {
      this.#up(() => this.#peer.emit('message', text, false));
    }
    close(code: number): void {
      this.readyState = 3;
      this.#up(() => this.#peer.emit('close', code));
    }
  }
  vi.stubGlobal('WebSocket', SimulatedSocket);
  onTestFinished(() => {
    clock.mockRestore();
    vi.unstubAllGlobals();
  });

  function deliver(): void {
    for (const queue of pipes) while ((queue[0]?.dueAt ?? Infinity) <= now) queue.shift()?.deliver();
  }

  /** Holds up all that is sent from now on, in both directions, for so many seconds. */
  function stall(seconds: number): void {
    stalledUntil = now + 1000 * seconds;
  }

  const start = now;
  let ticks = 0;
  let nextFrameAt = now + 1000 / frameRate;

  /** Draws the frames that are due before a time. */
  function drawFrames(before: number): void {
    for (; nextFrameAt < before; nextFrameAt += 1000 / frameRate) {
      now = Math.max(now, nextFrameAt);
      deliver();
      for (const frame of frames) frame();
    }
  }

  /** Runs client frames and server ticks, each at their rate. `afterStep` runs 60 times a second. */
  function run(seconds = 1 / 60, afterStep?: () => void): void {
    for (let count = Math.round(seconds * 60); count > 0; count--) {
      const end = now + TICK_MS;
      drawFrames(end - SAME_TIME_MS);
      now = end;
      deliver();
      const dueTicks = Math.round(((now - start) / 1000) * server.state.config.tickRate);
      for (; ticks < dueTicks; ticks++) server.tick();
      deliver();
      drawFrames(end + SAME_TIME_MS);
      now = end;
      afterStep?.();
    }
  }

  /** `reconnectToken` is an earlier session's: the same player comes back. */
  async function join(
    name: string,
    hooks: SessionHooks = {},
    prefs: Record<string, unknown> = {},
    reconnectToken?: string,
  ) {
    const created = await createWorld(server.state.config.map, { guard: server.world.guard });
    const world = Object.assign(created, { packages: created.packages as PackageManager });
    const input = new InputState();
    const connection = new Connection('ws://simulated/');
    const welcome = connection.join({
      name,
      password: '',
      prefs,
      content: server.state.content,
      reconnectToken,
    });
    // A lost packet is late by a round trip.
    run(((loss > 0 ? 10 : 2) * (latency + jitter)) / 1000 + 0.05);
    const session = new RemoteSession(world, connection, await welcome, { input, ...hooks });
    onTestFinished(() => {
      session.dispose();
      world.dispose();
    });
    session.begin();
    frames.push(() => {
      session.frame(Math.min(1 / frameRate, MAX_FRAME_SECONDS));
      input.endFrame();
    });
    run(1);
    const participant = server.world.participants.find(({ id }) => id === session.welcome.id);
    return {
      session,
      world,
      input,
      /** The player's character on this client, and on the server. */
      body: () => world.player as Character,
      real: () => participant?.character as Character,
      /** This client's replica of a server's entity. */
      replicaOf: <Entity extends object>(entity: Entity) =>
        session.entity(server.world.replication.id(entity)) as Entity,
      press(code: string): void {
        input.down.add(code);
        input.pressed.add(code);
      },
    };
  }

  return { run, join, stall };
}

/** Watches a replica that runs ahead for so many seconds. Returns the shortest step in metres: 0 if it ever halts. */
export function shortestStep(
  { run }: Pick<SimulatedNetwork, 'run'>,
  replica: Pick<Character, 'pos'>,
  seconds: number,
): number {
  let shortest = Infinity;
  let last = replica.pos.z;
  run(seconds, () => {
    shortest = Math.min(shortest, last - replica.pos.z);
    last = replica.pos.z;
  });
  return shortest;
}
