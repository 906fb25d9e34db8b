/*
 * Keeps the body types of a world by id and turns the untyped definitions of packages into
 * complete, frozen ones. A definition is copied, laid over the human body, checked as a whole and
 * frozen, and enters the map only then, so a refused one leaves no trace. The checks share a
 * function that throws with the body's id, so the first problem ends the work.
 */
import { HIT_ZONES } from '#content/stock/hitZones.ts';
import { isColor, isVector3Tuple, isWithin } from '#core/checks.ts';
import type { CleanUp } from '#core/disposal.ts';
import { fieldsOf, freezeData, isRecord } from '#core/plainData.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { type BodyDefinition, HUMAN_BODY } from './bodyDefinition.ts';

/** Upper bound for lengths (m) and speeds (m/s). */
const MAX_MAGNITUDE = 50;
/**
 * Each field with its upper limit. Zero is refused too, even for stepUp.
 */
const NUMERIC_FIELDS = [
  ['height', MAX_MAGNITUDE],
  ['eyeHeight', MAX_MAGNITUDE],
  ['radius', MAX_MAGNITUDE],
  ['health', 100_000],
  ['walkSpeed', MAX_MAGNITUDE],
  ['swimSpeed', MAX_MAGNITUDE],
  ['jumpSpeed', MAX_MAGNITUDE],
  ['stepUp', MAX_MAGNITUDE],
] as const satisfies readonly (readonly [keyof BodyDefinition, number])[];
/**
 * These must be above 0 and finite, but have no other upper limit.
 */
const WEAPON_NUMERIC_FIELDS = ['damage', 'range', 'arc', 'swing', 'hitAt', 'knockback'];
const MAX_PARTS = 128;

/** The body types of a world: the human body plus those that packages define. */
export class BodyRegistry implements Restorable {
  /**
   * The human body is there from the start, so it comes first in list and its id can't be defined
   * again.
   */
  readonly definitions = new Map<string, BodyDefinition>([[HUMAN_BODY.id, HUMAN_BODY]]);

  has(id: string): boolean {
    return this.definitions.has(id);
  }

  list(): string[] {
    return [...this.definitions.keys()];
  }

  /**
   * Throws for an unknown id; ask has first where the body may be missing.
   */
  get(id: string): BodyDefinition {
    const body = this.definitions.get(id);
    if (!body) throw new Error(`Unknown body: ${id}`);
    return body;
  }

  /**
   * define adds entries and never replaces or removes one, so growth is all that there is to
   * capture.
   */
  capture(): CleanUp {
    return captureGrowth(this.definitions);
  }

  /** Registers a body; fields that the definition omits come from the human body. */
  define(id: string, definition: unknown): BodyDefinition {
    // A letter, then up to 63 letters, digits, underscores, dots, colons or hyphens: "forest.bear"
    // passes, "1st" doesn't.
    if (typeof id !== 'string' || !/^[a-z][\w.:-]{0,63}$/i.test(id) || this.has(id)) {
      throw new Error(`Invalid or duplicate body: ${id}`);
    }
    // The copy keeps the later freezing away from the caller's object. Anything but a record
    // counts as empty and yields the human body under the new id.
    const body = bodyDefinition(id, isRecord(definition) ? structuredClone(definition) : {});
    this.definitions.set(id, body);
    return body;
  }
}

