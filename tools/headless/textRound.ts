/*
 * Drives a game world from text orders and turns what happens in it into timestamped lines.
 * `start` comes first: it resets the world, notes the time that printed clocks count from, and
 * adds the default players if nobody is there. After that, `step` moves the round on in small
 * slices, while `run` carries out one parsed order, finding the named player where it needs one
 * and passing the work to the autopilot, the chat, the console or the world. Events and the
 * `onEnd` hook bring the results back, and the text leaves through `print`.
 */
import { APP_VERSION } from '#core/buildVersion.ts';
import type { V } from '#core/vector.ts';
import { installedContent } from '#game/installedContent.ts';
import type { MatchState } from '#game/modes/modeDefinition.ts';
import type { Participant } from '#game/world/participant.ts';
import { statusKeyName } from '#game/world/rounds/playerRequests.ts';
import { resolveModeId } from '#game/world/rounds/resolveModeId.ts';
import type { World } from '#game/world/world.ts';
import { consoleContext } from '#session/console/consoleContext.ts';
import type { ConsoleRegistry } from '#session/console/consoleRegistry.ts';
import { encode } from '#session/protocol/codec.ts';
import { Autopilot } from './autopilot.ts';
import type { Line, Order } from './parseLine.ts';
import { resolveLocation } from './resolveLocation.ts';

/** Players that join at the start. */
const PLAYERS = ['Ann', 'Ben'];
/** Time between score printouts. */
const SCORE_INTERVAL_SECONDS = 60;

export interface RoundOptions {
  readonly mode?: string | undefined;
  readonly settings: Readonly<Record<string, unknown>>;
  print(text: string): void;
}

/**
 * Orders that need a player who is already here. Joining is left out because its name must not be
 * found yet.
 */
type PlayerOrder = Exclude<Extract<Line, { readonly who: string }>, { readonly kind: 'joins' }>;
/**
 * Both methods are optional, so `#end` has to cope with a mode that has neither.
 */
type Mode = {
  endScreen?(result: unknown, winner: unknown, viewer: Participant): { title: string; text: string };
  resultFor?(participant: Participant): unknown;
};

/** Runs rounds whose players are driven by text commands, and prints what they would see. */
export class TextRound {
  readonly world: World;
  readonly #choices: RoundOptions;
  readonly #autopilot: Autopilot;
  /** Those who don't respawn as soon as they may. */
  readonly #waiting = new Set<Participant>();
  /**
   * The world's time when the current round began; `print` and the score timer count from it.
   */
  #began = 0;
  #lastMessage = '';
  /**
   * The round's age in seconds at which the next score is due.
   */
  #scoreAt = 0;

  constructor(world: World, choices: RoundOptions) {
    this.world = world;
    this.#choices = choices;
    this.#autopilot = new Autopilot(world, (text) => this.print(text));
    world.dedicated = true;
    const { events } = world;
    events.on('participantJoined', ({ participant: { name } }) => this.print(`${name} has joined`));
    events.on('participantLeft', ({ participant: { name } }) => this.print(`${name} has left`));
    events.on('chat', ({ message: { id, sender, text } }) => {
      // The event fires once per recipient; print the message once.
      if (id === this.#lastMessage) return;
      this.#lastMessage = id;
      this.print(`${sender.name}: ${text}`);
    });
    world.onEnd = () => this.#end();
  }

  get isPlaying(): boolean {
    return this.world.playing;
  }

  print(text: string): void {
    // A round that is 75.9 seconds old prints as "1:15", padded to five characters so that the
    // texts line up.
    const seconds = Math.floor(this.world.time - this.#began);
    const clock = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
    this.#choices.print(`${clock.padStart(5)}  ${text}`);
  }

  start(): void {
    const { world } = this;
    const { mode, settings } = this.#choices;
    // Comes before anything is cleared or reset, so if it throws on a rematch, the old orders and
    // waits are still in place.
    if (mode !== undefined) installedContent('mode', resolveModeId(mode, world.modes), world.modes);
    // Walks and waits don't carry over: after a rematch, "Ann waits" has to be given again.
    this.#autopilot.clear();
    this.#waiting.clear();
    world.reset({ mode, settings });
    world.state = 'play';
    // Read after the reset and before the first `print`, which would otherwise show a time counted
    // from the previous round.
    this.#began = world.time;
    this.#scoreAt = SCORE_INTERVAL_SECONDS;
    this.print(`${this.#label} on ${world.map.def.label}`);
    // A rematch keeps whoever is in the world; the default players join only when it is empty.
    if (world.participants.length === 0) for (const name of PLAYERS) world.join({ name });
  }

  get #label(): string {
    return (this.world.modeClass as { readonly label?: string } | undefined)?.label ?? 'No mode';
  }

  step(dt: number): void {
    const { world } = this;
    // A live session's timer keeps calling after the end of the round, and those calls must change
    // nothing until a rematch.
    if (!this.isPlaying) return;
    // Autopilot and respawns go before the simulation, so that this same step can already act on
    // them.
    this.#autopilot.update(dt);
    this.#continueDeaths();
    world.guard.run('The step of the world', () => world.simulate(dt), undefined);
    // The first score is due at 60 seconds and then moves the mark to 120. Adding to the mark,
    // rather than to the current time, keeps the printouts from drifting by a fraction of a step
    // each time.
    if (world.time - this.#began < this.#scoreAt) return;
    this.#scoreAt += SCORE_INTERVAL_SECONDS;
    this.#score();
  }

  /** Presses the button of the death screen for everybody who doesn't wait. */
  #continueDeaths(): void {
    const { participants, corpses } = this.world;
    for (const player of participants) {
      const death = corpses.inspect(player);
      // `ready` holds this back until the player may go on, and `continued` keeps later steps from
      // asking again for the same death.
      if (death?.ready && !death.continued && !this.#waiting.has(player)) corpses.continue(player, death.id);
    }
  }

  /** Executes a command. Throws if it can't be carried out. */
  run(line: Order): void {
    // `#score` returns false when it had nothing to print, and only then are the HUDs shown
    // instead.
    if (line.kind === 'score') this.#score() || this.#huds();
    else if (line.kind === 'rematch') this.start();
    else if (line.kind === 'joins') this.#join(line.who);
    else this.#executeOrder(this.#player(line.who), line);
  }

  #join(name: string): void {
    if (this.#find(name)) throw new Error(`${name} is here already`);
    this.world.join({ name });
  }

  #executeOrder(player: Participant, order: PlayerOrder): void {
    const autopilot = this.#autopilot;
    if (order.kind === 'says') this.#say(player, order.text);
    else if (order.kind === 'console') this.#console(player, order.text);
    else if (order.kind === 'leaves') this.world.leave(player);
    else if (order.kind === 'stops') autopilot.end(player);
    else if (order.kind === 'waits') this.#waiting.add(player);
    else if (order.kind === 'continues') this.#waiting.delete(player);
    else if (order.kind === 'uses') autopilot.use(player);
    else autopilot.go(player, this.#whereIs(order.target), order.target);
  }

  #whereIs(name: string): V {
    // A player's name wins over a place of the same name. A player without a character falls
    // through to the places, where an unknown name throws.
    return this.#find(name)?.character?.pos ?? resolveLocation(this.world.map, name);
  }

  /**
   * Ignores case, so "ann stops" reaches Ann, and "ann joins" is refused while she is here.
   */
  #find(name: string): Participant | undefined {
    return this.world.participants.find((one) => one.name.toLowerCase() === name.toLowerCase());
  }

