import { Select } from '#client/ui/select.tsx';
import { OBJECT_PRESETS, type ObjectPresetId } from '#content/projects/objects/objectPresets.ts';
import { textOf } from '#core/plainData.ts';
import { bind } from '#studio/shared/forms/bind.ts';
import { SelectField } from '#studio/shared/forms/fields.tsx';
import { ButtonRow, ExportedId, FileInput, ItemList, Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { SidePanel } from '#studio/shared/page/frame.tsx';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { hasShell } from '#studio/shared/project/projectFiles.ts';
import { MODEL_INPUT } from '../actions.ts';
import { importModel } from '../editing/model.ts';
import { selectObject } from '../editing/objectList.ts';
import { PROJECT_INPUT } from '../editing/projectFiles.ts';
import { assemblyOptions, chosenAssembly } from '../editing/savedAssemblies.ts';
import type { PanelProps } from './controls.tsx';

const PRESETS = Object.entries(OBJECT_PRESETS).map(([id, { label }]) => ({
  value: id as ObjectPresetId,
  label,
}));

export function LibraryPanel({ workshop, files }: PanelProps & { readonly files: FileOperations }) {
  const { page, project, choices, installedModels } = workshop;
  const choice = bind(page, choices);
  const exportReason = files.exportReason();
  return (
    <SidePanel side="left" label="Object library">
      <h2>Object library</h2>
      <Note>Choose a preset, then customize it. Whole-pack details live in File → Edit package JSON.</Note>
      <Note id="object-export-reason" live>
        {exportReason ? `Export: ${exportReason}` : 'Package and items ready to export.'}
      </Note>
      <ActionButton do="package-json">Set package details…</ActionButton>
      <h2>Objects</h2>
      <ItemList
        id="object-list"
        labels={project.objects.map(({ definition }) => textOf(definition.label))}
        selected={workshop.selected}
        onSelect={(index) => page.safely(() => selectObject(workshop, index))}
      />
      <SelectField
        id="object-preset"
        label="What do you want to make?"
        options={PRESETS}
        {...choice('preset')}
      />
      <Note id="object-preset-help">{OBJECT_PRESETS[choices.preset].summary}</Note>
      <ButtonRow>
        <ActionButton do="add" />
        <ActionButton do="remove" />
      </ButtonRow>
      <Progress workshop={workshop} />
      <Note>
        Import a static GLB or use a simple shape. These are world props, not held weapons. Inventory
        containers and arbitrary scripts are still being developed.
      </Note>
      <h2>Model library</h2>
      <SelectField
        id="installed-object-model"
        label="Installed addon model"
        options={[{ value: '', label: 'Choose an installed model…' }, ...installedModels]}
        {...choice('asset')}
      />
      <ActionButton do="use-installed-model" />
      <ActionButton do="import-model" />
      <ActionButton do="remove-model" />
      <FileInput
        id={MODEL_INPUT}
        accept=".glb"
        onFile={(file) => page.safely(() => importModel(workshop, file))}
      />
      <FileInput
        id={PROJECT_INPUT}
        accept=".zbobjects,application/json"
        onFile={(file) => page.safely(() => files.openFile(file))}
      />
      <SavedAssemblies workshop={workshop} />
    </SidePanel>
  );
}

function Progress({ workshop }: PanelProps) {
  const { steps, current, next } = workshop.workflow;
  return (
    <section id="object-workflow" class="stack panel-group" aria-live="polite">
      <h2>Your progress</h2>
      <ol id="object-workflow-steps" class="step-list">
        {steps.map(({ id, label, done }) => (
          <li key={id} class={done ? 'done' : ''} aria-current={id === current ? 'step' : undefined}>
            {label}
          </li>
        ))}
      </ol>
      <p id="object-next-step" class="next-step">
        {next}
      </p>
      {!workshop.testing && (current === 'save' || current === 'export') && (
        <ActionButton do={current} class="main" />
      )}
      <Note id="object-availability">
        {hasShell()
          ? 'Desktop Orrindel: Save writes .zbobjects files and Export writes an addon folder.'
          : 'Browser preview: Save downloads the .zbobjects project. Export needs desktop Orrindel.'}
      </Note>
    </section>
  );
}

function SavedAssemblies({ workshop }: PanelProps) {
  const options = assemblyOptions(workshop);
  const chosen = options[chosenAssembly(workshop)]?.value ?? '';
  return (
    <section class="stack panel-group">
      <h2>Saved assemblies</h2>
      <Select
        id="saved-assembly"
        aria-label="Saved assembly"
        options={options.length > 0 ? options : [{ value: '', label: 'None saved yet' }]}
        {...bind(workshop.page, workshop.choices)('assembly')}
        value={chosen}
      />
      {chosen && <ExportedId pack={workshop.project.id} id={chosen} />}
      <ActionButton do="assembly-restore" />
      <ActionButton do="assembly-remove" />
      <Note>
        Export includes these under Assemblies in the game spawn menu. Save your project to keep editable
        work.
      </Note>
    </section>
  );
}
