import { CHARACTER_MODELS, type CharacterDefinition } from '#content/characters/characterModels.ts';
import { recordKeys } from '#core/plainData.ts';
import { Field } from '../../ui/field.tsx';
import { Select } from '../../ui/select.tsx';
import { useStore } from '../../ui/store.ts';
import { Note } from '../pageParts.tsx';
import type { PanelProps } from './panelProps.ts';
import { WORKSHOP_ACTIONS } from './workshopActions.ts';
import type { WorkshopPreview } from './workshopPreview.ts';

export function PreviewControls({
  state,
  attempt,
  preview,
}: PanelProps & { readonly preview: WorkshopPreview }) {
  useStore(preview);
  const models = Object.entries<CharacterDefinition | undefined>(CHARACTER_MODELS).map(([id, def]) => ({
    value: id,
    label: def?.label ?? id.replace(/[A-Z]/g, ' $&'),
  }));
  const actions = recordKeys(WORKSHOP_ACTIONS).map((value) => ({
    value,
    label: WORKSHOP_ACTIONS[value].label,
    disabled: !preview.supports(value),
  }));
  function setModel(id: string): string {
    state.setModel(id);
    return '';
  }
  function clear(): string {
    state.clear();
    return 'Preview equipment cleared.';
  }
  return (
    <>
      <div class="control-row">
        <Field label="Character model">
          <Select options={models} value={state.modelId} onChange={(id) => attempt(() => setModel(id))} />
        </Field>
        <Field label="Animation">
          <Select options={actions} value={preview.action} onChange={(action) => preview.replay(action)} />
        </Field>
      </div>
      <div class="launcher-row">
        <button type="button" onClick={() => preview.togglePlaying()}>
          {preview.playing ? 'Pause animation' : 'Play animation'}
        </button>
        <button type="button" onClick={() => preview.replay()}>
          Replay
        </button>
        <button type="button" onClick={() => preview.turntable.reset()}>
          Reset camera
        </button>
        <button type="button" onClick={() => attempt(clear)}>
          Remove all gear
        </button>
      </div>
      <Note>
        {preview.isAnimated
          ? 'Using the same animated model and fitted gear as the game.'
          : 'Animated asset unavailable. Showing the game’s procedural fallback; unavailable animations are disabled.'}
      </Note>
    </>
  );
}
