// Everything that a world tells of, and everything that it asks of the running mode.
import type { CharacterEvents, CharacterHooks } from '#simulation/characters/characterWorld.ts';
import type { CombatHooks } from '#simulation/combat/combatWorld.ts';
import type { DrivingHooks } from '#simulation/controls/driveBody.ts';
import type { DoorEvents, DoorHooks } from '#simulation/doors/doorWorld.ts';
import type { PickupEvents, PickupHooks } from '#simulation/inventory/pickups/pickupWorld.ts';
import type { ObjectEvents } from '#simulation/objects/objectChange.ts';
import type { ObjectHooks } from '#simulation/objects/objectWorld.ts';
import type { PhysicsHooks } from '#simulation/physics/physicsWorld.ts';
import type { ChatEvents, ChatHooks } from '../chat/chatForWorld.ts';
import type { ScriptEvents } from '../modes/scripts/scriptValues.ts';
import type { EffectEvents } from '../presentation/presentation.ts';
import type { LabelHooks, MatchHooks } from '../replication/toldWorld.ts';
import type { FightEvents, FightHooks } from './characterHooks.ts';
import type { ExplosionEvents, ExplosionHooks } from './explode.ts';
import type { RoundHooks } from './runningMode.ts';
import type { SessionEvents } from './session.ts';
import type { StepEvents, StepHooks } from './stepHooks.ts';

export interface WorldEvents
  extends StepEvents,
    SessionEvents,
    FightEvents,
    ExplosionEvents,
    EffectEvents,
    CharacterEvents,
    DoorEvents,
    ObjectEvents,
    PickupEvents,
    ChatEvents,
    ScriptEvents {}

/** A mode may lack each of them. */
export type WorldMode = Partial<
  StepHooks &
    RoundHooks &
    FightHooks &
    ExplosionHooks &
    LabelHooks &
    MatchHooks &
    CharacterHooks &
    CombatHooks &
    DrivingHooks &
    DoorHooks &
    ObjectHooks &
    PickupHooks &
    PhysicsHooks &
    ChatHooks
>;
