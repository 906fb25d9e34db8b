import { useRef, useState } from 'preact/hooks';
import { Select } from '../../ui/select.tsx';
import { Section } from '../pageParts.tsx';
import type { PanelProps } from './panelProps.ts';
import { deleteOutfit, loadOutfit, savedOutfitNames, saveOutfit } from './savedOutfits.ts';

const MAX_NAME_LENGTH = 64;
const MAX_JSON_LENGTH = 32_000;

export function Presets({ state, attempt }: PanelProps) {
  const [name, setName] = useState('');
  const [names, setNames] = useState(savedOutfitNames);
  const [chosen, setChosen] = useState('');
  const json = useRef<HTMLTextAreaElement>(null);

  function save(): string {
    const saved = saveOutfit(state, name);
    setNames(savedOutfitNames());
    setChosen(saved);
    return `Saved outfit: ${saved}`;
  }
  function load(): string {
    loadOutfit(state, chosen);
    setName(chosen);
    return `Loaded outfit: ${chosen}`;
  }
  function remove(): string {
    deleteOutfit(chosen);
    setNames(savedOutfitNames());
    setChosen('');
    return 'Saved outfit deleted. Preview unchanged.';
  }
  function exportJson(): string {
    if (json.current) json.current.value = JSON.stringify(state.exportPreset(), null, 2);
    json.current?.focus();
    json.current?.select();
    return 'JSON is ready to copy. Use its outfit array with rollOutfit or a role outfit definition.';
  }
  function importJson(): string {
    state.loadPreset(JSON.parse(json.current?.value ?? ''));
    return 'Preset imported into preview.';
  }
  const button = (label: string, action: () => string) => (
    <button type="button" onClick={() => attempt(action)}>
      {label}
    </button>
  );

  const options = [
    { value: '', label: 'Choose a saved outfit' },
    ...names.map((value) => ({ value, label: value })),
  ];
  return (
    <Section
      title="Outfit presets"
      note="Save in this browser or export a definition. The outfit array can be used by modes and addons. Custom model files are not embedded."
    >
      <div class="launcher-row">
        <input
          type="text"
          placeholder="Outfit name"
          aria-label="Outfit name"
          maxLength={MAX_NAME_LENGTH}
          value={name}
          onInput={({ currentTarget }) => setName(currentTarget.value)}
        />
        {button('Save outfit', save)}
      </div>
      <div class="launcher-row">
        <Select aria-label="Saved outfits" options={options} value={chosen} onChange={setChosen} />
        {button('Load outfit', load)}
        {button('Delete saved outfit', remove)}
      </div>
      <div class="launcher-row">
        {button('Export JSON', exportJson)}
        {button('Import JSON', importJson)}
      </div>
      <textarea
        ref={json}
        rows={7}
        maxLength={MAX_JSON_LENGTH}
        spellcheck={false}
        aria-label="Outfit preset JSON"
        placeholder="Export your current outfit, or paste a preset here to import it."
      />
    </Section>
  );
}
