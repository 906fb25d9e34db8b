// Tells the world what changed about its objects, at once or when a transaction has succeeded.

import type { RuleContext } from './eventContext.ts';
import type { ChangeContext, ChangeName, ChangeValues, ObjectChange } from './objectChange.ts';
import type { ObjectKeeper, PendingChange } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import type { ObjectWorld } from './objectWorld.ts';

export function tellChange<Name extends ChangeName>(
  objects: ObjectKeeper,
  record: ObjectRecord,
  event: Name,
  value?: ChangeValues[Name],
  context?: RuleContext,
): void {
  const change = {
    object: record.handle,
    event,
    ...(value !== undefined && { value }),
    ...(context && { context: publicContext(objects.world, context) }),
  } as ObjectChange;
  if (objects.pendingEvents) objects.pendingEvents.push({ record, change });
  else deliver(objects, { record, change }, 'Object event handler failed');
}

/** Holds the changes back while `work` runs. What fails has told nothing. */
export function holdChanges<Result>(objects: ObjectKeeper, work: () => Result): Result {
  if (objects.pendingEvents) throw new Error('Nested object transactions are unavailable');
  const pending: PendingChange[] = [];
  objects.pendingEvents = pending;
  let result: Result;
  try {
    result = work();
  } finally {
    objects.pendingEvents = undefined;
  }
  for (const held of pending) deliver(objects, held, 'Object event handler failed after assembly commit');
  return result;
}

/** Listeners may answer a change with changes, which are told too: so deep, and so many, until the first is told. */
const DEEPEST_ANSWER = 64;
const MOST_ANSWERS = 10_000;

/** The change has happened, whatever its listeners make of it. */
function deliver(objects: ObjectKeeper, { record, change }: PendingChange, onFailure: string): void {
  const { world, behaviors, telling } = objects;
  telling.depth++;
  telling.count++;
  try {
    if (telling.depth > DEEPEST_ANSWER || telling.count > MOST_ANSWERS) {
      throw new Error('Listeners answer each other without end');
    }
    world.events.emit('objectChanged', change);
  } catch (failure) {
    world.guard.log(onFailure, failure);
  }
  telling.depth--;
  if (telling.depth === 0) telling.count = 0;
  if (change.event === 'created') behaviors.dispatch(record, 'object.created');
}

function publicContext({ replication }: ObjectWorld, context: RuleContext): ChangeContext {
  const { source = 'script', instigator, position, force } = context;
  return {
    source,
    instigatorId: (instigator && replication.id(instigator)) ?? null,
    ...(position && { position: [...position] }),
    ...(force !== undefined && { force }),
  };
}
