// What attacking characters need from their world.
import type {
  GunDefinition,
  ItemDefinition,
  Projectile,
  ThrowableDefinition,
} from '#content/stock/items/itemDefinition.ts';
import type { ParticleKind } from '#content/stock/particleKind.ts';
import type { Events } from '#core/events.ts';
import type { V } from '#core/vector.ts';
import type { CharacterState, Swing } from '../characters/characterState.ts';
import type { CharacterEvents, CharacterWorld } from '../characters/characterWorld.ts';
import type { BodyRecord } from '../physics/physicsState.ts';
import type { SeenTargets } from '../rays/hitscan.ts';
import type { HasRandom } from '../world.ts';

export interface AttackEvents {
  /** A melee swing began; `item` is the weapon's definition. */
  swing: { readonly character: CharacterState; readonly item: Swing['def'] };
  /** A swing reached a character, even if the damage was refused. `item` is the weapon's definition. */
  meleeHit: {
    readonly character: CharacterState;
    readonly target: CharacterState;
    readonly item: Swing['def'];
    readonly pos: V;
  };
  /** An item with a fuse was thrown; `item` is its definition. */
  thrown: { readonly character: CharacterState; readonly item: ItemDefinition };
}

/** What a bullet hit, and how far from the muzzle. */
export interface BulletHit {
  /** On the target where it is, even if the shooter sees it elsewhere. */
  readonly point: V;
  /** Metres. */
  readonly distance: number;
  /** The surface material; absent on a miss. */
  readonly effect?: ParticleKind | undefined;
  readonly character?: CharacterState | undefined;
  readonly vehicle?: { damage(amount: number, kind: string, attacker?: CharacterState): unknown } | undefined;
  readonly boat?: { damage(amount: number, at: V): unknown } | undefined;
  /** A prop, a world object or a corpse. */
  readonly prop?: Pick<BodyRecord, 'hit'> | undefined;
}

/** The ballistics and warhead of a shell, rocket or bomb. */
export type OrdnanceDefinition = Pick<Projectile, 'gravity' | 'direct' | 'splash'>;

export interface OrdnanceLaunch {
  readonly pos: V;
  /** m/s. */
  readonly vel: V;
  readonly def: OrdnanceDefinition;
  /** Credited with the damage, and never hit directly. */
  readonly owner: CharacterState | undefined;
  /** The firing vehicle, which is never hit directly. */
  readonly vehicle?: object | undefined;
  /** "shell" (the default), "rocket" or "bomb". */
  readonly look?: string | undefined;
}

export interface CombatWorld extends CharacterWorld, HasRandom {
  readonly events: Events<CharacterEvents & AttackEvents>;
  readonly characters: readonly CharacterState[];
  readonly effects: CharacterWorld['effects'] & {
    shot(from: V, to: V, impact: ParticleKind | undefined, isExtraPellet: boolean): void;
  };
  readonly projectiles: {
    spawn(origin: V, vel: V, owner: CharacterState, damage: number, def: ThrowableDefinition): unknown;
    gravityOf(def: ThrowableDefinition): number;
  };
  readonly ordnance: { fire(launch: OrdnanceLaunch): unknown };
  /** Absent if physics failed to start. */
  readonly physics?: { push(origin: V, dir: V, reach: number, amount: number): void } | undefined;
  /** Where a remote attacker sees the others. Absent or undefined: where they are. */
  seenBy?: ((attacker: CharacterState) => SeenTargets | undefined) | undefined;
  /** Tests the targets where the shooter sees them. */
  hitscan(origin: V, direction: V, range: number, shooter: CharacterState): BulletHit;
  lineOfSight(from: V, to: V): boolean;
  /** Called after every trigger pull that fired. */
  onShot(character: CharacterState, gun: GunDefinition): void;
}

/** A character in a world that supports attacks. */
export interface Attacker extends CharacterState {
  readonly world: CombatWorld;
}
