import { sizeOf } from './spawnLimits.js';

export const TOOL_GUN = 'creatorTool';
/** By then, a dropped tool gun has disappeared. */
const TOOL_GUN_SECONDS = 120;
const MESSAGE_SECONDS = 4;
const ALLIES_HINT =
  'Friendly NPCs are your allies: your shots don\'t hurt them. For enemies, change "NPC faction" in the spawn menu.';

/** One participant's tool gun, spawned things and latest message. */
export class Builder {
  /** The kind and the size of each spawned thing, oldest first. */
  #spawns = new Map();
  #message = '';
  #messageSeconds = 0;
  /** The latest message while something is held, moved or joined. */
  #hint = '';
  /** How long the tool gun has been gone. In a mode that extends this one, players may never have had any. */
  #secondsWithoutToolGun = -Infinity;
  /** Whether the participant is gone, and may come back. */
  isAbsent = false;

  /** @param {import('../../js/sdk/modes.js').GameMode['game']} game */
  constructor(game, participant) {
    this.game = game;
    this.participant = participant;
    this.tools = game.sandbox.tools(participant);
    const entry = game.sandbox.entry(this.tools.selected);
    this.selectedLabel = entry.label;
    this.selectedSize = sizeOf(entry);
  }

  /** How many spawns, lamps or NPCs the participant has. Dead NPCs count only as spawns. */
  count(kind) {
    let count = 0;
    for (const [thing, { size }] of this.#spawns) if (kind !== 'npcs' || thing.alive) count += size[kind];
    return count;
  }

  say(text) {
    this.#message = text;
    this.#messageSeconds = text ? MESSAGE_SECONDS : 0;
  }

  select(entryId, options) {
    const entry = this.game.sandbox.entry(entryId);
    if (!entry) throw new Error('Unknown spawn entry');
    this.tools.selected = entryId;
    this.tools.options = options;
    this.selectedSize = sizeOf(entry);
    const { faction = 'friendly' } = options;
    const isNpc = entry.kind === 'npc';
    this.selectedLabel = isNpc ? `${entry.label} · ${faction}` : entry.label;
    this.say(isNpc && faction === 'friendly' ? ALLIES_HINT : '');
  }

  spawn(entryId, point, options) {
    const { sandbox } = this.game;
    const { participant } = this;
    const thing = sandbox.create(entryId, point, { participant, options, faction: options.faction });
    if (!thing) return undefined;
    if (entryId === 'object:engine.lamp') this.#light(thing);
    const entry = sandbox.entry(entryId);
    this.#spawns.set(thing, { kind: entry.kind, size: sizeOf(entry) });
    this.tools.rememberSpawn(thing);
    this.say('');
    return thing;
  }

  undo() {
    let result = this.tools.undo();
    // Skips the spawns that were destroyed or picked up since.
    while (result?.kind === 'spawn' && !this.#spawns.has(result.entity)) result = this.tools.undo();
    if (result?.kind === 'spawn') this.#remove(result.entity);
    if (result?.kind === 'blocked') this.say(`Can't undo that now: ${result.reason}`);
    else this.say(result ? 'Undone' : 'Nothing to undo');
  }

  /** Removes one thing that counts as this kind. Returns whether there was any. */
  removeOldest(kind) {
    const [oldest] = [...this.#spawns].find(([, { size }]) => size[kind] > 0) ?? [];
    if (oldest) this.#remove(oldest);
    return oldest !== undefined;
  }

  cleanUp() {
    const count = this.count('spawns');
    this.tools.release();
    this.#removeAll();
    this.tools.clearHistory();
    this.say(count > 0 ? `Removed ${count} of your spawns` : 'Nothing to clean up');
  }

  update(dt) {
    this.#messageSeconds -= dt;
    for (const [thing, { kind }] of this.#spawns) if (!this.#exists(thing, kind)) this.#remove(thing);
    if (this.isAbsent) return;
    this.#replaceToolGun(dt);
    this.tools.update();
    this.#endHint();
  }

  status() {
    const { tools } = this;
    return {
      selected: tools.selected,
      selectedLabel: this.selectedLabel,
      spawned: this.count('spawns'),
      message: this.#messageSeconds > 0 ? this.#message : undefined,
      creatorMode: tools.creatorMode,
      creatorModes: tools.availableModes(),
      construction: tools.constructionStatus(),
      held: tools.heldPosition(),
    };
  }

  /** Returns whether there is anything to come back to. */
  pause() {
    this.tools.release();
    this.isAbsent = true;
    return this.count('spawns') > 0;
  }

  /** Without a character yet, the update drops what was selected or being moved. */
  resume() {
    this.isAbsent = false;
    this.tools.update();
  }

  /** Nobody else could remove what a departed player leaves behind. */
  dispose() {
    this.tools.dispose();
    this.#removeAll();
  }

  /** Without one, a player could build nothing more until their next life. */
  #replaceToolGun(dt) {
    const { equipment } = this.game;
    const { alive, character } = this.participant;
    if (!alive) return;
    this.#secondsWithoutToolGun += dt;
    if (equipment.has(character, TOOL_GUN)) this.#secondsWithoutToolGun = 0;
    // A mode that extends this one may have withdrawn both tools. A full bag gets it once it has room.
    if (this.#secondsWithoutToolGun <= TOOL_GUN_SECONDS || this.tools.availableModes().length === 0) return;
    if (equipment.add(character, TOOL_GUN)) this.say('You have a new tool gun');
  }

  /** How to go on with a hold, a move or a joint is worth saying only until it ends. */
  #endHint() {
    const isShown = this.#messageSeconds > 0;
    const { first, preview, heldPreview } = isShown ? this.tools.constructionStatus() : {};
    const isBusy = Boolean(first || preview || heldPreview);
    if (isShown && !isBusy && this.#hint === this.#message) this.say('');
    this.#hint = isBusy ? this.#message : '';
  }

  /** The built-in lamp has no switch of its own, so it would stay dark until somebody wires it to one. */
  #light(lamp) {
    this.game.objects.signal(lamp, 'power', true);
  }

  #exists(thing, kind) {
    const { objects } = this.game;
    if (kind === 'object') return objects.has(thing);
    if (kind === 'assembly') return thing.objects.some((part) => objects.has(part));
    return !thing.removed && !thing.taken;
  }

  #remove(thing) {
    const { kind } = this.#spawns.get(thing);
    this.#spawns.delete(thing);
    this.game.sandbox.remove(kind, thing);
  }

  #removeAll() {
    for (const thing of this.#spawns.keys()) this.#remove(thing);
  }
}
