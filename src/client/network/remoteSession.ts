import { isImportedModel } from '#content/characters/characterModels.ts';
import { clock } from '#core/clock.ts';
import { fieldsOf, isRecord, ownValue } from '#core/plainData.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import { Participant } from '#game/world/participant.ts';
import type { RemoteAuthority, Status } from '#game/world/rounds/playerRequests.ts';
import { HURT_FLASH_DECAY_PER_SECOND } from '#game/world/step/worldStep.ts';
import type { ConsoleResult } from '#session/console/consoleRegistry.ts';
import type {
  EndedMessage,
  ListedPlayer,
  ServerMessage,
  ServerPerformance,
  ServiceType,
  SnapshotMessage,
  Welcome,
  WireMessage,
} from '#session/protocol/messages.ts';
import {
  CLOSE,
  CONNECTION_LOST_MS,
  INPUT_SECONDS,
  INTERPOLATION_DELAY,
  MAX_COMPENSATED_DELAY,
} from '#session/protocol/protocol.ts';
import type { SnapshotStore } from '#session/replication/snapshotStore.ts';
import { Character } from '#simulation/characterEntity/character.ts';
import type { ContinueResult } from '#simulation/corpses/deathStates.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { PlayerWorld } from '../controls/playerWorld.ts';
import type { DeviceState } from '../controls/readActions.ts';
import { drawCarried } from './carriedThings.ts';
import {
  type ChatDelivery,
  checkedChat,
  checkedConsoleResult,
  checkedHud,
  checkedLines,
  checkedPerformance,
  checkedPlayers,
  checkedText,
  type Hud,
} from './checkMessages.ts';
import type { CloseInfo, Connection } from './connection.ts';
import { type InputMessage, InputSender } from './inputSender.ts';
import { LineDelay } from './lineDelay.ts';
import { MovementPrediction } from './movementPrediction.ts';
import { NetPlayerController } from './netPlayerController.ts';
import { PendingRequests } from './pendingRequests.ts';
import { PlaybackClock } from './playbackClock.ts';
import { possess } from './possession.ts';
import { PredictedDoors } from './predictedDoors.ts';
import { PredictedPeople } from './predictedPeople.ts';
import { PredictedThings } from './predictedThings.ts';
import { PushedAhead } from './pushedAhead.ts';
import { RemoteMode } from './remoteMode.ts';
import { ReplicaRecords } from './replicaRecords.ts';
import type { CharacterFields } from './replicas/characterFields.ts';
import { type PropHandle, PropMeshes } from './replicas/propMeshes.ts';
import type { ReplicaWorld } from './replicas/replicaKind.ts';
import { type ScreenRequest, ScreenRequests } from './screenRequests.ts';
import { SilenceWatch } from './silenceWatch.ts';
import { type SnapshotHost, SnapshotReceiver } from './snapshotReceiver.ts';

/** The frame loop pings to measure the latency. A timer pings too, because a hidden window draws no frames. */
const PING_INTERVAL_MS = 2000;
const KEEPALIVE_MS = 5000;
/** How many pings go out without a pause, so that the server soon knows how late this player sees the others. */
const FIRST_PINGS = 6;
/**
 * After this long without a message, the player is told, and no inputs are sent: they would reach the server all at
 * once, as a flood that closes the connection. Longer than the ping interval.
 */
const SILENCE_MS = 3000;
const NO_STATUS: Status = Object.freeze({});

export interface SessionHooks {
  onChat?(delivery: ChatDelivery): void;
  onEnded?(message: EndedMessage): void;
  onRound?(): void;
  onScreen?(request: ScreenRequest): void;
  onNotice?(text: string): void;
  /** The server has stopped answering, or answers again. */
  onSilence?(isSilent: boolean): void;
  onClosed?(info: CloseInfo): void;
  onYou?(character: Character | undefined): void;
  /** After each snapshot that follows a status, and when the session ends, which may be before the first. */
  onSettled?(): void;
}

interface SessionOptions extends SessionHooks {
  readonly input: DeviceState;
  /** The local clock in milliseconds. */
  readonly now?: () => number;
}

/**
 * Shows a server's round in the local world, which simulates nothing meanwhile. Other entities are interpolated a little
 * in the past, and the player's own character is predicted.
 */
