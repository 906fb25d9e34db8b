import { isFiniteNumber } from '#core/checks.ts';
import { Disposal } from '#core/disposal.ts';
import { V } from '#core/vector.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { WorldMode } from '#game/world/worldEvents.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { actorHandles } from './characters/actorHandles.ts';
import { isCraft } from './isCraft.ts';
import type { ServiceContext } from './serviceContext.ts';

/** Creates the service context, with its validators, for one round. All round checks throw once `isClosed`. */
export function roundChecks(world: World, mode: WorldMode, isClosed: () => boolean): ServiceContext {
  const active = (): void => {
    if (isClosed() || world.mode !== mode) throw new Error('Mode API belongs to an inactive round');
  };
  const checks: Omit<ServiceContext, 'handles'> = {
    world,
    mode,
    closing: new Disposal(),
    active,
    participant(value) {
      active();
      if (world.participants.includes(value as Participant)) return value as Participant;
      throw new Error('Participant does not belong to this round');
    },
    actor(value) {
      active();
      const actor = value as Character | undefined;
      if (actor && world.hasCharacter(actor) && !actor.removed) return actor;
      throw new Error('Actor does not belong to this round', { cause: whyNoActor(world, value) });
    },
    vehicle(value) {
      active();
      if (isCraft(world, value) && !value.removed) return value;
      throw new Error('Vehicle does not belong to this round');
    },
    point(value) {
      const { x, y, z } = (value ?? {}) as Partial<V>;
      if (![x, y, z].every(Number.isFinite))
        throw new Error('Expected a finite world position', { cause: 'it needs x, y and z' });
      return new V(x, y, z);
    },
    duration(value) {
      if (isFiniteNumber(value) && value >= 0) return value;
      throw new Error('Expected a nonnegative duration', { cause: 'use a number from 0' });
    },
  };
  return { ...checks, handles: actorHandles(checks) };
}

/** The common reasons why a value is no character of the round. */
function whyNoActor({ participants }: World, value: unknown): string | undefined {
  if (value === undefined || value === null) {
    return 'there is no character. Players get theirs in join, after admit and setup';
  }
  if (!participants.includes(value as Participant)) return undefined;
  return 'this is a participant: pass its "character", which it has from join on';
}
