// The cause of an object event.
import type { ObjectEventId } from '#content/definitions/objects/behaviorCatalog.ts';
import { type DamageSource, isDamageSource } from '#content/definitions/objects/objectDefinition.ts';
import { isVector3Tuple } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import type { Vector3Like, Vector3Tuple } from '#core/vector.ts';
import type { Actor, HasCharacters } from '../../world.ts';

export interface EventContext {
  readonly source: DamageSource;
  readonly instigator: Actor | null;
  readonly position?: Vector3Tuple;
}

/** The causal chain of events as a linked list, latest first. */
export interface Trace {
  /** The id of the object that received the event. */
  readonly id: number;
  readonly event: ObjectEventId;
  readonly before?: Trace;
}

/** The event data available to an object's rules. */
export interface RuleContext extends Partial<EventContext> {
  /** The damage amount, and the health before it. */
  readonly amount?: number;
  readonly previousHealth?: number;
  /** A contact's force (N) and impulse (N·s). */
  readonly force?: number;
  readonly impulse?: Vector3Like;
  /** The name of the expired timer. */
  readonly timer?: string;
  readonly trace?: Trace;
}

/** Validates a caller-supplied cause; throws on the first problem. */
export function eventContext(world: HasCharacters, value: unknown = {}): EventContext {
  if (!isRecord(value)) throw new Error('Invalid object event context');
  const { source = 'script', instigator, position } = value;
  if (!isDamageSource(source)) throw new Error('Invalid damage source');
  if (instigator !== undefined && instigator !== null && !world.hasCharacter(instigator as Actor)) {
    throw new Error('Object instigator belongs to a different world');
  }
  if (position !== undefined && !isVector3Tuple(position)) throw new Error('Invalid impact location');
  return {
    source,
    instigator: (instigator as Actor | undefined) ?? null,
    ...(position && { position: [...position] }),
  };
}

/** The character, or null if it has left the world since causing the event. */
export const characterIfPresent = (
  world: HasCharacters,
  character: Actor | null | undefined,
): Actor | null => (character && world.hasCharacter(character) ? character : null);