export class RemoteSession implements RemoteAuthority, SnapshotHost {
  readonly world: ReplicaWorld & PlayerWorld;
  readonly connection: Pick<Connection, 'url' | 'send' | 'close' | 'drop' | 'onMessage' | 'onClose'>;
  readonly welcome: Welcome;
  readonly now: () => number;
  /** Seconds. */
  readonly interpolationDelay: number;
  readonly records: ReplicaRecords;
  readonly propMeshes: PropMeshes;
  readonly controller: NetPlayerController;
  readonly prediction: MovementPrediction;
  /** The network id of the player's character. */
  you: number | undefined;
  isSwitching = false;
  statusData: Status | undefined;
  hud: Hud | undefined;
  players: readonly ListedPlayer[] = [];
  serverPerformance: ServerPerformance | undefined;
  match: object | undefined;
  /** The last measured round-trip time, in milliseconds. */
  rtt = 0;
  closed = false;

  readonly #hooks: SessionHooks;
  readonly #snapshots = new SnapshotReceiver(this);
  readonly #playback: PlaybackClock;
  readonly #lineDelay = new LineDelay();
  readonly #screens: ScreenRequests;
  readonly #input: InputSender;
  readonly #doors: PredictedDoors;
  readonly #things: PredictedThings;
  readonly #people: PredictedPeople;
  readonly #pushed: PushedAhead;
  readonly #consoleRequests = new PendingRequests<ConsoleResult>({
    max: 8,
    tooMany: 'Too many pending console requests',
    timedOut: 'Console request timed out',
  });
  readonly #serviceRequests = new PendingRequests<unknown>({
    max: 16,
    tooMany: 'Too many pending requests',
    timedOut: 'Request timed out',
  });
  readonly #keepalive = setInterval(() => this.#sendPing(), KEEPALIVE_MS);
  readonly #silence: SilenceWatch;
  /** Whether the server has stopped answering. */
  isSilent = false;
  #ping = { n: 0, at: -Infinity };
  #receivedAt: number;

  constructor(
    world: RemoteSession['world'],
    connection: RemoteSession['connection'],
    welcome: Welcome,
    options: SessionOptions,
  ) {
    const { input, now = () => performance.now(), ...hooks } = options;
    this.world = world;
    this.connection = connection;
    this.welcome = welcome;
    this.now = now;
    this.#receivedAt = now();
    this.#hooks = hooks;
    this.interpolationDelay = INTERPOLATION_DELAY / welcome.rates.snapshot;
    this.#playback = new PlaybackClock(this.interpolationDelay);
    this.records = new ReplicaRecords(this, welcome.rates.snapshot);
    this.propMeshes = new PropMeshes(world.presentation);
    this.controller = new NetPlayerController(world, input);
    this.#doors = new PredictedDoors(world.doors, this.records);
    this.#things = new PredictedThings(world, this.records);
    this.#people = new PredictedPeople(this.records);
    this.#pushed = new PushedAhead(world, this.records, this.propMeshes);
    this.prediction = new MovementPrediction({
      now,
      beforeStep: (body) => {
        this.#doors.swing(body, INPUT_SECONDS);
        this.#things.move(INPUT_SECONDS);
      },
      afterStep: (body) => this.#people.keepApart(body, INPUT_SECONDS),
    });
    this.#screens = new ScreenRequests(
      (id) => this.entity(id),
      (request) => hooks.onScreen?.(request),
    );
    this.#input = new InputSender((message) => this.#sendInput(message), this.controller, this.prediction);
    this.#silence = new SilenceWatch(now, (silentMs) => this.#judgeSilence(silentMs));
    connection.onMessage = (message) =>
      world.guard.run("A server's message", () => this.receive(message), undefined);
    connection.onClose = (info) => {
      if (this.closed) return;
      this.dispose();
      hooks.onClosed?.(info);
    };
  }

  /** The entities of the last snapshot. */
  get store(): SnapshotStore {
    return this.#snapshots.store;
  }

  /** By how many seconds everything but the own character is drawn later than after the interpolation delay. */
  get extraDelay(): number {
    return this.#playback.extraDelay;
  }

  get ownCraft(): Vehicle | Boat | undefined {
    const { vehicle, seat } = this.world.player ?? {};
    return (vehicle ?? seat?.boat) as Vehicle | Boat | undefined;
  }

  get rates(): Welcome['rates'] {
    return this.welcome.rates;
  }

  get server(): Welcome['server'] {
    return this.welcome.server;
  }

  get interaction(): { readonly label: string } | undefined {
    const label = this.hud?.interaction;
    return label ? { label } : undefined;
  }

  /** Replaces the world's own round with the server's. */
  begin(): void {
    const { world, welcome } = this;
    const { mode, settings } = welcome.session;
    const Mode = ownValue(world.modes, mode) as typeof GameMode | undefined;
    if (!Mode) throw new Error(`This game doesn't have the server's mode (${mode})`);
    world.clearRound();
    // Drops the entities of the local round.
    world.replication.beginRound();
    world.remote = this;
    world.viewer = new Participant(welcome.id, { name: welcome.name, local: true });
    world.participants = [world.viewer];
    world.modeId = mode;
    world.modeClass = Mode;
    world.packages.roles.useModeRoles(mode, Mode.roles);
    world.mode = new RemoteMode(world, this, Mode, settings);
    world.state = 'play';
    this.connection.send({ t: 'ready' });
  }

  /** Runs in place of the world's simulation step. */
  frame(dt: number): void {
    if (this.closed) return;
    const { world } = this;
    const now = this.now();
    world.hurtFlash = Math.max(0, world.hurtFlash - HURT_FLASH_DECAY_PER_SECOND * dt);
    const renderTime = this.#playback.advance(
      this.#snapshots.serverTime,
      this.store.time,
      MAX_COMPENSATED_DELAY - this.#lineDelay.average,
    );
    // The waves are a function of time, and boats and swimmers float on the server's.
    world.time = renderTime > -Infinity ? renderTime : world.time + dt;
    clock.t = world.time;
    this.records.frame(renderTime, this.#snapshots.serverTime, dt);
    this.#snapshots.replayEvents(renderTime);
    this.#predict(() => this.#input.frame(world.player, now, dt, now - this.#receivedAt < SILENCE_MS));
    drawCarried(world, this.records.byId, renderTime, dt);
    this.#pushed.draw(renderTime, dt);
    if (now - this.#ping.at > PING_INTERVAL_MS) this.#sendPing();
  }

  receive(message: WireMessage): void {
    if (this.closed) return;
    this.#receivedAt = this.now();
    this.#silence.reset();
    this.#setSilent(false);
    // Browsers run a hidden window's timers once a minute, which is too rarely for the server.
    if (this.#receivedAt - this.#ping.at > KEEPALIVE_MS) this.#sendPing();
    const hooks = this.#hooks;
    const kind = message.t as ServerMessage['t'];
    switch (kind) {
      case 'snapshot':
        this.#snapshots.receive(message as unknown as SnapshotMessage);
        // A mode's screens, and the HUD that they belong to, may read the status as they open.
        if (!this.statusData) break;
        this.#screens.openDue(message.you, this.#receivedAt);
        hooks.onSettled?.();
        break;
      case 'status':
        this.#receiveStatus(message);
        break;
      case 'serviceResult':
        this.#serviceRequests.answer(message.id, fieldsOf(message.result));
        break;
      case 'consoleResult':
        this.#consoleRequests.answer(message.id, checkedConsoleResult(message.result));
        break;
      case 'pong':
        if (message.n !== this.#ping.n) break;
        this.rtt = this.now() - this.#ping.at;
        if (this.#ping.n < FIRST_PINGS) this.#sendPing();
        break;
      case 'chat':
        hooks.onChat?.(checkedChat(message));
        break;
      case 'notice':
        hooks.onNotice?.(checkedText(message.text));
        break;
      case 'screen':
        this.#screens.add(message, this.#receivedAt);
        break;
      case 'ended':
        this.world.state = 'over';
        hooks.onEnded?.({
          ...(message as unknown as EndedMessage),
          title: checkedText(message.title),
          text: checkedLines(message.text),
        });
        break;
      case 'round':
        this.clearRound();
        // Ends what packages show in this window, such as screens in the world.
        this.world.guard.run('The end of the round', () => this.world.packages.stopRound(), undefined);
        this.#screens.clear();
        this.world.state = 'play';
        hooks.onRound?.();
        break;
      case 'welcome':
      case 'reject':
        // Only the handshake expects them.
        break;
      default:
        kind satisfies never;
    }
  }

  props(): Iterable<PropHandle> {
    return this.propMeshes.handles();
  }

  status(): Status {
    return this.statusData ?? NO_STATUS;
  }

  command(name: string, args: readonly unknown[] = []): void {
    this.connection.send({ t: 'command', round: this.store.round, name, args });
  }

  /** The server's label for a character: undefined for the default, null for none. */
  tag(character: Character): string | null | undefined {
    const { tag }: CharacterFields = this.records.byId.get(character.netId)?.fields ?? {};
    if (!tag || tag.auto) return undefined;
    return tag.none ? null : checkedText(tag.text);
  }

  entity(id: unknown): object | undefined {
    return this.records.byId.get(id)?.replica?.entity;
  }

  /** False for a model that was imported on this machine, which the server can't use. */
  sharedModel(id: string): boolean {
    return !isImportedModel(id);
  }

  consoleRequest({
    line = '',
    action = 'execute',
  }: {
    line?: string;
    action?: 'list' | 'execute';
  } = {}): Promise<ConsoleResult> {
    return this.#consoleRequests.request((id) => this.connection.send({ t: 'console', id, line, action }));
  }

  serviceRequest<Result>(t: ServiceType, request: object): Promise<Result> {
    return this.#serviceRequests.request((id) =>
      this.connection.send({ ...request, t, id }),
    ) as Promise<Result>;
  }

  inventoryRequest<Result>(request: {
    readonly action: 'inspect' | 'execute' | 'close';
    readonly request?: object;
  }): Promise<Result> {
    return this.serviceRequest('inventory', request);
  }

  chatRequest<Result>(request: {
    readonly channel: string;
    readonly text: string;
    readonly request: string;
  }): Promise<Result> {
    return this.serviceRequest('chat', request);
  }

  continueDeath(deathId: string): Promise<ContinueResult> {
    return this.serviceRequest('deathContinue', { deathId });
  }

  leave(): void {
    this.connection.close('Left the server');
    this.dispose();
  }

  /** Leaves the world empty; restoring its own round is the owner's job. */
  dispose(): void {
    if (this.closed) return;
    this.closed = true;
    this.#hooks.onSettled?.();
    clearInterval(this.#keepalive);
    this.#silence.dispose();
    this.#setSilent(false);
    this.#consoleRequests.close();
    this.#serviceRequests.close();
    const { world } = this;
    if (world.remote !== this) return;
    this.clearRound();
    world.guard.run('The end of the remote mode', () => world.mode?.dispose?.(), undefined);
    Object.assign(world, { mode: undefined, remote: undefined, participants: [], viewer: undefined });
  }

  #receiveStatus({ mode, drop, hud, players, performance }: WireMessage): void {
    const entries = new Map(Object.entries({ ...this.statusData, ...fieldsOf(mode) }));
    for (const key of Array.isArray(drop) ? drop : []) entries.delete(key);
    this.statusData = Object.fromEntries(entries);
    this.hud = checkedHud(hud);
    this.players = checkedPlayers(players);
    if (isRecord(performance)) this.serverPerformance = checkedPerformance(performance);
  }

  /** The player's own changes don't wait for the interpolated time. */
  followPlayer(you: number | undefined, ack: number): void {
    this.#lineDelay.acknowledge(ack, this.now() / 1000);
    const record = this.records.byId.get(you);
    const entity = record?.replica?.entity;
    const character = entity instanceof Character ? entity : undefined;
    if (you !== this.you || character !== this.world.player) this.#possess(character ? you : undefined);
    if (!record || !character) return;
    this.isSwitching = this.#input.isSwitching(ack);
    this.records.applyChanges(record);
    this.#doors.restart(character);
    this.#things.restart(character, this.store.time);
    this.#people.restart(character);
    this.#pushed.restart(character);
    const fields = this.#things.onDrawnFloor(record.fields);
    this.#predict(() => this.prediction.reconcile(character, fields, ack));
  }

  /** Runs a callback while what the player may walk into is where the server will have it. */
  #predict(callback: () => void): void {
    this.#doors.during(() => this.#things.during(callback));
  }

  #possess(you: number | undefined): void {
    const before = this.world.player;
    const character = possess(this, you);
    // The status that ends the last one's death comes later.
    if (character?.alive && this.hud?.death) this.hud = { ...this.hud, death: undefined };
    if (character !== before) this.#hooks.onYou?.(character);
  }

  clearRound(): void {
    this.#possess(undefined);
    for (const id of this.records.byId.keys()) this.records.drop(id);
    this.world.effects.clear();
    this.controller.reset();
    this.#snapshots.dropEvents();
    this.match = undefined;
    this.statusData = undefined;
    this.hud = undefined;
  }

  #judgeSilence(silentMs: number): void {
    if (silentMs < CONNECTION_LOST_MS) {
      this.#setSilent(silentMs >= SILENCE_MS);
      return;
    }
    this.connection.drop();
    this.dispose();
    this.#hooks.onClosed?.({ code: CLOSE.timeout, reason: '', expected: false });
  }

  #setSilent(isSilent: boolean): void {
    if (isSilent === this.isSilent) return;
    this.isSilent = isSilent;
    this.#hooks.onSilence?.(isSilent);
  }

  #sendInput(message: InputMessage): void {
    this.#lineDelay.send(message.seq, this.now() / 1000);
    const extraDelay = Math.round(this.extraDelay * 1000) || undefined;
    const viewer = this.world.player?.boat?.netId ?? this.you;
    this.connection.send({ ...message, extraDelay, viewer });
  }

  #sendPing(): void {
    this.#ping = { n: this.#ping.n + 1, at: this.now() };
    this.connection.send({ t: 'ping', n: this.#ping.n, rtt: Math.round(this.rtt) });
  }
}