function bodyDefinition(id: string, given: Record<string, unknown>): BodyDefinition {
  const own = fieldsOf(given.capabilities);
  const capabilities: Record<string, unknown> = { ...HUMAN_BODY.capabilities, ...own };
  // Without a word on prone, a body that can't crouch can't lie down either, whatever the human
  // can do.
  if (own.prone === undefined) capabilities.prone = capabilities.crouch;
  // The order matters: id and capabilities come last, so that the definition can't override them.
  // A field given as undefined still replaces the human's, and a height of undefined is then
  // refused.
  const body: Record<string, unknown> = { ...HUMAN_BODY, ...given, id, capabilities };
  // Human hit zones don't fit a custom hitbox.
  if (given.hitbox && !given.hitZones) delete body.hitZones;

  const fail = (problem: string): never => {
    throw new Error(`Body ${id}: ${problem}`);
  };
  for (const [field, max] of NUMERIC_FIELDS) if (!isPositiveUpTo(body[field], max)) fail(`invalid ${field}`);
  // The cast holds for these three because the loop above has shown them to be numbers.
  const { height, eyeHeight, radius } = body as unknown as BodyDefinition;
  // Compares merged values, so a definition that sets only a low height can fail against the eye
  // height it inherits.
  if (eyeHeight > height || radius > height) fail('dimensions do not fit');
  if (!isZoneLayout(body.hitZones)) fail('unknown hitZones layout');
  if (body.hitbox) checkHitbox(body.hitbox, fail);
  if (body.visual) checkVisual(body.visual, fail);
  // Covers the flags that packages add as well as the stock ones.
  if (!Object.values(capabilities).every((able) => typeof able === 'boolean')) {
    fail('capabilities must be booleans');
  }
  if (!capabilities.items && !body.naturalWeapon) fail('a body without items needs a natural weapon');
  if (body.naturalWeapon) checkWeapon(body.naturalWeapon, fail);
  return freezeData(body) as unknown as BodyDefinition;
}

type Fail = (problem: string) => never;

/**
 * The range includes 0, which the second condition takes out again.
 */
const isPositiveUpTo = (value: unknown, max: number): boolean => isWithin(value, 0, max) && value > 0;

/**
 * Undefined and null both mean that hits have no zone. A name must be the layouts' own key, or
 * "constructor" would pass as one.
 */
const isZoneLayout = (value: unknown): boolean =>
  value === undefined ||
  value === null ||
  (typeof value === 'string' && Object.hasOwn(HIT_ZONES.layouts, value)) ||
  (isRecord(value) && Array.isArray(value.bands));

function checkHitbox(hitbox: unknown, fail: Fail): void {
  const { width, length, offsetZ = 0 } = fieldsOf(hitbox);
  if (!isPositiveUpTo(width, MAX_MAGNITUDE)) fail('invalid hitbox width');
  if (!isPositiveUpTo(length, MAX_MAGNITUDE)) fail('invalid hitbox length');
  // Any finite offset will do, also a negative one, which puts the centre behind the feet.
  if (!Number.isFinite(offsetZ)) fail('invalid hitbox offsetZ');
}

function checkVisual(visual: unknown, fail: Fail): void {
  const parts: unknown = isRecord(visual) ? visual.parts : undefined;
  // As fail never returns, the loop below can rely on an array.
  if (!Array.isArray(parts) || parts.length < 1 || parts.length > MAX_PARTS) {
    fail(`visual needs 1–${MAX_PARTS} parts`);
  }
  for (const part of parts) {
    const { at, size, offset, color, shape, gait }: Record<string, unknown> = fieldsOf(part);
    if (!isVector3Tuple(at, -MAX_MAGNITUDE, MAX_MAGNITUDE)) fail('invalid visual at');
    // The smallest positive number as the lower limit shuts out 0, so a size of [1, 0, 1] is
    // refused.
    if (!isVector3Tuple(size, Number.MIN_VALUE, MAX_MAGNITUDE)) fail('invalid visual size');
    if (offset !== undefined && !isVector3Tuple(offset, -MAX_MAGNITUDE, MAX_MAGNITUDE))
      fail('invalid visual offset');
    // A missing shape is fine, as it means a box. The gait is compared with undefined because 0 is
    // a valid phase.
    const isDrawable =
      isColor(color) &&
      [undefined, 'box', 'sphere'].includes(shape as string) &&
      (gait === undefined || Number.isFinite(gait));
    if (!isDrawable) fail('invalid visual part');
  }
}

function checkWeapon(weapon: unknown, fail: Fail): void {
  const given: Record<string, unknown> = fieldsOf(weapon);
  // An empty id or name is refused like a missing one.
  if (given.kind !== 'melee' || !given.id || !given.name) fail('natural weapon must be named melee');
  for (const field of WEAPON_NUMERIC_FIELDS) {
    if (!isPositiveUpTo(given[field], Number.MAX_VALUE)) fail(`invalid natural weapon ${field}`);
  }
  // The hit may fall on the very end of the swing but not after it: 0.5 in a swing of 0.4 is
  // refused.
  if (Number(given.hitAt) > Number(given.swing)) fail('hitAt exceeds swing');
}
