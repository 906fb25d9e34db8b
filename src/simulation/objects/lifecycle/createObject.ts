/*
 * Builds a live object from a definition and an optional placement. Checks come first, so input
 * they reject costs no id and creates no record. After that the record gets its body, its visual
 * and its replication tracking and is indexed, in a fixed order, and disposeObject receives it if
 * one of these steps throws. The 'created' event goes out last, once the object is complete, and
 * the caller gets a frozen handle rather than the record.
 */
import {
  type ObjectComponents,
  type ObjectDefinition,
  objectDefinition,
} from '#content/definitions/objects/objectDefinition.ts';
import { creatorAsset } from '#content/documents/creatorProps.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { objectTint } from '#scene/objectTint.ts';
import { createBody } from '../physics/body.ts';
import { attachDoor } from '../physics/doorObject.ts';
import { indexObject } from '../physics/solidEntry.ts';
import type { ObjectHandle, ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { attachHitTarget } from './hitTarget.ts';
import {
  validateDoorRotation,
  validateOwner,
  validatePlacement,
  validateScale,
} from './placementValidators.ts';
import { disposeObject } from './removeObject.ts';
import { createVisual } from './visual.ts';

export const MAX_OBJECTS = 512;
export const MAX_LIGHTS = 16;

export interface ObjectPlacement {
  /** Metres: the centre of the object's box. */
  readonly position?: Vector3Tuple;
  /** Radians about X, Y and Z, in this order. */
  readonly rotation?: Vector3Tuple;
  readonly renderScale?: Vector3Tuple;
  /** 0xRRGGBB, or null for no tint. */
  readonly renderTint?: number | null;
  /** The participant who places it. */
  readonly owner?: string | number | null;
}

/** Creates an object. Throws on the first problem, in the order checked here, and then leaves nothing behind. */
export function createObject(
  objects: ObjectStore,
  given: unknown,
  placement: ObjectPlacement = {},
): ObjectHandle {
  const { world } = objects;
  const definition = objectDefinition(given);
  const { model, asset, components, physics } = definition;
  if (model !== undefined && !world.objectModels.has(model)) {
    throw new Error(`Missing object model: ${model}`);
  }
  const { position = [0, 0, 0], rotation = [0, 0, 0], owner = null } = placement;
  validatePlacement('position', position);
  validatePlacement('rotation', rotation);
  validateOwner(owner);
  checkLimits(objects, components);
  const { renderScale = [1, 1, 1], renderTint = null } = placement;
  validateScale(renderScale, definition);
  // The result is unused: this call, like creatorAsset below, matters here for the error it may
  // throw while there is nothing to undo yet.
  objectTint(renderTint);
  if (asset !== undefined) creatorAsset(asset);
  // A door is built by attachDoor and has its own rotation rule. For other objects a missing
  // physics world must be refused here, because attachBody would skip the body without an error.
  if (components.door) validateDoorRotation(rotation);
  else if (physics.mode !== 'none' && !world.physics) {
    throw new Error('Object collision requires working physics');
  }

  // The id is spent even if a later step fails, so ids can have gaps.
  const record = newRecord(objects.next++, definition, {
    position,
    rotation,
    renderScale,
    renderTint,
    owner,
  });
  // The record joins objects.records after its body and visual exist, so a failure in either never
  // counts towards the limits. The cleanup can therefore get a record that is only partly set up.
  try {
    objects.handles.set(record.handle, record);
    attachBody(objects, record);
    createVisual(world, record);
    objects.records.set(record.id, record);
    world.replication.track('object', record);
    indexObject(world, record);
  } catch (failure) {
    disposeObject(objects, record);
    throw failure;
  }
  objects.event(record, 'created');
  return record.handle;
}

/**
 * Runs before the new object is stored, so the counts leave it out: 511 records pass, 512 throw.
 * Lights are counted only if the new object has one.
 */
function checkLimits({ records }: ObjectStore, { light }: ObjectComponents): void {
  if (records.size >= MAX_OBJECTS) throw new Error('Object limit reached');
  if (light && countLights(records.values()) >= MAX_LIGHTS) {
    throw new Error(`Object light limit reached (${MAX_LIGHTS} per world)`);
  }
}

/** How many of these have a light component, on or off. */
export function countLights(items: Iterable<{ readonly definition: ObjectDefinition }>): number {
  let lights = 0;
  for (const { definition } of items) if (definition.components.light) lights++;
  return lights;
}

function newRecord(
  id: number,
  definition: ObjectDefinition,
  placement: Required<ObjectPlacement>,
): ObjectRecord {
  const { position, rotation, renderScale, renderTint, owner } = placement;
  const { switch: powered, light, health } = definition.components;
  // Vectors are copied, so later changes to the caller's arrays do not move the object. A switch's
  // initial state wins over the light's own, and an initial health of 0 is kept, as ?? replaces
  // only null and undefined.
  return {
    id,
    definition,
    renderTint,
    owner,
    handle: Object.freeze({ id }),
    position: [...position],
    rotation: [...rotation],
    renderScale: [...renderScale],
    on: powered?.initial ?? light?.on ?? false,
    health: health ? (health.initial ?? health.maximum) : null,
    damageable: !!health,
    released: false,
    exploded: false,
    zeroHealthEmitted: false,
    removed: false,
    timers: new Map(),
    outputs: new Set(),
  };
}

function attachBody(objects: ObjectStore, record: ObjectRecord): void {
  const { physics } = objects.world;
  const { components, physics: settings } = record.definition;
  if (components.door) attachDoor(objects.world, record);
  else if (physics && settings.mode !== 'none') record.body = createBody(physics, record, settings.mode);
  if (record.body) attachHitTarget(objects, record, record.body);
}
