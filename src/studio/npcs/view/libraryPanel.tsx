import { CHARACTER_MODELS, type CharacterDefinition } from '#content/characters/characterModels.ts';
import { bind } from '#studio/shared/forms/bind.ts';
import { SelectField } from '#studio/shared/forms/fields.tsx';
import { FileInput, ItemList, Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { SidePanel } from '#studio/shared/page/frame.tsx';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { MODEL_INPUT } from '../actions.ts';
import { selectNpc } from '../editing/npcList.ts';
import { PROJECT_INPUT } from '../editing/projectFiles.ts';
import { openModelFile } from '../editing/sourcePicker.ts';
import type { PanelProps } from './controls.ts';
import { Messages } from './messages.tsx';

/** Without the test room's character, which has no file. */
const installedCharacters = () =>
  Object.values<CharacterDefinition | undefined>(CHARACTER_MODELS).flatMap((character) =>
    character?.url ? { value: character.id, label: String(character.label || character.id) } : [],
  );

interface LibraryPanelProps extends PanelProps {
  readonly files: FileOperations;
  readonly hidden: boolean;
}

export function LibraryPanel({ workshop, files, hidden }: LibraryPanelProps) {
  const { page, project } = workshop;
  const exportProblem = files.exportReason();
  return (
    <SidePanel side="left" label="Character library" hidden={hidden}>
      <h2>Start with a character</h2>
      <Note>
        Choose a supplied humanoid, or import your own. New characters start with no autonomous behavior.
      </Note>
      <SelectField
        id="npc-builtin"
        label="Installed character"
        options={installedCharacters()}
        {...bind(page, workshop.choices)('modelId')}
      />
      <ActionButton do="add" />
      <ActionButton do="import" />
      <FileInput
        id={MODEL_INPUT}
        accept=".glb,.gma"
        onFile={(file) => void page.safely(() => openModelFile(workshop, file))}
      />
      <FileInput
        id={PROJECT_INPUT}
        accept=".zbnpcs"
        onFile={(file) => void page.safely(() => files.openFile(file))}
      />

      <h2>Characters in this package</h2>
      <ItemList
        id="npc-list"
        labels={project.npcs.map(({ label }) => label)}
        selected={workshop.selected}
        onSelect={(index) => page.busy || void selectNpc(workshop, index)}
      />
      <ActionButton do="remove" />

      <h2>Ready to export?</h2>
      <Note id="npc-export-reason" live>
        <Messages text={exportProblem || 'Ready to export a self-contained addon.'} />
      </Note>
      <ActionButton do="package-json">Edit package JSON</ActionButton>
      <ActionButton do="export" class={exportProblem ? '' : 'main'}>
        Export addon folder
      </ActionButton>
    </SidePanel>
  );
}
