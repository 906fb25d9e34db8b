// The two rows above the grid: its filters, and the search with the options for spawned NPCs.
import { Checkbox } from '../../ui/checkbox.tsx';
import { Field } from '../../ui/field.tsx';
import { optionsOf, Select } from '../../ui/select.tsx';
import type { ViewProps } from './viewProps.ts';

const FACTIONS = optionsOf<string>({
  friendly: 'Friendly',
  hostile: 'Hostile',
  neutral: 'Neutral',
  wildlife: 'Wildlife',
});

export const Filters = ({ menu, content }: ViewProps) => (
  <div class="spawn-row spawn-filters">
    <Field label="Pack">
      <Select
        name="pack"
        options={[{ value: '', label: 'All packs' }, ...content.packs]}
        value={menu.pack}
        onChange={(pack) => menu.filter({ pack })}
      />
    </Field>
    <fieldset aria-label="Categories (multiple allowed)">
      {['', ...content.categories].map((category) => (
        <button
          key={category}
          type="button"
          data-category={category}
          aria-pressed={category ? menu.categories.has(category) : menu.categories.size === 0}
          onClick={() => menu.toggleCategory(category)}
        >
          {category || 'All categories'}
        </button>
      ))}
    </fieldset>
    <button type="button" onClick={() => menu.clearFilters()}>
      Clear filters
    </button>
  </div>
);

export const SpawnOptionsRow = ({ menu, content }: ViewProps) => (
  <div class="spawn-row spawn-options">
    <Field label="Search">
      <input
        type="search"
        name="search"
        placeholder="Weapons, clothing, NPCs, vehicles…"
        autocomplete="off"
        spellcheck={false}
        value={menu.search}
        onInput={({ currentTarget }) => menu.filter({ search: currentTarget.value })}
        onKeyDown={({ key }) => key === 'Enter' && menu.chooseFound()}
      />
    </Field>
    <Field label="NPC faction">
      <Select
        name="faction"
        options={FACTIONS}
        value={menu.options.faction}
        onChange={(faction) => menu.setOptions({ faction })}
      />
    </Field>
    <Field label="NPC model">
      <Select
        name="modelId"
        options={[{ value: '', label: 'Role default' }, ...content.models]}
        value={menu.options.modelId}
        onChange={(modelId) => menu.setOptions({ modelId })}
      />
    </Field>
    {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box is a component. */}
    <label class="spawn-check">
      <Checkbox name="ai" value={menu.options.ai} onChange={(ai) => menu.setOptions({ ai })} /> Enable NPC AI
    </label>
  </div>
);