  #player(name: string): Participant {
    const player = this.#find(name);
    if (!player) throw new Error(`${name} isn't here. Try: ${name} joins`);
    return player;
  }

  #say(player: Participant, text: string): void {
    // Without a chat the result is undefined, which ends in the same error path as a refused
    // message.
    const result = this.world.chat?.sendFromParticipant(player, { text });
    if (!result?.ok) throw new Error(result?.error ?? 'Nobody can talk here');
    // An ordinary message needs no output here, because the 'chat' event prints it; just the reply
    // to a help request comes back in the result.
    if (!('help' in result)) return;
    if (result.help.length === 0) this.print('There are no chat commands');
    for (const { command, label } of result.help) this.print(`  ${command}  ${label}`);
  }

  #console(player: Participant, text: string): void {
    const { world } = this;
    const { console: registry } = world.packages as { console?: ConsoleRegistry };
    if (!registry) throw new Error('There is no console');
    // A restart from the console takes the same path as "rematch", so the clock, the score timer
    // and the waits are reset with it.
    const host = { restart: () => this.start() };
    const context = consoleContext(world, { participant: player, version: APP_VERSION, host });
    this.print(`${player.name}> ${text}`);
    for (const line of registry.execute(text, context, { mode: world.mode }).lines) this.print(`  ${line}`);
  }

  /** Returns false if the mode keeps no score. */
  #score(): boolean {
    const { mode, factions } = this.world;
    // With no mode, or one without `matchState`, the defaults leave no teams and no time, so the
    // score is empty.
    const { remaining = null, teams = [] } = (mode?.matchState?.() ?? {}) as Partial<MatchState>;
    const points = teams.map(({ id, kills }) => `${factions.get(id)?.label ?? id} ${kills}`);
    // Null means that there is no time to show, whereas 0 still prints "0 seconds left". Rounding
    // up turns 12.2 into 13.
    const left = remaining === null ? [] : [`${Math.ceil(remaining)} seconds left`];
    const score = [...points, ...left].join(', ');
    if (score) this.print(`Score: ${score}`);
    return score !== '';
  }

  /** Prints the data of each player's HUD as a server sends it: with null for what can't be sent, which is reported. */
  #huds(): void {
    const { world } = this;
    for (const player of world.participants) {
      const members = Object.entries(world.status(player))
        .filter(([, value]) => value !== undefined)
        .map(([key, value]) => {
          // Each value is encoded on its own, so one that can't be sent becomes null while the
          // rest of the HUD still prints.
          const text = world.guard.run(statusKeyName(world, key), () => encode(value), 'null');
          return `${JSON.stringify(key)}:${text}`;
        });
      this.print(`${player.name}'s HUD: {${members.join()}}`);
    }
  }

  #end(): void {
    const { result, winner, participants } = this.world;
    const mode = this.world.mode as Mode | undefined;
    // Prints the final score before the players' results, whether or not the interval is up.
    this.#score();
    for (const player of participants) {
      // A mode may judge each player separately; where it gives null or undefined, the result of
      // the whole round counts.
      const own = mode?.resultFor?.(player) ?? result;
      const screen = mode?.endScreen?.(own, winner, player);
      this.print(`The end for ${player.name}: ${own}. ${screen?.title ?? ''}`);
    }
  }

  dispose(): void {
    this.world.dispose();
  }
}
