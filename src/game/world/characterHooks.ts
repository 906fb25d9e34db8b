// Dispatches shots, damage and deaths to event listeners and to the running mode.
import type { Events } from '#core/events.ts';
import { callMode } from '#simulation/callMode.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { HurtInfo } from '#simulation/characters/damageInfo.ts';
import type { Corpses } from '#simulation/corpses/corpses.ts';
import { emitGuarded } from '#simulation/emitGuarded.ts';
import type { Actor, HasMode } from '#simulation/world.ts';
import type { Participant } from './participant.ts';

export interface FightEvents {
  /** A character fired a weapon; `item` is the weapon's definition, and `character.item.id` its id. */
  shot: { readonly character: Character; readonly item: Character['item']['def'] };
  /** A character lost health. */
  hurt: {
    readonly character: Character;
    readonly attacker: Actor | undefined;
    readonly zone: string | undefined;
    readonly amount: number;
    readonly previousHealth: number;
    readonly health: number;
    readonly kind: string;
    readonly fatal: boolean;
  };
  /** Hit feedback for the attacker. */
  hitConfirm: {
    readonly attacker: Actor;
    /** Undefined on a client if too far away. */
    readonly victim: Character | undefined;
    readonly zone: string | undefined;
    readonly kind: string;
    readonly fatal: boolean;
  };
  /** A character died; `killer` is undefined for an accident. */
  died: {
    readonly character: Character;
    readonly how: 'drowned' | 'killed';
    readonly killer: Actor | undefined;
    readonly zone: string | undefined;
  };
}

export interface FightHooks {
  onShot(character: Character): void;
  onHurt(character: Character, attacker: Actor | undefined, hit: Partial<HurtInfo>): void;
  onDeath(character: Character): void;
}

interface FightWorld extends HasMode<FightHooks> {
  readonly events: Events<FightEvents>;
  readonly viewer: Participant | undefined;
  readonly corpses: Pick<Corpses, 'capture'>;
  hurtFlash: number;
  /** Called the first time that each attacker hurts an NPC that has a controller, and so may react. */
  readonly onProvoked: (character: Character, attacker: Actor) => void;
}

export function characterShot(world: FightWorld, character: Character, item: Character['item']['def']): void {
  emitGuarded(world, 'shot', { character, item });
  callMode(world, 'onShot', character);
}

function provoke(world: FightWorld, character: Character, attacker: Actor): void {
  character.provokedBy ??= new Set();
  if (character.provokedBy.has(attacker)) return;
  character.provokedBy.add(attacker);
  world.guard.run('The onProvoked callback', () => world.onProvoked(character, attacker), undefined);
}

/** Called after damage is applied, before any resulting death. */
export function characterHurt(
  world: FightWorld,
  character: Character,
  attacker: Actor | undefined,
  hit: Partial<HurtInfo>,
): void {
  const { health } = character;
  const { zone, amount = 0, previousHealth = health, kind = 'other', fatal = false } = hit;
  if (character.isViewer) world.hurtFlash = 1;
  if (attacker && character.brain && !character.isPlayer && character.alive)
    provoke(world, character, attacker);
  emitGuarded(world, 'hurt', { character, attacker, zone, amount, previousHealth, health, kind, fatal });
  if (attacker && attacker !== character)
    emitGuarded(world, 'hitConfirm', { attacker, victim: character, zone, kind, fatal });
  callMode(world, 'onHurt', character, attacker, hit);
}

export function characterDied(world: FightWorld, character: Character): void {
  const { state, lastAttacker: killer, lastZone: zone } = character;
  world.guard.run('The release of a brain', () => character.brain?.release(), undefined);
  world.guard.run(
    'The capture of a corpse',
    () => world.corpses.capture(character, character.deathContext),
    undefined,
  );
  emitGuarded(world, 'died', { character, how: state === 'drown' ? 'drowned' : 'killed', killer, zone });
  callMode(world, 'onDeath', character);
}
