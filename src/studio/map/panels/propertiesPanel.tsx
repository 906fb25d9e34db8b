import { ButtonRow, Note } from '../../shared/forms/panels.tsx';
import { ActionButton } from '../../shared/page/actionButton.tsx';
import { SidePanel } from '../../shared/page/frame.tsx';
import type { WorkshopProps } from '../mapWorkshop.ts';
import { TOOL_HELP } from '../tools/hints.ts';
import { SelectionProperties } from './selectionProperties.tsx';
import { TerrainSettings } from './terrainSettings.tsx';

/** Stands beside the viewport or inside the tool menu. */
export function PropertiesPanel({ workshop }: WorkshopProps) {
  const { mode } = workshop.tool;
  return (
    <SidePanel side="right" id="inspector" label="Properties">
      {mode === 'terrain' ? (
        <TerrainSettings workshop={workshop} />
      ) : (
        <SelectionProperties workshop={workshop} />
      )}
      <h2>Creator Tool</h2>
      <Note id="tool-help">{TOOL_HELP[mode]}</Note>
      <ButtonRow>
        <ActionButton do="enter" />
        <ActionButton do="remove" />
      </ButtonRow>
    </SidePanel>
  );
}
