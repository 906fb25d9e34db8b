import { textOf } from '#core/plainData.ts';
import { Frame } from '#studio/shared/page/frame.tsx';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { type Viewport, ViewportPane } from '#studio/shared/viewport/viewport.tsx';
import type { NpcTestRoom } from '../testRoom/npcTestRoom.ts';
import type { PanelProps } from './controls.ts';
import { LibraryPanel } from './libraryPanel.tsx';
import { PropertiesPanel } from './propertiesPanel.tsx';
import { SourcePickerDialog } from './sourcePickerDialog.tsx';
import { ViewportOverlays } from './viewportOverlays.tsx';

const MENUS = {
  File: ['new', 'open', 'save', 'package-json', 'export', '-', 'workspaces'],
  Edit: ['undo', 'redo', 'add', 'remove'],
  View: ['fit', 'test', 'stop'],
};

interface NpcPageProps extends PanelProps {
  readonly testRoom: NpcTestRoom;
  readonly files: FileOperations;
  readonly viewport: Viewport;
}

export function NpcPage({ workshop, testRoom, files, viewport }: NpcPageProps) {
  const { project, store, picker } = workshop;
  const label = textOf(project.label);
  const { running } = testRoom.session;
  return (
    <Frame
      title="NPC Workshop"
      name={label}
      unsaved={store.dirty}
      menus={MENUS}
      statusId="npc-status"
      footer="NPC authoring"
    >
      <LibraryPanel workshop={workshop} files={files} hidden={running} />
      <ViewportPane viewport={viewport} id="npc-viewport" label="Character preview">
        <ViewportOverlays workshop={workshop} testRoom={testRoom} />
      </ViewportPane>
      <PropertiesPanel workshop={workshop} hidden={running} />
      {picker && <SourcePickerDialog workshop={workshop} picker={picker} />}
    </Frame>
  );
}
