// All events that a world emits, and all hooks that it calls on the running mode.
import type { LabelHooks, MatchHooks } from '#game/replication/replicationSource.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CharacterEvents, CharacterHooks } from '#simulation/characters/characterWorld.ts';
import type { DamageHooks } from '#simulation/characters/damageWorld.ts';
import type { AttackEvents } from '#simulation/combat/combatWorld.ts';
import type { HealingHooks } from '#simulation/combat/healing/heal.ts';
import type { ExplosionEvents, ExplosionHooks } from '#simulation/combat/ordnance/explode.ts';
import type { StealthEvents, StealthHooks } from '#simulation/combat/stealth/stealthWorld.ts';
import type { CorpseEvents, DeathHooks } from '#simulation/corpses/corpseWorld.ts';
import type { DoorEvents, DoorHooks } from '#simulation/doors/doorWorld.ts';
import type { PickupEvents, PickupHooks } from '#simulation/inventory/pickups/pickupWorld.ts';
import type { AiHooks } from '#simulation/npc/ai/npcWorld.ts';
import type { ObjectEvents } from '#simulation/objects/state/objectChange.ts';
import type { ObjectHooks } from '#simulation/objects/state/objectWorld.ts';
import type { PhysicsHooks } from '#simulation/physics/physicsWorld.ts';
import type { DrivingHooks } from '#simulation/playerInput/characterActions.ts';
import type { VehicleEvents } from '#simulation/vehicles/base/vehicleState.ts';
import type { Actor } from '#simulation/world.ts';
import type { EffectEvents } from '../presentation/presentation.ts';
import type { FightEvents, FightHooks } from './characterHooks.ts';
import type { ChatEvents, ChatHooks } from './chat/chatForWorld.ts';
import type { RoundHooks } from './rounds/runningMode.ts';
import type { SessionEvents } from './rounds/session.ts';
import type { StepEvents, StepHooks } from './step/stepHooks.ts';
import type { VehicleHooks } from './vehicles.ts';

/** Lower layers know of a character only what they use. Listeners get all of it. */
type InFull<Value> = Value extends Actor ? Character : Value;
type Payload<Event> = { readonly [Field in keyof Event]: InFull<Event[Field]> };
type ForListeners<Events> = { [Name in keyof Events]: Payload<Events[Name]> };

export interface WorldEvents
  extends ForListeners<
    StepEvents &
      SessionEvents &
      FightEvents &
      AttackEvents &
      StealthEvents &
      ExplosionEvents &
      EffectEvents &
      CharacterEvents &
      CorpseEvents &
      DoorEvents &
      ObjectEvents &
      PickupEvents &
      VehicleEvents &
      ChatEvents &
      ScriptEvents
  > {}

/** The name of an event that a package emits, such as "law.arrest". */
export type PackageEvent = `${string}.${string}`;

/** Every hook is optional. */
export type WorldMode = Partial<
  StepHooks &
    RoundHooks &
    FightHooks &
    HealingHooks &
    StealthHooks &
    ExplosionHooks &
    LabelHooks &
    MatchHooks &
    CharacterHooks &
    DamageHooks &
    DeathHooks &
    DrivingHooks &
    DoorHooks &
    ObjectHooks &
    PickupHooks &
    PhysicsHooks &
    VehicleHooks &
    AiHooks &
    ChatHooks
>;

interface ScriptEvents {
  /** A script set one of its values, even to the same value. Not replicated. */
  'script.valueChanged': {
    /** The label of the group that owns the value. */
    readonly scope: string;
    readonly name: string;
  };
}
