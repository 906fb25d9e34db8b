// Fields of a feature that is switched off are disabled: the definition has no place for their values, so Apply would
// drop them.
import type { ObjectEntry } from '#content/projects/objects/objectProject.ts';
import type { ObjectForm } from './objectForm.ts';

type FieldId = keyof ObjectForm;

interface Feature {
  readonly fields: readonly FieldId[];
  isOn(form: ObjectForm, entry: ObjectEntry): boolean;
  /** What the disabled fields say. */
  readonly reason: string;
}

/** A feature with a check box of its own. */
const checked = (box: FieldId, label: string, ...fields: FieldId[]): Feature => ({
  fields,
  isOn: (form) => form[box] === true,
  reason: `Turn on "${label}" first`,
});

const FEATURES: readonly Feature[] = [
  {
    fields: ['physics-mode', 'object-mass'],
    isOn: (form) => !form['has-door'],
    reason: 'A door is always fixed in place',
  },
  {
    fields: ['model-scale', 'model-rx', 'model-ry', 'model-rz', 'model-x', 'model-y', 'model-z'],
    isOn: (_form, { model }) => model !== undefined,
    reason: 'Import a GLB model first',
  },
  checked('has-switch', 'Player can toggle this object', 'switch-label'),
  checked('has-light', 'Emits light', 'light-type', 'light-color', 'light-intensity', 'light-range'),
  {
    fields: ['starts-on'],
    isOn: (form) => form['has-switch'] || form['has-light'],
    reason: 'Turn on "Player can toggle this object" or "Emits light" first',
  },
  checked(
    'has-health',
    'Can be damaged and destroyed',
    'object-health',
    'initial-health',
    'damage-bullet',
    'damage-explosion',
    'damage-collision',
    'damage-script',
  ),
  checked('has-trigger', 'Detects nearby living characters', 'trigger-radius'),
  checked('has-release-health', 'Break loose at a health threshold', 'release-health'),
  checked('has-release-impact', 'Break loose after a collision', 'impact-level', 'release-impact'),
  {
    fields: ['release-stops-damage'],
    isOn: (form) =>
      form['has-release-health'] || form['has-release-impact'] || form['zero-outcome'] === 'release',
    reason: 'Let the object break loose first',
  },
  {
    fields: ['collision-damage-force'],
    isOn: (form) => Number(form['collision-damage']) > 0,
    reason: 'Set the damage from a qualifying collision first',
  },
  {
    fields: ['broken-asset'],
    isOn: (form) => form['zero-outcome'] === 'replace',
    reason: 'Choose "Replace with a broken model" first',
  },
  checked('has-interaction', 'Player can press F to use', 'interaction-label', 'interaction-toggle'),
  checked('has-timer', 'Has a timer', 'timer-duration', 'timer-restart', 'timer-cancel', 'timer-outcome'),
  checked(
    'has-explosion',
    'Can produce an explosion',
    'explosion-damage',
    'explosion-radius',
    'explosion-push',
  ),
];

const featureOf = new Map(FEATURES.flatMap((feature) => feature.fields.map((field) => [field, feature])));

interface Shown {
  readonly form: ObjectForm;
  readonly current: ObjectEntry;
}

/** Why a field is disabled, if its feature is off. */
export function disabledReason(field: FieldId, { form, current }: Shown): string | undefined {
  const feature = featureOf.get(field);
  return feature && !feature.isOn(form, current) ? feature.reason : undefined;
}
