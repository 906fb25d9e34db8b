/*
 * Turns a definition and a placement into a live object and hands out the handle that names it.
 * All checks come first and change nothing; then the record gets its body, its looks, its
 * replication and its place among the solids, and last the creation is told. A failure between the
 * first of these steps and the telling takes the record apart again, so the order of the steps
 * matters.
 */
import {
  type ObjectComponents,
  type ObjectDefinition,
  objectDefinition,
} from '#content/definitions/objectDefinition.ts';
import { creatorAsset } from '#content/documents/creatorProps.ts';
import type { Triple } from '#content/documents/mapDocument.ts';
import { objectTint } from '#scene/objectTint.ts';
import { createBody } from './body.ts';
import { hangDoor } from './doorObject.ts';
import { makeTarget } from './hitTarget.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectHandle, ObjectRecord } from './objectRecord.ts';
import { checkDoorRotation, checkOwner, checkPlacement, checkScale } from './placementChecks.ts';
import { takeApart } from './removeObject.ts';
import { indexSolid } from './solidEntry.ts';
import { showObject } from './visual.ts';

export const MOST_OBJECTS = 512;
export const MOST_LIGHTS = 16;

export interface Placement {
  /** Metres: the centre of the object's box. */
  readonly position?: Triple;
  /** Radians about X, Y and Z, in this order. */
  readonly rotation?: Triple;
  /**
   * Stretches the looks and not the body, which is why a crate with physics is refused [2, 2, 2].
   */
  readonly renderScale?: Triple;
  /** 0xRRGGBB, or null for none. */
  readonly renderTint?: number | null;
  /** The participant who places it. */
  readonly owner?: string | number | null;
}

/** Places an object; throws the first problem, in the order written here, and then leaves nothing behind. */
export function createObject(objects: ObjectKeeper, given: unknown, placement: Placement = {}): ObjectHandle {
  const { world } = objects;
  const definition = objectDefinition(given);
  const { model, asset, components, physics } = definition;
  if (model !== undefined && !world.objectModels.has(model)) {
    throw new Error(`Missing object model: ${model}`);
  }
  const { position = [0, 0, 0], rotation = [0, 0, 0], owner = null } = placement;
  checkPlacement(position);
  checkPlacement(rotation);
  checkOwner(owner);
  // Counts what is placed already, so it has to run before the new record joins.
  checkRoom(objects, components);
  const { renderScale = [1, 1, 1], renderTint = null } = placement;
  checkScale(renderScale, definition);
  objectTint(renderTint);
  if (asset !== undefined) creatorAsset(asset);
  // A door gets by without physics: it is hung all the same and merely has no body.
  if (components.door) checkDoorRotation(rotation);
  else if (physics.mode !== 'none' && !world.physics) {
    throw new Error('Object collision requires working physics');
  }

  // The number is taken after the last check, so a refused placement uses none up. A failure
  // further down does, and its number isn't given out again.
  const record = newRecord(objects.next++, definition, {
    ...{ position, rotation, renderScale, renderTint, owner },
  });
  try {
    objects.handles.set(record.handle, record);
    giveBody(objects, record);
    showObject(world, record);
    // Joins the records once body and looks exist, so loops over them don't meet an object without
    // these.
    objects.records.set(record.id, record);
    world.replication.track('object', record);
    indexSolid(world, record);
  } catch (failure) {
    // May get a record at any stage, with or without body, looks or entry in `records`.
    takeApart(objects, record);
    throw failure;
  }
  // Outside the `try`: the object is complete by now, and trouble in telling of it must not take
  // it apart.
  objects.event(record, 'created');
  return record.handle;
}

/**
 * The new object isn't counted yet, hence `>=`: with 511 there is room for one more, with 512
 * there is none.
 */
function checkRoom({ records }: ObjectKeeper, { light }: ObjectComponents): void {
  if (records.size >= MOST_OBJECTS) throw new Error('Object limit reached');
  if (light && countLights(records.values()) >= MOST_LIGHTS) {
    throw new Error(`Object light limit reached (${MOST_LIGHTS} per world)`);
  }
}

/** How many of these shine, or could. */
export function countLights(things: Iterable<{ readonly definition: ObjectDefinition }>): number {
  // Goes by the definition and not by `on`, as a lamp that is off can be switched on later.
  let lights = 0;
  for (const { definition } of things) if (definition.components.light) lights++;
  return lights;
}

function newRecord(id: number, definition: ObjectDefinition, placement: Required<Placement>): ObjectRecord {
  const { position, rotation, renderScale, renderTint, owner } = placement;
  const { switch: powered, light, health } = definition.components;
  // The arrays are copied, so a caller who changes theirs later doesn't move the object. A switch
  // decides `on` before a light does: `initial: false` wins over a light with `on: true`, since
  // `??` passes over null and undefined alone.
  return {
    ...{ id, definition, renderTint, owner, handle: Object.freeze({ id }) },
    position: [...position],
    rotation: [...rotation],
    renderScale: [...renderScale],
    on: powered?.initial ?? light?.on ?? false,
    health: health ? (health.initial ?? health.maximum) : null,
    damageable: !!health,
    ...{ released: false, exploded: false, zeroHealthEmitted: false, removed: false },
    timers: new Map(),
    outputs: new Set(),
  };
}

function giveBody(objects: ObjectKeeper, record: ObjectRecord): void {
  const { physics } = objects.world;
  const { components, physics: settings } = record.definition;
  // The door component comes before the physics mode, so a door is hung whatever its mode says.
  if (components.door) hangDoor(objects.world, record);
  else if (physics && settings.mode !== 'none') record.body = createBody(physics, record, settings.mode);
  if (record.body) makeTarget(objects, record, record.body);
}
