// One side's NPC soldiers: it keeps their number up, and sends their squads to the capture points.
import { flatDistance } from '../../js/sdk/index.js';
import { behaviorsFor } from './orders.js';
import { startForNpc } from './starts.js';

const SQUAD_SIZE = 3;
const RESPAWN_SECONDS = 12;
const ORDERS_EVERY_SECONDS = 5;
/** What counts against a capture point as a squad's next objective; `distance` per metre. */
const COST = { distance: 0.4, secure: 300, perSquad: 200, whim: 150 };
/** A squad that has not taken its objective by then may try another. */
const PATIENCE_SECONDS = 75;
/** A squad this close goes to meet an enemy player whom no other squad would meet. In metres. */
const MEETING_DISTANCE = 160;
const KITS = ['npcRifleman', 'npcEngineer', 'npcGunner', 'npcRifleman', 'npcMedic', 'npcMarksman'];
const NAMES =
  'Abel Bea Cole Dara Emil Faye Gus Hana Ivo Jun Kit Lena Milo Nia Otto Pia Rafe Sana Teo Una Vik Wren Yara Zeke'.split(
    ' ',
  );

export class Army {
  /** `war` supplies the services, the capture points, the motor pool and the spawn spots. */
  constructor(war, side, size) {
    this.war = war;
    this.side = side;
    this.squads = Array.from({ length: Math.ceil(size / SQUAD_SIZE) }, () => ({
      since: 0,
      objective: undefined,
    }));
    const firstName = war.sides.indexOf(side) * Math.floor(NAMES.length / 2);
    this.soldiers = Array.from({ length: size }, (_, index) => ({
      name: NAMES[(firstName + index) % NAMES.length],
      kit: KITS[index % KITS.length],
      squad: this.squads[Math.floor(index / SQUAD_SIZE)],
      // The last squad crews the vehicles, unless it is the only one.
      isCrew: size > SQUAD_SIZE && index >= size - SQUAD_SIZE,
      character: undefined,
      wait: 0,
    }));
    this.untilOrders = 0;
  }

  update(dt) {
    // Players take the places of the first soldiers.
    for (const soldier of this.soldiers.slice(this.war.countOf(this.side))) {
      if (soldier.character?.alive && !soldier.character.removed) continue;
      soldier.wait -= dt;
      if (soldier.wait <= 0) this.spawn(soldier);
    }
    this.untilOrders -= dt;
    if (this.untilOrders > 0) return;
    this.untilOrders = ORDERS_EVERY_SECONDS;
    const isCrew = (squad) => this.soldiers.every((soldier) => soldier.squad !== squad || soldier.isCrew);
    const infantry = this.squads.filter((squad) => !isCrew(squad));
    const contested = this.goalsOfEnemyPlayers();
    for (const squad of infantry) this.chooseObjective(squad, infantry, contested);
    for (const place of contested) this.meetPlayers(place, infantry, contested);
    // Their vehicles stop outside the places, so crews support a squad that can take one.
    for (const squad of this.squads.filter(isCrew)) squad.objective = infantry[0]?.objective;
  }

  spawn(soldier) {
    const { war, side } = this;
    const { actors, npc } = war.game;
    // Crews set out from their vehicles.
    const { at, facing } = startForNpc(war, side, soldier.isCrew ? undefined : soldier.squad.objective);
    const character = actors.create({ team: side.id, shirt: side.color, name: soldier.name });
    actors.place(character, at, { face: facing && at.clone().add(facing) });
    actors.equipRole(character, soldier.kit);
    npc.attach(character, 'soldier', {
      behaviors: behaviorsFor(war, soldier),
      coverGoal: () => soldier.squad.objective?.pos,
    });
    npc.setSquad(character, soldier.squad);
    soldier.character = character;
    soldier.wait = RESPAWN_SECONDS;
  }

  /** The places that the other side's players are probably heading for. */
  goalsOfEnemyPlayers() {
    const { war, side } = this;
    const players = war.participants.filter(({ alive, data }) => alive && data.team !== side.id);
    return new Set(
      players.map((player) => war.goalOf(war.sideOf(player), player.character.pos)).filter(Boolean),
    );
  }

  /**
   * Keeps a squad on its objective until it is taken and no player contests it. The next is near, not safely ours, and not
   * another squad's.
   */
  chooseObjective(squad, squads, contested) {
    const { war, side } = this;
    const isSafe = (place) => place.isHeldBy(side.id) && !contested.has(place);
    if (squad.objective && !isSafe(squad.objective) && war.time < squad.until) return;
    const from = this.positionOf(squad);
    const costOf = (place) =>
      COST.distance * flatDistance(from, place.pos) +
      (isSafe(place) ? COST.secure : 0) +
      COST.perSquad * squads.filter((other) => other !== squad && other.objective === place).length +
      COST.whim * war.game.random();
    const [best] = war.places
      .map((place) => ({ place, cost: costOf(place) }))
      .sort((a, b) => a.cost - b.cost);
    this.order(squad, best?.place);
  }

  /** Sends the nearest squad to a contested place, unless one is already heading for it. */
  meetPlayers(place, squads, contested) {
    if (squads.some(({ objective }) => objective === place)) return;
    const [nearest] = squads
      .filter(({ objective }) => !contested.has(objective))
      .map((squad) => ({ squad, distance: flatDistance(this.positionOf(squad), place.pos) }))
      .sort((a, b) => a.distance - b.distance);
    if (nearest?.distance < MEETING_DISTANCE) this.order(nearest.squad, place);
  }

  order(squad, objective) {
    squad.objective = objective;
    squad.until = this.war.time + PATIENCE_SECONDS;
  }

  /** Where its leader is, or where it starts. */
  positionOf(squad) {
    const leader = this.soldiers.find((soldier) => soldier.squad === squad && soldier.character?.alive);
    return leader?.character.pos ?? this.side.streets[0]?.pos ?? this.war.front;
  }

  objectiveOf(character) {
    return this.soldiers.find((soldier) => soldier.character === character)?.squad.objective;
  }
}
