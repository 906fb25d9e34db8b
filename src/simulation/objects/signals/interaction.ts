// Interact-key actions for objects.
import { USE_REACH } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { emitGuarded } from '../../emitGuarded.ts';
import type { Actor } from '../../world.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { sync } from '../state/pose.ts';
import { snapshot } from '../state/snapshot.ts';
import { pulse, signalObject } from './signals.ts';

export interface ObjectInteraction {
  readonly label: string;
  run(): void;
}

/** The interaction for the usable object that a character looks at. */
export function objectInteraction(objects: ObjectStore, character: Actor): ObjectInteraction | undefined {
  const record = usableObject(objects, character);
  if (!record) return undefined;
  const { label, components } = record.definition;
  return {
    label: labelOf(components.interaction) || labelOf(components.switch) || `Use ${label}`,
    run: () => useObject(objects, record, character),
  };
}

const labelOf = (component: { readonly label?: string } | true | undefined): string | undefined =>
  component === true ? undefined : component?.label;

function usableObject({ world, records, moving }: ObjectStore, character: Actor): ObjectRecord | undefined {
  const eye = character.eyeWorld(new V());
  const look = character.lookDir(new V());
  const to = new V();
  const hit = world.rayStatic(eye, look, USE_REACH);
  let reach = hit?.t ?? USE_REACH;
  let best: ObjectRecord | undefined;
  for (const record of records.values()) {
    if (!isUsable(record)) continue;
    if (moving.has(record)) sync(record);
    to.fromArray(record.position).sub(eye);
    const along = to.dot(look);
    if (along < 0 || along > USE_REACH || (along > reach && hit?.object !== record.handle)) continue;
    const lateralOffset = to.addScaledVector(look, -along).length();
    // The mode's hook comes last, since it needs a snapshot.
    if (
      lateralOffset > clamp(Math.hypot(...record.definition.size) / 2, 0.2, 0.7) ||
      !mayUse(world, character, record)
    )
      continue;
    best = record;
    reach = along;
  }
  if (best) return best;
  // The middle of a large object may be far from where one looks at it.
  const body = world.physics?.rayProp(eye, look, reach)?.prop.body;
  for (const record of records.values()) {
    const isSeen = body ? record.body === body : record.handle === hit?.object;
    if (isSeen && isUsable(record) && mayUse(world, character, record)) return record;
  }
  return undefined;
}

const isUsable = ({ definition: { components } }: ObjectRecord): boolean =>
  !!components.switch || !!components.interaction;

const mayUse = ({ guard, mode }: ObjectStore['world'], character: Actor, record: ObjectRecord): boolean =>
  guard.run(
    'The mode hook canUseObject',
    () => mode?.canUseObject?.(character, snapshot(record), 'use') !== false,
    true,
  );

function useObject(objects: ObjectStore, record: ObjectRecord, character: Actor): void {
  const { world, behaviors } = objects;
  const { handle, definition } = record;
  emitGuarded(world, 'objectUsed', { object: handle, character });
  if (record.removed) return;
  const { interaction } = definition.components;
  if (!interaction) {
    if (isOutOfStep(objects, record)) record.on = !record.on;
    signalObject(objects, record, 'toggle');
    return;
  }
  const context = { instigator: character, source: 'script' } as const;
  behaviors.dispatch(record, 'object.used', context);
  if (record.removed) return;
  const ends = interaction !== true && interaction.toggle && record.active;
  pulse(objects, record, ends ? 'deactivate' : 'activate', context);
}

/**
 * Whether all that a mere switch powers is in the other state, as when a lamp starts on, a door was opened by hand, or
 * there is a second switch. Then its use would seem to do nothing.
 */
function isOutOfStep({ world: { doors } }: ObjectStore, { on, outputs, definition }: ObjectRecord): boolean {
  const { light, door } = definition.components;
  if (light || door || outputs.size === 0) return false;
  return [...outputs].every((link) =>
    'door' in link
      ? doors.byId.get(link.door)?.target === Number(!on)
      : link.input === 'power' && !link.followsPower && link.to.on !== on,
  );
}
