// The actions that object behavior rules can run.
import type { ObjectAction } from '#content/definitions/objects/behaviorCatalog.ts';
import { V } from '#core/vector.ts';
import { damageObject } from '../lifecycle/damage.ts';
import { releaseObject } from '../lifecycle/release.ts';
import { removeObject } from '../lifecycle/removeObject.ts';
import { replaceModel } from '../lifecycle/replaceModel.ts';
import { emitOver, signalObject } from '../signals/signals.ts';
import { characterIfPresent, type RuleContext } from '../state/eventContext.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { sync } from '../state/pose.ts';

/**
 * Picks the member of the action union with the given type, so each helper sees exactly the fields
 * of its own action.
 */
type Action<Type extends ObjectAction['type']> = Extract<ObjectAction, { type: Type }>;

/**
 * Counted per object over distinct names, so restarting a running timer needs no free place.
 */
export const MAX_TIMERS = 32;

/** Runs one validated action; throws on failure. */
export function runAction(
  objects: ObjectStore,
  record: ObjectRecord,
  action: ObjectAction,
  context: RuleContext,
): void {
  switch (action.type) {
    case 'release':
      releaseObject(objects, record, { impulse: context.impulse, disableDamage: action.disableDamage });
      return;
    case 'remove':
      removeObject(objects, record);
      return;
    case 'damage':
      damageSelf(objects, record, action, context);
      return;
    case 'setOn':
      signalObject(objects, record, action.value ? 'on' : 'off');
      return;
    case 'toggle':
      signalObject(objects, record, 'toggle');
      return;
    case 'replaceModel':
      replaceModel(objects, record, action);
      return;
    case 'emit':
      // Links are served one after another. If one throws, those before it keep their effect and
      // those after it get nothing. An object without outputs succeeds and sends nothing.
      for (const link of record.outputs) emitOver(objects, link, action, context);
      return;
    case 'startTimer':
      startTimer(objects, record, action, context);
      return;
    case 'cancelTimer':
      // The event is recorded even when no timer of that name was running.
      record.timers.delete(action.name);
      objects.event(record, 'timerCancelled', action.name);
      return;
    case 'explode':
      explode(objects, record, context);
  }
}

function damageSelf(
  objects: ObjectStore,
  record: ObjectRecord,
  { amount }: Action<'damage'>,
  { source, instigator, position, trace }: RuleContext,
): void {
  // The instigator may have left since the event, above all when a timer ran in between. The trace
  // is passed on so that the damage events stay in the same chain, where dispatch can stop a
  // repeat.
  const cause = { source, position, instigator: characterIfPresent(objects.world, instigator) };
  damageObject(objects, record, amount, cause, trace);
}

/**
 * The trace is dropped, so an expiry begins a new chain. Were it kept, the cycle check would stop
 * a timerFinished rule that starts its own timer again after the first round.
 */
function startTimer(
  objects: ObjectStore,
  record: ObjectRecord,
  { name, duration, restart }: Action<'startTimer'>,
  { trace: _trace, ...context }: RuleContext,
): void {
  const { timers, definition } = record;
  const settings = definition.components.timer;
  if (!settings) throw new Error('Object has no timer capability');
  // The action's own restart setting wins over the component's. Without a restart, a running timer
  // goes on unchanged, and that counts as success.
  if (timers.has(name)) {
    if (!(restart ?? settings.restart)) return;
  } else if (timers.size >= MAX_TIMERS) {
    throw new Error('Object timer limit reached');
  }
  // Each start stores a new object, by which the runtime's update notices that a timer was
  // replaced while it looped. Started at time 10 with a duration of 2, it ends at 12.
  timers.set(name, { endsAt: objects.world.time + (duration ?? settings.duration), context });
  objects.event(record, 'timerStarted', name);
}

/** An object explodes at most once and is not removed by it; its rules decide that. */
function explode(objects: ObjectStore, record: ObjectRecord, { instigator }: RuleContext): void {
  const { explosion } = record.definition.components;
  if (!explosion) throw new Error('Object has no explosion capability');
  if (record.exploded) return;
  // Set before the blast is queued, so that rules it sets off can't explode the same object again.
  // A repeated explode simply succeeds.
  record.exploded = true;
  sync(record);
  objects.event(record, 'exploded');
  const { damage, radius, push } = explosion;
  // A copy of the coordinates as they are now, so that the blast stays here if the object moves or
  // goes before the callback runs.
  const at = new V(...record.position);
  // The blast is only handed over here, not run in place. Its owner is looked up when the callback
  // runs, so a character who has left by then is not named.
  objects.explosions.add(() =>
    objects.world.explode(at, {
      damage,
      radius,
      push,
      skipObject: record,
      owner: characterIfPresent(objects.world, instigator),
      weapon: `${record.definition.label} explosion`,
    }),
  );
}
