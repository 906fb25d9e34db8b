// Turns the form into a project entry. Nothing is checked here: the project's validation judges the result.
import type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';
import { applyBehaviorSettings } from '#content/projects/objects/applyBehaviorSettings.ts';
import { type BehaviorSettings, DAMAGE_SOURCES } from '#content/projects/objects/behaviorSettings.ts';
import type { ObjectEntry } from '#content/projects/objects/objectProject.ts';
import { parseCssColor } from '#core/cssColor.ts';
import { fieldsOf } from '#core/plainData.ts';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import { MathUtils } from '#scene/three.ts';
import { AXES, DEFAULT_SWITCH_LABEL, type ObjectForm, type VectorPrefix } from './objectForm.ts';

/** An empty field reads as 0. */
export const readVector = (form: ObjectForm, prefix: VectorPrefix): Vector3Tuple =>
  perAxis((axis) => Number(form[`${prefix}${AXES[axis]}`]));

/** Radians. */
export const readRotation = (form: ObjectForm): Vector3Tuple => {
  const degrees = readVector(form, 'model-r');
  return perAxis((axis) => MathUtils.degToRad(degrees[axis]));
};

export function readEntry(form: ObjectForm, { draftFields: _applied, ...entry }: ObjectEntry): ObjectEntry {
  const definition = {
    ...fieldsOf(entry.definition),
    label: form['object-label'].trim(),
    size: readVector(form, 'size-'),
    color: parseCssColor(form['object-color']),
    physics: { mode: form['has-door'] ? 'fixed' : form['physics-mode'], mass: Number(form['object-mass']) },
    components: readComponents(form, entry.definition.components),
  } as AuthoredObject;
  const placement = {
    scale: Number(form['model-scale']),
    rotation: readRotation(form),
    offset: readVector(form, 'model-'),
  };
  return {
    ...entry,
    id: form['object-id'].trim(),
    definition: applyBehaviorSettings(definition, readBehaviorFields(form), JSON.parse(form['custom-rules'])),
    ...(entry.model && { model: { ...entry.model, ...placement } }),
  };
}

function readComponents(form: ObjectForm, previous: unknown): object {
  const on = form['starts-on'];
  const edited = {
    switch: form['has-switch'] && { initial: on, label: form['switch-label'].trim() || DEFAULT_SWITCH_LABEL },
    light: form['has-light'] && {
      type: form['light-type'],
      color: parseCssColor(form['light-color']),
      intensity: Number(form['light-intensity']),
      range: Number(form['light-range']),
      on,
    },
    health: form['has-health'] && { maximum: Number(form['object-health']) },
    trigger: form['has-trigger'] && { radius: Number(form['trigger-radius']) },
    door: form['has-door'] && {
      hinge: form['object-door-hinge'],
      hingeDepth: Number(form['object-door-depth']),
      openAngle: MathUtils.degToRad(Number(form['object-door-angle'])),
      duration: Number(form['object-door-duration']),
      swing: form['object-door-swing'],
      locked: form['object-door-locked'],
    },
  };
  return Object.fromEntries(
    Object.entries({ ...fieldsOf(previous), ...edited }).filter(([, settings]) => settings),
  );
}

const readBehaviorFields = (form: ObjectForm): Omit<BehaviorSettings, 'customRules'> => ({
  initialHealth: Number(form['initial-health']),
  damageSources: DAMAGE_SOURCES.filter((source) => form[`damage-${source}`]),
  releaseHealth: form['has-release-health'] ? Number(form['release-health']) : null,
  releaseImpact: form['has-release-impact'] ? Number(form['release-impact']) : null,
  releaseStopsDamage: form['release-stops-damage'],
  collisionDamage: Number(form['collision-damage']),
  collisionDamageForce: Number(form['collision-damage-force']),
  zeroOutcome: form['zero-outcome'],
  brokenAsset: form['broken-asset'],
  cleanupDelay: Number(form['cleanup-delay']),
  interaction: form['has-interaction'],
  prompt: form['interaction-label'],
  toggle: form['interaction-toggle'],
  emitOnUse: form['emit-on-use'],
  timer: form['has-timer'],
  duration: Number(form['timer-duration']),
  restart: form['timer-restart'],
  cancelOnDeactivate: form['timer-cancel'],
  timerOutcome: form['timer-outcome'],
  explosion: form['has-explosion'],
  explosionDamage: Number(form['explosion-damage']),
  explosionRadius: Number(form['explosion-radius']),
  explosionPush: Number(form['explosion-push']),
  collision: form['object-collision'],
  friction: Number(form['object-friction']),
  restitution: Number(form['object-bounce']),
});
