// The sections of the properties panel that depend on the loaded model.
import { CHARACTER_MODELS } from '#content/characters/characterModels.ts';
import { HUMANOID_JOINTS } from '#content/characters/humanoidBones.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { NumberField, SelectField } from '#studio/shared/forms/fields.tsx';
import { ButtonRow, Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import type { NpcWorkshop } from '../npcWorkshop.ts';
import { edits, entryField, type PanelProps } from './controls.ts';
import { boneSelectId, Messages } from './messages.tsx';

const RELOAD = { reload: true };
const ROTATIONS = ['turn', 'reset-rotation', 'tilt-forward', 'tilt-back', 'roll-left', 'roll-right'];
const CLIP_LABELS = { idle: 'Standing still', walk: 'Walking', run: 'Running', death: 'Dying (optional)' };

function importReport({ inspection, current }: NpcWorkshop): string {
  if (!inspection) return 'Loading model…';
  const lines = [...inspection.errors, ...inspection.warnings, ...(current.importReport?.warnings ?? [])];
  return lines.join('\n') || `Model checked · ${inspection.vertices.toLocaleString()} vertices`;
}

const namesAfter = (none: string, names: readonly string[]) => [
  { value: '', label: none },
  ...[...new Set(names)].map((name) => ({ value: name, label: name })),
];

export function ModelSection({ workshop }: PanelProps) {
  const { model, modelId } = workshop.current;
  return (
    <Section title="1. Model and appearance" open>
      <Note id="npc-model-name">{model?.name ?? CHARACTER_MODELS[modelId]?.url ?? modelId}</Note>
      <ActionButton do="import">Replace model…</ActionButton>
      <Note>
        Humanoids are fitted uniformly to the player’s standing height. Their proportions are preserved.
      </Note>
      <NumberField label="Facing direction (degrees)" step={90} {...entryField(workshop, 'yaw', RELOAD)} />
      <NumberField
        label="Tilt forward / back (degrees)"
        step={90}
        {...entryField(workshop, 'pitch', RELOAD)}
      />
      <NumberField label="Roll sideways (degrees)" step={90} {...entryField(workshop, 'roll', RELOAD)} />
      <ButtonRow columns>
        {ROTATIONS.map((name) => (
          <ActionButton key={name} do={name} />
        ))}
      </ButtonRow>
      <Note id="npc-size">Standing height: {CHARACTER.height.toFixed(2)} m · same as the player</Note>
      <Note id="npc-import-report" live error={workshop.inspection?.ok === false}>
        <Messages text={importReport(workshop)} />
      </Note>
    </Section>
  );
}

export function AnimationSection({ workshop }: PanelProps) {
  const { current, inspection } = workshop;
  const clips = inspection?.clips.map(({ name }) => name) ?? [];
  const clipOptions = namesAfter('None', clips);
  const boneOptions = namesAfter('Choose a bone…', inspection?.boneNames ?? []);
  const usesEngine = current.animationSource === 'engine';
  return (
    <Section title="2. Animations">
      <Note>Choose which animation plays for each action. Imported animations stay with the model.</Note>
      {Object.entries(CLIP_LABELS).map(([action, label]) => (
        <SelectField
          key={action}
          id={`npc-animation-${action}`}
          label={label}
          stacked
          options={clipOptions}
          value={current.animations[action] ?? ''}
          onChange={edits(workshop, ({ animations }, clip) => (animations[action] = clip), RELOAD)}
          {...(usesEngine && { disabled: true, title: 'The character uses the engine’s animations' })}
        />
      ))}
      <Note>In the game, bodies fall as ragdolls in place of the dying animation.</Note>
      <ActionButton do={usesEngine ? 'own-animations' : 'engine-animations'} />
      <Note id="npc-animation-status">
        {clips.length > 0
          ? `${clips.length} animation clips found. Engine animations require a compatible skeleton.`
          : 'No animations included. None behavior can use an unanimated compatible humanoid.'}
      </Note>
      <Section title="Match skeleton bones">
        <Note>Usually detected automatically. If a joint is missing, choose its matching bone here.</Note>
        <div id="npc-bone-mapping" class="stack">
          {HUMANOID_JOINTS.map((joint) => (
            <SelectField
              key={joint}
              id={boneSelectId(joint)}
              label={joint.replace(/([a-z])([A-Z])/g, '$1 $2')}
              aria-label={`Bone for ${joint}`}
              options={boneOptions}
              value={current.bones[joint] ?? ''}
              onChange={edits(workshop, ({ bones }, bone) => (bones[joint] = bone), RELOAD)}
            />
          ))}
        </div>
      </Section>
    </Section>
  );
}
