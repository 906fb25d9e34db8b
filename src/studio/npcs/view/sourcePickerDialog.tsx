import { Dialog } from '#client/ui/dialog.tsx';
import { Field } from '#client/ui/field.tsx';
import { ListField } from '#studio/shared/forms/fields.tsx';
import { Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { chooseModel, closePicker, searchModels } from '../editing/sourcePicker.ts';
import type { SourcePicker } from '../npcWorkshop.ts';
import type { PanelProps } from './controls.ts';

export function SourcePickerDialog({ workshop, picker }: PanelProps & { readonly picker: SourcePicker }) {
  const { page } = workshop;
  const disabled = page.showsBusy;
  return (
    <Dialog
      id="npc-source-picker"
      title="Choose a model from this addon"
      onClose={() => void page.report(() => closePicker(workshop))}
      actions={
        <>
          <ActionButton do="cancel-source" />
          <ActionButton do="convert-source" class="main" />
        </>
      }
    >
      <div class="stack">
        <Note id="npc-source-title">{picker.archive.title}</Note>
        <Field label="Search">
          <input
            id="npc-source-search"
            type="search"
            autocomplete="off"
            disabled={disabled}
            value={picker.search}
            onInput={({ currentTarget }) => page.report(() => searchModels(picker, currentTarget.value))}
          />
        </Field>
        <ListField
          id="npc-source-model"
          label="Models in addon"
          rows={12}
          multiple={false}
          disabled={disabled}
          options={picker.models.map((path) => ({ value: path, label: path.replace(/^models\//, '') }))}
          value={picker.chosen === undefined ? [] : [picker.chosen]}
          onChange={([path]) => page.report(() => chooseModel(picker, path))}
        />
        <Note id="npc-source-report" live error={picker.incomplete}>
          {picker.report}
        </Note>
      </div>
    </Dialog>
  );
}
