// The simulated world of the test bench: characters without bodies, which live and die by the game's rules.
import { DEATH_DEFAULTS } from '#content/stock/death.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { Dispatch } from '#game/logic/runtime/host.ts';
import { forgetBystander } from '#simulation/characters/deathCredit.ts';
import { type Mortal, regenerate } from '#simulation/characters/health.ts';

export const START = { x: 12, y: 0, z: 0 };
export const FULL_HEALTH = 100;

export interface PreviewPlayer {
  readonly name: string;
  /** Players get their first body after they have joined. */
  character?: PreviewActor;
}
export interface SpawnedPlayer extends PreviewPlayer {
  character: PreviewActor;
}

export class PreviewActor implements Mortal {
  readonly world: PreviewWorld;
  readonly name: string;
  readonly isPlayer: boolean;
  /** Until the player respawns. */
  participant: PreviewPlayer | undefined;
  x: number;
  y: number;
  z: number;
  /** Players without a team fight each other. */
  team: string;
  readonly equipment = new Set<string>();

  readonly maxHealth = FULL_HEALTH;
  health = FULL_HEALTH;
  alive = true;
  removed = false;
  protected = false;
  /** When the dead player may continue. Undefined once they have. */
  readyAt: number | undefined;
  sinceHurt = 0;
  lastAttacker: PreviewActor | undefined;
  readonly damagedBy = new Map<PreviewActor, { readonly t: number }>();

  constructor(world: PreviewWorld, name: string, { x, y, z }: Vector3Like, participant?: PreviewPlayer) {
    this.world = world;
    this.name = name;
    this.participant = participant;
    this.isPlayer = participant !== undefined;
    this.team = participant ? `player-${name}` : '';
    this.x = x;
    this.y = y;
    this.z = z;
  }

  /** Takes a hit that nothing prevents. */
  hit(points: number, attacker: PreviewActor | undefined): void {
    const previousHealth = this.health;
    this.health = Math.max(0, previousHealth - points);
    this.sinceHurt = 0;
    if (attacker && attacker !== this) {
      this.lastAttacker = attacker;
      this.damagedBy.set(attacker, { t: this.world.time });
    }
    const amount = Math.min(points, previousHealth);
    this.world.dispatch('hurt', { character: this, attacker, amount, previousHealth, health: this.health });
    // A stack may have healed it.
    if (this.health === 0) this.die(attacker);
  }

  die(killer?: PreviewActor): void {
    if (!this.alive) return;
    this.health = 0;
    this.alive = false;
    this.readyAt = this.world.time + DEATH_DEFAULTS.continueDelay;
    forgetBystander(this, killer);
    this.world.dispatch('death', { character: this, killer: this.lastAttacker });
  }

  continueDeath(): void {
    this.readyAt = undefined;
    this.world.dispatch('deathContinued', { participant: this.participant, character: this });
  }

  revive(): void {
    this.health = FULL_HEALTH;
    this.alive = true;
  }
}

export class PreviewWorld {
  readonly players: PreviewPlayer[] = [];
  readonly actors: PreviewActor[] = [];
  readonly objects = new Set<object>();
  /** Sends an event to the program. */
  readonly dispatch: Dispatch;
  /** Seconds. */
  time = 0;
  /** Whether a stack has tried to respawn someone who had only just died. */
  respawnsTooEarly = false;

  constructor(dispatch: Dispatch) {
    this.dispatch = dispatch;
  }

  /** As in a game, a player joins without a body, and then gets one unless a stack has already respawned them. */
  join(player: PreviewPlayer): SpawnedPlayer {
    if (!this.players.includes(player)) this.players.push(player);
    this.dispatch('playerJoined', { participant: player });
    return Object.assign(player, { character: player.character ?? this.embody(player) });
  }

  /** Gives the player a new body. */
  embody(player: PreviewPlayer, at: Vector3Like = START): PreviewActor {
    if (player.character) player.character.participant = undefined;
    const character = new PreviewActor(this, player.name, at, player);
    player.character = character;
    this.actors.push(character);
    return character;
  }

  announceSpawn(participant: PreviewPlayer): void {
    this.dispatch('playerSpawn', { character: participant.character, participant });
  }

  advance(dt: number): void {
    this.time += dt;
    for (const actor of this.actors) if (actor.alive) regenerate(actor, dt);
  }
}
