import type { ComponentChild } from 'preact';
import { ButtonRow, Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { SidePanel } from '#studio/shared/page/frame.tsx';
import type { PanelProps } from '../mapWorkshop.ts';
import type { MapTool } from '../tools/mapTool.ts';
import { SelectionProperties } from './selectionProperties.tsx';
import { TerrainSettings } from './terrainSettings.tsx';

const EDITORS: Readonly<Record<MapTool['edits'], (props: PanelProps) => ComponentChild>> = {
  selection: SelectionProperties,
  terrain: TerrainSettings,
};

/** Stands beside the viewport or inside the tool menu. */
export function PropertiesPanel({ workshop }: PanelProps) {
  const { edits, help } = workshop.currentTool;
  const Editor = EDITORS[edits];
  return (
    <SidePanel side="right" id="inspector" label="Properties" subject={workshop.selected}>
      <Editor workshop={workshop} />
      <h2>Creator Tool</h2>
      <Note id="tool-help">{help}</Note>
      <ButtonRow>
        <ActionButton do="enter" />
        <ActionButton do="remove" />
      </ButtonRow>
    </SidePanel>
  );
}
