import { optionsOf } from '#client/ui/select.tsx';
import { installedItemOwner } from '#content/projects/itemOwners.ts';
import type { NpcBehavior } from '#content/projects/npcs/npcProject.ts';
import { ITEMS, type ItemDefinition } from '#content/stock/items.ts';
import { bind } from '#studio/shared/forms/bind.ts';
import { NumberField, SelectField, TextField } from '#studio/shared/forms/fields.tsx';
import { ExportedId, Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { SidePanel } from '#studio/shared/page/frame.tsx';
import { BUSY_REASON } from '#studio/shared/page/studioPage.ts';
import { edits, entryField, type PanelProps } from './controls.ts';
import { AnimationSection, ModelSection } from './modelSections.tsx';

const BEHAVIORS = optionsOf<NpcBehavior['id']>({
  none: 'None — controlled by scripts',
  civilian: 'Civilian',
  soldier: 'Soldier',
});
const EQUIPMENT_KINDS = ['gun', 'melee', 'clothing'];

const itemName = (id: string): string => String(ITEMS[id]?.name || id);

const equipmentOptions = () =>
  Object.entries<ItemDefinition | undefined>(ITEMS)
    .filter(
      ([id, item]) => item && EQUIPMENT_KINDS.includes(item.kind) && installedItemOwner(id) !== undefined,
    )
    .map(([id]) => ({ value: id, label: itemName(id) }));

export function PropertiesPanel({ workshop, hidden }: PanelProps & { readonly hidden: boolean }) {
  const { page, project, current } = workshop;
  const isBusy = page.showsBusy;
  return (
    <SidePanel side="right" label="Character properties" hidden={hidden}>
      <h2>Selected character</h2>
      <fieldset class="stack" disabled={isBusy || hidden} title={isBusy ? BUSY_REASON : undefined}>
        <TextField label="Character name" maxLength={100} {...entryField(workshop, 'label')} />
        <ExportedId pack={project.id} id={current.id} />
        <div>
          <ModelSection workshop={workshop} />
          <AnimationSection workshop={workshop} />
          <MovementSection workshop={workshop} />
          <EquipmentSection workshop={workshop} />
          <BehaviorSection workshop={workshop} />
          <Section title="6. Custom logic">
            <Note>
              Reserved for future behavior scripts and coding blocks. No custom logic editor is included yet.
            </Note>
          </Section>
        </div>
      </fieldset>
    </SidePanel>
  );
}

const MovementSection = ({ workshop }: PanelProps) => (
  <Section title="3. Body and movement">
    <NumberField label="Health" min={1} max={100_000} step={1} {...entryField(workshop, 'health')} />
    <NumberField
      label="Movement speed multiplier"
      min={0.1}
      max={4}
      step={0.1}
      {...entryField(workshop, 'speed')}
    />
    <Note>
      1 is normal player walking speed. The foundation uses the player’s movement collision and damage areas.
      Enable their preview below the model.
    </Note>
  </Section>
);

const BehaviorSection = ({ workshop }: PanelProps) => (
  <Section title="5. Behavior">
    <SelectField
      label="Default behavior"
      stacked
      options={BEHAVIORS}
      {...entryField(workshop, 'behavior', { reload: true })}
    />
    <Note>
      None makes no autonomous decisions. Game modes choose teams, relationships and objectives when spawning
      the character.
    </Note>
    <Note id="npc-behavior-status">
      {workshop.current.behavior === 'none'
        ? 'No automatic movement, targeting or combat.'
        : 'Idle and walking animations are required. Team rules come from the game mode.'}
    </Note>
  </Section>
);

function EquipmentSection({ workshop }: PanelProps) {
  const remove = edits(workshop, ({ equipment }, index: number) => equipment.splice(index, 1));
  const missing = workshop.current.equipment.filter((id) => installedItemOwner(id) === undefined);
  return (
    <Section title="4. Equipment">
      <SelectField
        id="npc-equipment"
        label="Starting item"
        options={equipmentOptions()}
        {...bind(workshop.page, workshop.choices)('item')}
      />
      <ActionButton do="equip" />
      <div id="npc-equipment-list" class="item-list">
        {workshop.current.equipment.map((id, index) => (
          <button key={index} type="button" onClick={() => remove(index)}>
            {itemName(id)} · Remove
          </button>
        ))}
      </div>
      {missing.length > 0 && (
        <Note error>Not installed: {missing.join(', ')}. Install the pack that has it, or remove it.</Note>
      )}
      <Note>
        Uses normal inventory and equipment rules. Held weapons are checked in the test room; models need
        compatible hand bones.
      </Note>
      <Note>Spare ammunition needs clothing with pockets, such as jeans.</Note>
    </Section>
  );
}
