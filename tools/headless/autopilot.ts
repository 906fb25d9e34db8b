import { V } from '#core/vector.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Waypoint } from '#simulation/navigation/smoothPath.ts';
import type { Intent } from '#simulation/playerInput/intent.ts';

/** In metres. */
const ARRIVAL_RADIUS = 0.7;
/** Time without progress after which a new path is requested. */
const REPATH_AFTER_SECONDS = 2;

/** A player's move order in progress. */
interface MoveOrder {
  readonly goal: V;
  readonly done: string;
  path: readonly Waypoint[] | undefined;
  at: number;
  isPathPending: boolean;
  /** Smallest distance to the next waypoint so far, in metres. */
  closest: number;
  stuck: number;
}

const IDLE_INTENT: Intent = { moveX: 0, moveY: 0, sprint: false };
const next = new V();

/** Steers players along paths, using the same input intents as a network client. */
export class Autopilot {
  readonly #world: World;
  readonly #print: (text: string) => void;
  readonly #orders = new Map<Participant, MoveOrder>();

  constructor(world: World, print: (text: string) => void) {
    this.#world = world;
    this.#print = print;
  }

  go(player: Participant, destination: V, name: string): void {
    this.#requireLivingCharacter(player);
    const goal = destination.clone();
    const done = `${player.name} is at ${name}`;
    this.#orders.set(player, {
      goal,
      done,
      path: undefined,
      at: 0,
      isPathPending: false,
      closest: Infinity,
      stuck: 0,
    });
  }

  use(player: Participant): void {
    this.#requireLivingCharacter(player);
    submit(player, { actions: ['interact'] });
  }

  end(player: Participant): void {
    this.#orders.delete(player);
    submit(player, IDLE_INTENT);
  }

  clear(): void {
    this.#orders.clear();
  }

  #requireLivingCharacter({ character, name }: Participant): Character {
    if (!character?.alive) throw new Error(`${name} has no living body`);
    return character;
  }

  /** Call before each simulation step. */
  update(dt: number): void {
    for (const [player, order] of this.#orders) {
      const { character } = player;
      if (character?.alive) this.#walk(player, character, order, dt);
      else this.end(player);
    }
  }

  #walk(player: Participant, body: Character, order: MoveOrder, dt: number): void {
    const { pos } = body;
    const point = order.path?.[order.at];
    if (!point || order.stuck > REPATH_AFTER_SECONDS) {
      submit(player, IDLE_INTENT);
      this.#requestPath(player, body, order);
      return;
    }
    const distance = Math.hypot(point.x - pos.x, point.z - pos.z);
    if (distance < ARRIVAL_RADIUS) {
      order.at++;
      order.closest = Infinity;
      if (order.at < (order.path?.length ?? 0)) return;
      this.end(player);
      this.#print(order.done);
      return;
    }
    order.stuck = distance < order.closest ? 0 : order.stuck + dt;
    order.closest = Math.min(order.closest, distance);
    // Waits in front of a door while it opens.
    const isFree = this.#world.doors.preparePassage(body, next.copy(point as V));
    const yaw = Math.atan2(pos.x - point.x, pos.z - point.z);
    submit(player, { ...IDLE_INTENT, yaw, pitch: 0, moveY: isFree ? 1 : 0, sprint: true });
  }

  #requestPath(player: Participant, body: Character, order: MoveOrder): void {
    if (order.isPathPending) return;
    order.isPathPending = true;
    const { pos } = body;
    const { goal } = order;
    const onPath = (path: readonly Waypoint[] | undefined): void => {
      if (this.#orders.get(player) !== order) return;
      Object.assign(order, { path, at: 0, isPathPending: false, closest: Infinity, stuck: 0 });
      if (path) return;
      this.end(player);
      this.#print(`${player.name} finds no way there`);
    };
    const options = { fromY: pos.y, toY: goal.y, actor: body };
    this.#world.paths.request(pos.x, pos.z, goal.x, goal.z, onPath, options);
  }
}

function submit({ controller }: Participant, intent: Intent): void {
  (controller as { submit?(intent: Intent): void } | undefined)?.submit?.(intent);
}
