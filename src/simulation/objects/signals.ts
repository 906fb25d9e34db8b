// Two kinds of signal travel along links: the powered state, which spreads on by itself, and pulses, which do not.
import { isPulse, type PulseInput, type SignalInput, takesPower } from '#content/definitions/signals.ts';
import type { RuleContext } from './eventContext.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import { sync } from './pose.ts';

/** Gives an object a signal as if it came along a link. */
export function signalObject(
  objects: ObjectKeeper,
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

type PowerInput = Exclude<SignalInput, PulseInput>;
const isPower = (input: unknown): input is PowerInput =>
  input === 'on' || input === 'off' || input === 'toggle' || input === 'power';

function poweredBy(input: PowerInput, isOn: boolean, value: boolean): boolean {
  if (input === 'toggle') return !isOn;
  return input === 'power' ? value : input === 'on';
}

/** Tells the object's rules of a pulse. */
export function pulse(
  { behaviors }: ObjectKeeper,
  record: ObjectRecord,
  input: PulseInput,
  context?: RuleContext,
): void {
  record.active = input === 'activate';
  behaviors.dispatch(record, record.active ? 'object.activated' : 'object.deactivated', context);
}

/** Sets the powered state and passes it on. Each object changes once at most, so that rings of links end. */
export function propagate(
  objects: ObjectKeeper,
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
  if (record.node?.objectLight) record.node.objectLight.visible = value;
  objects.event(record, 'changed', value);

  for (const link of record.outputs) {
    if ('door' in link) {
      moveDoor(objects, link.door, value);
    } else if (isPulse(link.input)) {
      pulse(objects, link.to, link.input);
    } else {
      if (link.to.door) sync(link.to);
      propagate(objects, link.to, poweredBy(link.input, link.to.on, value), visited);
    }
  }
}

/** Opens or shuts a door, locked or not. It may be gone by now. */
export function moveDoor({ world: { doors } }: ObjectKeeper, id: string, open: boolean): void {
  if (doors.byId.has(id)) doors.setOpen(id, open);
}
