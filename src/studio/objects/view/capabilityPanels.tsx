// The guided behaviour settings, and the author's own rules.
import { optionsOf } from '#client/ui/select.tsx';
import { OBJECT_BEHAVIOR_CATALOG } from '#content/definitions/objects/behaviorCatalog.ts';
import { DAMAGE_SOURCES, IMPACT_LEVELS } from '#content/projects/objects/behaviorSettings.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import { CodeField } from '#studio/shared/forms/fields.tsx';
import { Note, Section } from '#studio/shared/forms/panels.tsx';
import type { ObjectForm } from '../form/objectForm.ts';
import { CheckRow, NumberRow, type PanelProps, SelectRow, TextRow } from './controls.tsx';

const HEALTH = { min: 0, max: 100_000, step: 1 };
const NEWTONS = { min: 0, max: 10_000_000, step: 1 };
const DAY_SECONDS = 86_400;

const LEVELS = optionsOf({
  [IMPACT_LEVELS.easy]: 'Easy',
  [IMPACT_LEVELS.normal]: 'Normal',
  [IMPACT_LEVELS.hard]: 'Hard',
  custom: 'Custom',
} as Record<string, string>);
const ZERO_OUTCOMES = optionsOf({
  custom: 'Keep existing / custom rules',
  remove: 'Remove',
  release: 'Leave physical wreckage',
  explode: 'Explode, then remove',
  replace: 'Replace with a broken model',
});
const TIMER_OUTCOMES = optionsOf({
  remove: 'Remove',
  release: 'Break loose',
  explode: 'Explode, then remove',
});

const catalogIds = (kind: 'events' | 'actions'): string =>
  OBJECT_BEHAVIOR_CATALOG[kind].map(({ id }) => id).join(', ');

/** Whether the contact force at rest is one that causes damage. */
const breaksUnderItsWeight = (form: ObjectForm): boolean =>
  form['physics-mode'] === 'dynamic' &&
  form['has-health'] &&
  form['damage-collision'] &&
  Number(form['collision-damage']) > 0 &&
  Number(form['collision-damage-force']) <= Number(form['object-mass']) * PHYSICS.bodyGravity;

export function CapabilityPanels({ workshop }: PanelProps) {
  const { form, installedModels } = workshop;
  // A panel opens when a preset points out one of its controls.
  const opensFor = (id: string) => workshop.highlighted.includes(id) || undefined;
  return (
    <>
      <Section title="Damage and breakaway" open>
        <NumberRow id="initial-health" label="Starting health" {...HEALTH} />
        <Note>Maximum health is above. Choose what can damage this object.</Note>
        <div class="damage-sources">
          {DAMAGE_SOURCES.map((source) => (
            <CheckRow key={source} id={`damage-${source}`} label={source} />
          ))}
        </div>
        <CheckRow id="has-release-health" label="Break loose at a health threshold" />
        <NumberRow id="release-health" label="Health at or below (HP)" {...HEALTH} />
        <CheckRow id="has-release-impact" label="Break loose after a collision" />
        <SelectRow id="impact-level" label="Impact difficulty" options={LEVELS} />
        <NumberRow id="release-impact" label="Measured contact force (Newtons)" {...NEWTONS} />
        <CheckRow id="release-stops-damage" label="Stop further damage after breaking loose" />
        <NumberRow id="collision-damage" label="Damage from a qualifying collision (0 = off)" {...HEALTH} />
        <NumberRow
          id="collision-damage-force"
          label="Minimum contact force to take damage (N)"
          {...NEWTONS}
        />
        {breaksUnderItsWeight(form) && (
          <Note>Standing on the ground presses this object harder than that, which destroys it.</Note>
        )}
        <SelectRow stacked id="zero-outcome" label="When health reaches zero" options={ZERO_OUTCOMES} />
        <SelectRow
          stacked
          id="broken-asset"
          label="Broken model from installed pack"
          options={[{ value: '', label: 'Choose a model…' }, ...installedModels]}
        />
        <NumberRow
          id="cleanup-delay"
          label="Remove wreckage after (seconds; 0 = keep)"
          min={0}
          max={DAY_SECONDS}
          step={1}
        />
      </Section>
      <Section title="Use, signals and timer" open={opensFor('timer-duration')}>
        <CheckRow id="has-interaction" label="Player can press F to use" />
        <TextRow id="interaction-label" label="Prompt" />
        <CheckRow id="interaction-toggle" label="Toggle state when used" />
        {form['has-interaction'] && (form['has-switch'] || form['has-light']) && (
          <Note>
            F then only sends signals. To switch this object too, add a custom rule with the event object.used
            and the action toggle.
          </Note>
        )}
        <CheckRow id="emit-on-use" label="Using sends Activate to linked parts" />
        {form['emit-on-use'] && (
          <Note>
            Activate starts timers and custom rules. Lamps and doors need a switch instead: see Player can
            toggle this object.
          </Note>
        )}
        <CheckRow id="has-timer" label="Has a timer" />
        <NumberRow
          id="timer-duration"
          label="Timer duration (seconds)"
          min={0.01}
          max={DAY_SECONDS}
          step={0.1}
        />
        <CheckRow id="timer-restart" label="Activation restarts a running timer" />
        <CheckRow id="timer-cancel" label="Deactivation cancels the timer" />
        <SelectRow stacked id="timer-outcome" label="When timer finishes" options={TIMER_OUTCOMES} />
        <Note>
          Timers wait for an Activate signal. Use the linked detonator preset, or add a custom Created rule to
          start immediately.
        </Note>
      </Section>
      <Section title="Explosion" open={opensFor('explosion-radius')}>
        <CheckRow id="has-explosion" label="Can produce an explosion" />
        <NumberRow id="explosion-damage" label="Damage at center" {...HEALTH} />
        <NumberRow id="explosion-radius" label="Blast radius (meters)" min={0.1} max={100} step={0.1} />
        <NumberRow id="explosion-push" label="Physical push" min={0} max={100_000} step={1} />
        <Note>
          An explosion needs a rule to trigger it. Nearby objects only chain-react if they accept explosion
          damage and have a matching rule.
        </Note>
      </Section>
      <Section title="Advanced physics">
        <CheckRow id="object-collision" label="Physical collision enabled" />
        <NumberRow id="object-friction" label="Friction" min={0} max={5} step={0.05} />
        <NumberRow id="object-bounce" label="Bounce (0–1)" min={0} max={1} step={0.05} />
      </Section>
      <Section title="Custom behavior rules (JSON)">
        <Note>
          Extra rules share the engine event / condition / action system. Guided settings use reserved
          workshop-* IDs. Your other rules are preserved.
        </Note>
        <CodeField
          id="custom-rules"
          label="Custom behavior rules JSON"
          rows={12}
          value={form['custom-rules']}
          onChange={(text) => workshop.setFields({ 'custom-rules': text })}
        />
        <Note id="object-behavior-catalog">{`Events: ${catalogIds('events')}. Actions: ${catalogIds('actions')}`}</Note>
      </Section>
    </>
  );
}
