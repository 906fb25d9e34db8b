// What players choose: the side that they fight for, and their class.
import { DEFAULT_SOLDIER, SOLDIERS } from './soldiers.js';

/** A side with this many soldiers more than the other, NPCs included, is full for those who choose it. */
const MAX_LEAD = 3;
/** Who joins a server by its address sends saved choices right after joining. They still apply to the first life. */
const LATE_SECONDS = 1;
/** Friends may find each other on opposite sides. For so long in each life, nobody has to die to change that. */
const SWITCH_SECONDS = 30;

/** The side that people are on, which may not be the one that they chose. As a round begins, that of the last one. */
const lastSides = new WeakMap();

/** For the next round. Whoever comes back to a server brings newer preferences, which replace these. */
function remember(participant, choice) {
  // The local player's last choice is already in the menu's.
  if (!participant.local) participant.prefs = { ...participant.prefs, ...choice };
}

/**
 * `data.team` is the side of a player's current life, `data.firstTeam` the one with which it began, and `data.nextTeam` that
 * of the next.
 */
export class Choices {
  /** `war` supplies the sides, their size, the players and the time. */
  constructor(war) {
    this.war = war;
  }

  /** Reads what a new player chose. Those without a side get one when they start: others may still choose theirs. */
  read(participant) {
    // Local play passes the choices of the menu with the round's options.
    const { side, soldier } = {
      ...(participant.local && this.war.options.playerPreferences),
      ...participant.prefs,
    };
    // Who comes back by the server's address sends the saved class only after joining.
    const classes = [soldier, participant.data.soldier, DEFAULT_SOLDIER];
    const [known] = classes.filter((id) => Object.hasOwn(SOLDIERS, id));
    this.chooseSoldier(participant, known);
    // On a server, friends may have joined a player who chose no side.
    const isChosen = participant.local || this.war.sides.some(({ id }) => id === side);
    this.takeSide(participant, isChosen ? side : lastSides.get(participant));
  }

  /** Returns whether there is such a side, and it has room. */
  takeSide(participant, id) {
    const { data } = participant;
    const isFull = id !== undefined && id === this.fullSideFor(participant)?.id;
    data.refusedBy = isFull ? id : undefined;
    // Whoever has to leave a side makes room for the others.
    if (isFull && lastSides.get(participant) === id) lastSides.delete(participant);
    if (isFull || !this.war.sides.some((side) => side.id === id)) return false;
    data.nextTeam = id;
    lastSides.set(participant, id);
    return true;
  }

  /** For the next life, unless `canSwitch`. */
  chooseSide(participant, side) {
    if (this.takeSide(participant, side)) remember(participant, { side });
  }

  /** For the next life. */
  chooseSoldier(participant, soldier) {
    participant.data.soldier = soldier;
    remember(participant, { soldier });
  }

  /** Applies the choices to a life that begins. Without a chosen side, it is the one with fewer players. */
  apply(participant) {
    const { data } = participant;
    const [first, second] = this.war.sides;
    const isFirstLarger = this.countOn(first, participant) > this.countOn(second, participant);
    data.nextTeam ??= (isFirstLarger ? second : first).id;
    data.team = data.nextTeam;
    lastSides.set(participant, data.team);
    // A side may look full until the others on the server have got theirs back.
    if (data.refusedBy === data.team) data.refusedBy = undefined;
    // The body that replaces one within `SWITCH_SECONDS` gets no more time.
    if (!participant.alive) Object.assign(data, { startedAt: this.war.time, firstTeam: data.team });
  }

  /** Whether a player changes sides at once: soon after the start, unhurt and on foot. */
  canSwitch({ alive, character, data }) {
    const { time, game } = this.war;
    return (
      alive &&
      time - data.startedAt < SWITCH_SECONDS &&
      character.health >= character.maxHealth &&
      !character.seated &&
      !game.match.ended
    );
  }

  /** Whether a living player's choices came too late for a life that has only just begun. */
  isLate({ alive, character, data }) {
    const isNew = alive && this.war.time - data.startedAt < LATE_SECONDS;
    return isNew && (character.team !== data.nextTeam || character.role !== data.soldier);
  }

  /** The players on a side, not counting one of them. */
  countOn({ id }, uncounted) {
    return this.war.participants.filter((one) => one !== uncounted && lastSides.get(one) === id).length;
  }

  /** The side that a player can't change to now, if any. Everybody can go back to their own. */
  fullSideFor(participant) {
    const { team, firstTeam, nextTeam } = participant.data;
    const { sides, armySize } = this.war;
    // NPCs make up for missing players, so that friends can fight on one side against them.
    const strengths = sides.map((side) => Math.max(armySize, this.countOn(side, participant)));
    const least = Math.min(...strengths);
    return sides.find(
      ({ id }, n) => ![team, firstTeam, nextTeam].includes(id) && strengths[n] - least >= MAX_LEAD,
    );
  }

  /** For the viewer's HUD. */
  describe(viewer) {
    const { soldier, nextTeam, refusedBy } = viewer.data;
    const others = this.war.participants.filter((participant) => participant !== viewer);
    const namesOn = ({ id }) => others.filter(({ data }) => data.nextTeam === id).map(({ name }) => name);
    return {
      soldier,
      nextSide: nextTeam,
      refusedBy,
      fullSide: this.fullSideFor(viewer)?.id,
      canSwitch: this.canSwitch(viewer),
      /** The other players' names. */
      players: Object.fromEntries(this.war.sides.map((side) => [side.id, namesOn(side)])),
    };
  }
}
