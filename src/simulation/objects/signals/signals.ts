// Links carry two kinds of signal: the powered state, which propagates transitively, and pulses, which do not.
import {
  isPulse,
  type PulseInput,
  type SignalInput,
  takesPower,
} from '#content/definitions/objects/signals.ts';
import type { RuleContext } from '../state/eventContext.ts';
import type { ObjectLink, ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { sync } from '../state/pose.ts';

/** Sends a signal to an object as if it had arrived over a link. */
export function signalObject(
  objects: ObjectStore,
  record: ObjectRecord,
  input: SignalInput,
  value: unknown = true,
): void {
  if (isPulse(input)) {
    pulse(objects, record, input);
    return;
  }
  sync(record);
  if (typeof value !== 'boolean') throw new Error('Object signals currently carry booleans');
  if (!isPower(input) || !takesPower(record.definition)) throw new Error('Unsupported object input');
  propagate(objects, record, poweredBy(input, record.on, value));
}

const pulseOf = (value: boolean): PulseInput => (value ? 'activate' : 'deactivate');

/** Sends what a rule emits over a link. */
export function emitOver(
  objects: ObjectStore,
  link: ObjectLink,
  { input, value }: { readonly input: SignalInput; readonly value: boolean },
  context: RuleContext,
): void {
  if ('door' in link) {
    moveDoor(objects, link.door, value && input !== 'deactivate');
  } else if (!isPulse(input)) {
    signalObject(objects, link.to, link.followsPower ? pulseOf(value) : link.input, value);
  } else {
    pulse(objects, link.to, isPulse(link.input) && !link.followsPower ? link.input : input, context);
  }
}

type PowerInput = Exclude<SignalInput, PulseInput>;
const isPower = (input: unknown): input is PowerInput =>
  input === 'on' || input === 'off' || input === 'toggle' || input === 'power';

function poweredBy(input: PowerInput, isOn: boolean, value: boolean): boolean {
  if (input === 'toggle') return !isOn;
  return input === 'power' ? value : input === 'on';
}

/** Dispatches a pulse to the object's rules. */
export function pulse(
  { behaviors }: ObjectStore,
  record: ObjectRecord,
  input: PulseInput,
  context?: RuleContext,
): void {
  record.active = input === 'activate';
  behaviors.dispatch(record, record.active ? 'object.activated' : 'object.deactivated', context);
}

/** Sets the powered state and propagates it. Each object is visited at most once, so cycles terminate. */
export function propagate(
  objects: ObjectStore,
  record: ObjectRecord,
  value: boolean,
  visited = new Set<ObjectRecord>(),
): void {
  if (visited.has(record)) return;
  visited.add(record);
  if (record.door) sync(record);
  if (record.on === value) return;
  record.on = value;
  if (record.door) moveDoor(objects, record.door.id, value);
  passOn(objects, record, visited);
}

/** Passes on that somebody has opened or closed an object's door by hand. */
export function followDoor(objects: ObjectStore, id: string): void {
  const record = objectOfDoor(objects, id);
  if (!record?.door || record.on === (record.door.target === 1)) return;
  record.on = !record.on;
  passOn(objects, record, new Set([record]));
}

const objectOfDoor = ({ records }: ObjectStore, id: string): ObjectRecord | undefined =>
  [...records.values()].find(({ door }) => door?.id === id);

function passOn(objects: ObjectStore, record: ObjectRecord, visited: Set<ObjectRecord>): void {
  const value = record.on;
  if (record.node?.objectLight) record.node.objectLight.visible = value;
  objects.event(record, 'changed', value);

  // From here on `record.on` counts, not `value`: a listener or a rule may have switched the object again.
  for (const link of record.outputs) {
    if ('door' in link) {
      const to = objectOfDoor(objects, link.door);
      if (to) propagate(objects, to, record.on, visited);
      else moveDoor(objects, link.door, record.on);
    } else if (isPulse(link.input)) {
      pulse(objects, link.to, link.followsPower ? pulseOf(record.on) : link.input);
    } else {
      if (link.to.door) sync(link.to);
      propagate(objects, link.to, poweredBy(link.input, link.to.on, record.on), visited);
      if (link.followsPower) pulse(objects, link.to, pulseOf(record.on));
    }
  }
}

/** Opens or closes a door, locked or not. Ignores doors that no longer exist. */
export function moveDoor({ world: { doors } }: ObjectStore, id: string, open: boolean): void {
  if (doors.byId.has(id)) doors.setOpen(id, open);
}
