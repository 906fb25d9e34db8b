import { isWithin } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { ConcealmentVolume } from '#simulation/combat/stealth/concealment.ts';
import type { Stealth } from '#simulation/combat/stealth/stealth.ts';
import type { EffectiveStealth } from '#simulation/combat/stealth/stealthSettings.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';
import type { ActorRef } from './actorHandles.ts';

/** How quickly NPCs spot what they can see: exposure meters, combat heat and concealment. */
export interface StealthServices {
  /** A copy of the effective settings. */
  readonly settings: EffectiveStealth;
  /** The spotting rate: about 0 to 1, more while the target sprints, shoots or stands in heat. */
  score(observer: ActorRef, target: ActorRef): number;
  /** The observer's meter for the target, 0 to 1. */
  exposure(observer: ActorRef, target: ActorRef): number;
  heat(place: Spot): number;
  /** Whether targets there are spotted at once. */
  hot(place: Spot): boolean;
  /** Returns the heat there afterwards. */
  addHeat(place: Spot, amount: number): number;
  /** Adds the heat of a "shot" (the default), "suppressed", "hurt" or "explosion". Returns the heat there. */
  noise(place: Spot, kind?: string): number;
  isSpotted(observer: ActorRef, target: ActorRef): boolean;
  spottedBy(target: ActorRef): CharacterState[];
  /** Makes the observer spot the target at once. */
  reveal(observer: ActorRef, target: ActorRef): void;
  forget(observer: ActorRef, target: ActorRef): void;
  /** Whether the observer fought recently, and so spots at once. */
  alert(observer: ActorRef): boolean;
  /** Returns the volume's id. */
  addConcealment(volume: ConcealmentVolume): number;
  removeConcealment(id: number): boolean;
  /** The lowest factor of the volumes there; 1 outside all of them. */
  concealmentAt(place: Spot): number;
  /** The visibility factor of the worn items. */
  camo(actor: ActorRef): number;
}

export function createStealthServices({
  world,
  active,
  actor,
  point,
  duration,
}: ServiceContext): StealthServices {
  const stealth = (): Stealth => {
    active();
    return world.stealth;
  };
  return Object.freeze<StealthServices>({
    get settings() {
      return cloneData(stealth().settings);
    },
    score: (observer, target) => stealth().score(actor(observer), actor(target)),
    exposure: (observer, target) => stealth().exposure(actor(observer), actor(target)),
    heat: (place) => stealth().heat(point(place)),
    hot: (place) => stealth().hot(point(place)),
    addHeat: (place, amount) => stealth().noise(point(place), undefined, duration(amount)),
    noise: (place, kind) => stealth().noise(point(place), kind),
    isSpotted: (observer, target) => stealth().isSpotted(actor(observer), actor(target)),
    spottedBy: (target) => stealth().spottedBy(actor(target)),
    reveal: (observer, target) => stealth().reveal(actor(observer), actor(target)),
    forget: (observer, target) => stealth().forget(actor(observer), actor(target)),
    alert: (observer) => stealth().alert(actor(observer)),
    addConcealment(volume) {
      active();
      if (![volume?.x, volume?.z].every(Number.isFinite)) throw new Error('Invalid concealment centre');
      duration(volume.radius);
      if (!isWithin(volume.factor, 0, 1)) throw new Error('Concealment factor must be 0–1');
      return world.stealth.addVolume(volume);
    },
    removeConcealment: (id) => stealth().removeVolume(id),
    concealmentAt: (place) => stealth().concealmentAt(point(place)),
    camo: (who) => stealth().camo(actor(who)),
  });
}
