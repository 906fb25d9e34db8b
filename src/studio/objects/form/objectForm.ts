// The properties form as plain data: the value of every control by its id, numbers as the text that was typed.
import { doorProperties } from '#content/definitions/objects/doors.ts';
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import {
  behaviorSettings,
  IMPACT_LEVELS,
  isWorkshopRule,
} from '#content/projects/objects/behaviorSettings.ts';
import { type ModelPlacement, modelPlacement } from '#content/projects/objects/objectModel.ts';
import type { DraftFields, ObjectEntry } from '#content/projects/objects/objectProject.ts';
import { usableDefinition } from '#content/projects/objects/usableDefinition.ts';
import { cssColor } from '#core/cssColor.ts';
import { fieldsOf, textOf } from '#core/plainData.ts';
import { MathUtils } from '#scene/three.ts';

export type ObjectForm = ReturnType<typeof populateObjectFields>;
type IdsOf<Value> = { [Id in keyof ObjectForm]: ObjectForm[Id] extends Value ? Id : never }[keyof ObjectForm];
export type TextId = IdsOf<string>;
export type CheckId = IdsOf<boolean>;
/** Followed by x, y and z, these are the ids of three number fields. */
export type VectorPrefix = 'size-' | 'model-' | 'model-r';

export const AXES = ['x', 'y', 'z'] as const;
export const DEFAULT_SWITCH_LABEL = 'Toggle object';

/** For measured and converted values, whose last digits are noise. */
const roundedText = (value: number): string => String(Number(Number(value.toFixed(9)).toPrecision(6)));

export function vectorFields<Prefix extends VectorPrefix>(prefix: Prefix, values: readonly number[]) {
  const fields = AXES.map((axis, index) => [prefix + axis, roundedText(values[index] ?? 0)]);
  return Object.fromEntries(fields) as Record<`${Prefix}${(typeof AXES)[number]}`, string>;
}

/** The model's placement, or the default one where a draft's is invalid. */
export function usablePlacement(model: unknown): ModelPlacement {
  try {
    return modelPlacement(model);
  } catch {
    return modelPlacement({});
  }
}

/** The form of an entry's applied settings, without its draft fields. */
export function populateObjectFields(entry: ObjectEntry) {
  const definition = usableDefinition(entry.definition);
  const { size, color, physics, components } = definition;
  const { switch: toggle, light, health, trigger } = components;
  const { scale, rotation, offset } = usablePlacement(entry.model);
  // From the draft itself, so that rules with a mistake stay there to be corrected.
  const { rules = [] } = fieldsOf(entry.definition.behavior);
  const customRules = Array.isArray(rules) ? rules.filter((rule) => !isWorkshopRule(rule)) : rules;
  return {
    'object-id': textOf(entry.id),
    'object-label': textOf(entry.definition.label),
    ...vectorFields('size-', size),
    'object-color': cssColor(color),
    'physics-mode': String(physics.mode),
    'object-mass': String(physics.mass),
    'model-scale': roundedText(scale),
    ...vectorFields('model-r', rotation.map(MathUtils.radToDeg)),
    ...vectorFields('model-', offset),
    'has-switch': toggle !== undefined,
    'switch-label': toggle?.label ?? DEFAULT_SWITCH_LABEL,
    'has-light': light !== undefined,
    'light-type': String(light?.type ?? 'point'),
    'light-color': cssColor(light?.color ?? 0xffdfaf),
    'light-intensity': String(light?.intensity ?? 2),
    'light-range': String(light?.range ?? 12),
    'starts-on': toggle?.initial ?? light?.on ?? false,
    'has-health': health !== undefined,
    'object-health': String(health?.maximum ?? 100),
    'has-trigger': trigger !== undefined,
    'trigger-radius': String(trigger?.radius ?? 3),
    ...doorFields(components.door),
    ...populateBehaviorFields(definition),
    'custom-rules': JSON.stringify(customRules, null, 2),
  };
}

function doorFields(door: unknown) {
  const { hinge = 'left', hingeDepth = 0, openAngle, duration, swing, locked } = doorProperties(door);
  return {
    'has-door': door !== undefined,
    'object-door-hinge': String(hinge),
    'object-door-depth': String(hingeDepth),
    'object-door-angle': roundedText(MathUtils.radToDeg(openAngle)),
    'object-door-duration': String(duration),
    'object-door-swing': String(swing),
    'object-door-locked': locked,
  };
}

export const impactLevel = (newtons: number | null): string =>
  String(Object.values(IMPACT_LEVELS).find((level) => level === newtons) ?? 'custom');

function populateBehaviorFields(definition: ObjectDefinition) {
  const settings = behaviorSettings(definition);
  const { damageSources, releaseHealth, releaseImpact } = settings;
  return {
    'initial-health': String(settings.initialHealth),
    'damage-bullet': damageSources.includes('bullet'),
    'damage-explosion': damageSources.includes('explosion'),
    'damage-collision': damageSources.includes('collision'),
    'damage-script': damageSources.includes('script'),
    'has-release-health': releaseHealth !== null,
    'release-health': String(releaseHealth ?? 60),
    'has-release-impact': releaseImpact !== null,
    'impact-level': impactLevel(releaseImpact),
    'release-impact': String(releaseImpact ?? IMPACT_LEVELS.normal),
    'release-stops-damage': settings.releaseStopsDamage,
    'collision-damage': String(settings.collisionDamage),
    'collision-damage-force': String(settings.collisionDamageForce),
    'zero-outcome': settings.zeroOutcome,
    'broken-asset': settings.brokenAsset,
    'cleanup-delay': String(settings.cleanupDelay),
    'has-interaction': settings.interaction,
    'interaction-label': settings.prompt,
    'interaction-toggle': settings.toggle,
    'emit-on-use': settings.emitOnUse,
    'has-timer': settings.timer,
    'timer-duration': String(settings.duration),
    'timer-restart': settings.restart,
    'timer-cancel': settings.cancelOnDeactivate,
    'timer-outcome': settings.timerOutcome,
    'has-explosion': settings.explosion,
    'explosion-damage': String(settings.explosionDamage),
    'explosion-radius': String(settings.explosionRadius),
    'explosion-push': String(settings.explosionPush),
    'object-collision': settings.collision,
    'object-friction': String(settings.friction),
    'object-bounce': String(settings.restitution),
  };
}

export const captureObjectDraftFields = (form: ObjectForm): DraftFields => ({ ...form });

/** Returns the form with draft values written over it. Unknown ids are skipped. */
export function restoreObjectDraftFields(form: ObjectForm, values: DraftFields = {}): ObjectForm {
  const fields = Object.entries(form).map(([id, shown]) => {
    const value = values[id] ?? shown;
    return [id, typeof shown === 'boolean' ? value === true : String(value)];
  });
  return Object.fromEntries(fields);
}

/** The fields in which the form differs from the entry's applied settings. */
export function unappliedFields(form: ObjectForm, entry: ObjectEntry): DraftFields {
  const applied: DraftFields = populateObjectFields(entry);
  return Object.fromEntries(Object.entries(form).filter(([id, value]) => value !== applied[id]));
}
