// Who or what is behind what happens to an object.
import type { ObjectEventId } from '#content/definitions/behaviorCatalog.ts';
import { type DamageSource, isDamageSource } from '#content/definitions/objectDefinition.ts';
import type { Triple } from '#content/documents/mapDocument.ts';
import { isTriple } from '#content/documents/objectCheck.ts';
import { isRecord } from '#core/plainData.ts';
import type { Actor, HasPeople } from '../world.ts';

export interface EventContext {
  readonly source: DamageSource;
  readonly instigator: Actor | null;
  readonly position?: Triple;
}

/** The events that led to one, the latest first. */
export interface Trace {
  /** Of the object that it happened to. */
  readonly id: number;
  readonly event: ObjectEventId;
  readonly before?: Trace;
}

/** What an object's rules learn of the event that they answer. */
export interface RuleContext extends Partial<EventContext> {
  /** The health points that damage took, and how many there were before. */
  readonly amount?: number;
  readonly previousHealth?: number;
  /** Newtons, and newton seconds, of a contact. */
  readonly force?: number;
  readonly impulse?: { readonly x: number; readonly y: number; readonly z: number };
  /** The name of the timer that ran out. */
  readonly timer?: string;
  readonly trace?: Trace;
}

/** The cause that a caller names; throws the first problem. */
export function eventContext(world: HasPeople, value: unknown = {}): EventContext {
  if (!isRecord(value)) throw new Error('Invalid object event context');
  const { source = 'script', instigator, position } = value;
  if (!isDamageSource(source)) throw new Error('Invalid damage source');
  if (instigator !== undefined && instigator !== null && !world.hasCharacter(instigator as Actor)) {
    throw new Error('Object instigator belongs to a different world');
  }
  if (position !== undefined && !isTriple(position)) throw new Error('Invalid impact location');
  return {
    source,
    instigator: (instigator as Actor | undefined) ?? null,
    ...(position && { position: [...position] }),
  };
}

/** Whoever was behind an event may have left the world when its effects come. */
export const stillHere = (world: HasPeople, character: Actor | null | undefined): Actor | null =>
  character && world.hasCharacter(character) ? character : null;
