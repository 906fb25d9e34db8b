// What a wire can lead from and to. Signals of other kinds than these would arrive without any effect.
import { isPulse, type Linked, type SignalInput, takesPower } from '#content/definitions/objects/signals.ts';
import type { ConstructionTarget } from './target.ts';

const actionsOf = ({ behavior }: Linked) => behavior?.rules.flatMap(({ actions }) => actions) ?? [];

/** Whether its powered state can change, or its rules send one. */
const sendsPower = (definition: Linked): boolean =>
  !!(definition.components.switch || definition.components.trigger) ||
  actionsOf(definition).some(
    (action) =>
      (action.type === 'emit' && !isPulse(action.input)) ||
      ((action.type === 'setOn' || action.type === 'toggle') && takesPower(definition)),
  );

const sendsPulses = (definition: Linked): boolean =>
  actionsOf(definition).some((action) => action.type === 'emit' && isPulse(action.input));

/** The pulse that the object has rules for, if any. */
function pulseFor({ behavior }: Linked): SignalInput | undefined {
  const events = behavior?.rules.map(({ event }) => event) ?? [];
  if (events.includes('object.activated')) return 'activate';
  return events.includes('object.deactivated') ? 'deactivate' : undefined;
}

/** The input for a wire between two objects: the preferred one, or a pulse for rules. Undefined if none has an effect. */
export function wireInput(from: Linked, to: Linked, preferred: SignalInput): SignalInput | undefined {
  if (sendsPower(from) && takesPower(to)) return preferred;
  return sendsPower(from) || sendsPulses(from) ? pulseFor(to) : undefined;
}

/** Whether a wire to something that takes only pulses turns it on and off with its source. */
export const followsPower = (from: Linked, to: Linked, preferred: SignalInput): boolean =>
  preferred === 'power' && sendsPower(from) && !takesPower(to);

/** Why a wire between two objects would have no effect; empty if it has one. */
export function receiverRefusal(from: Linked, to: Linked): string {
  if (wireInput(from, to, 'power')) return '';
  if (!takesPower(to)) return 'Second endpoint must be a light, door or switch';
  return `"${from.label}" can't turn "${to.label}" on and off. Wire it to a switch or trigger`;
}

/** Why the target can't be the next end of a wire; empty if it can. */
export function wireRefusal(first: ConstructionTarget | undefined, { object }: ConstructionTarget): string {
  if (!object) return 'Wiring needs a workshop switch/trigger and supported receiver';
  const { definition } = object;
  if (first?.object) return receiverRefusal(first.object.definition, definition);
  const isSender = sendsPower(definition) || sendsPulses(definition);
  return isSender ? '' : 'Select a switch or trigger as the first endpoint';
}
