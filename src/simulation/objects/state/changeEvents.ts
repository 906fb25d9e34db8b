// Emits object change events, immediately or when a transaction commits.
import type { RuleContext } from './eventContext.ts';
import type { ChangeContext, ChangeName, ChangeValues, ObjectChange } from './objectChange.ts';
import type { ObjectRecord } from './objectRecord.ts';
import type { ObjectStore, PendingChange } from './objectStore.ts';
import type { ObjectWorld } from './objectWorld.ts';

export function emitChange<Name extends ChangeName>(
  objects: ObjectStore,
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

/** Defers change events while `work` runs, and discards them if it throws. */
export function deferChanges<Result>(objects: ObjectStore, work: () => Result): Result {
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

/** Listeners may cause further changes. These limit the nesting depth and total count per top-level event. */
const MAX_EVENT_DEPTH = 64;
const MAX_CASCADED_EVENTS = 10_000;

/** The change stands even if a listener throws. */
function deliver(objects: ObjectStore, { record, change }: PendingChange, onFailure: string): void {
  const { world, behaviors, delivery } = objects;
  delivery.depth++;
  delivery.count++;
  try {
    if (delivery.depth > MAX_EVENT_DEPTH || delivery.count > MAX_CASCADED_EVENTS) {
      throw new Error('Listeners trigger each other in an endless loop');
    }
    world.events.emit('objectChanged', change);
  } catch (failure) {
    world.guard.log(onFailure, failure);
  }
  delivery.depth--;
  if (delivery.depth === 0) delivery.count = 0;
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
