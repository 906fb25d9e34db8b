import { BUILTIN_MODELS, type WeaponModelRef } from '#content/projects/weapons/weaponProject.ts';
import { textOf } from '#core/plainData.ts';
import { SelectField } from '#studio/shared/forms/fields.tsx';
import { ButtonRow, FileInput, ItemList, Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { SidePanel } from '#studio/shared/page/frame.tsx';
import { exportLabel, type FileOperations } from '#studio/shared/project/projectActions.ts';
import { MODEL_INPUT } from '../actions.ts';
import { chooseBuiltinModel, importModel } from '../editing/model.ts';
import { PROJECT_INPUT } from '../editing/projectFiles.ts';
import { selectWeapon } from '../editing/weaponList.ts';
import { edits, type PanelProps } from './controls.tsx';

const PRESETS = ['Pistol', 'Revolver', 'Rifle', 'Shotgun', 'Launcher'];

function modelName({ data, fileName, builtin }: WeaponModelRef): string {
  return data ? textOf(fileName) || 'GLB model' : (BUILTIN_MODELS.get(textOf(builtin)) ?? textOf(builtin));
}

export function LibraryPanel({ workshop, files }: PanelProps & { readonly files: FileOperations }) {
  const { page, project, current } = workshop;
  const { model } = current;
  const imported = model.data ? [{ value: '', label: `Imported: ${modelName(model)}`, disabled: true }] : [];
  return (
    <SidePanel side="left" label="Weapon library">
      <h2>Start with a preset</h2>
      <Note>A preset is an editable starting point. Choose one, then replace its model and settings.</Note>
      <ButtonRow columns>
        {PRESETS.map((preset) => (
          <ActionButton key={preset} do={`add-${preset.toLowerCase()}`}>
            {preset}
          </ActionButton>
        ))}
      </ButtonRow>

      <h2>Model for selected item</h2>
      <ActionButton do="import" />
      <SelectField
        id="builtin-model"
        label="Or choose an installed model"
        options={[...imported, ...[...BUILTIN_MODELS].map(([value, label]) => ({ value, label }))]}
        value={model.data ? '' : textOf(model.builtin)}
        onChange={edits(workshop, chooseBuiltinModel)}
      />
      <FileInput
        id={MODEL_INPUT}
        accept=".glb"
        onFile={(file) => void page.safely(() => importModel(workshop, file))}
      />
      <FileInput
        id={PROJECT_INPUT}
        accept=".zbweapons"
        onFile={(file) => void page.safely(() => files.openFile(file))}
      />
      <Note id="weapon-model-name">{modelName(model)}</Note>

      <h2>Items in this package</h2>
      <ItemList
        id="weapon-list"
        labels={project.weapons.map(({ definition }) => textOf(definition.name))}
        selected={workshop.index}
        onSelect={(index) => page.busy || void page.report(() => selectWeapon(workshop, index))}
      />
      <ActionButton do="remove">Remove selected item</ActionButton>

      <h2>Package export</h2>
      <Note id="weapon-export-reason" live>
        {files.exportReason() ?? 'Ready to export this addon.'}
      </Note>
      <ActionButton do="package-json">Edit package JSON</ActionButton>
      <ActionButton do="export">{exportLabel('Export addon folder')}</ActionButton>
    </SidePanel>
  );
}
