import { textOf } from '#core/plainData.ts';
import { Frame } from '#studio/shared/page/frame.tsx';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { type Viewport, ViewportPane } from '#studio/shared/viewport/viewport.tsx';
import type { VehicleTestRoom } from '../testRoom/vehicleTestRoom.ts';
import type { PanelProps } from './controls.ts';
import { LibraryPanel } from './libraryPanel.tsx';
import { PropertiesPanel } from './propertiesPanel.tsx';
import { ViewportOverlays } from './viewportOverlays.tsx';

interface VehiclePageProps extends PanelProps {
  readonly testRoom: VehicleTestRoom;
  readonly files: FileOperations;
  readonly viewport: Viewport;
}

const MENUS = {
  File: ['new', 'open', 'save', 'package-json', 'export', '-', 'workspaces'],
  Edit: ['undo', 'redo', 'remove'],
  View: ['fit', 'test', 'stop'],
};

export function VehiclePage({ workshop, testRoom, files, viewport }: VehiclePageProps) {
  const { running } = testRoom.session;
  return (
    <Frame
      title="Vehicle Workshop"
      name={textOf(workshop.project.label)}
      unsaved={workshop.store.dirty}
      menus={MENUS}
      statusId="vehicle-status"
      footer="Vehicle authoring"
    >
      <LibraryPanel workshop={workshop} files={files} hidden={running} />
      <ViewportPane viewport={viewport} id="vehicle-viewport" label="Vehicle preview">
        <ViewportOverlays workshop={workshop} testRoom={testRoom} />
      </ViewportPane>
      <PropertiesPanel workshop={workshop} hidden={running} />
    </Frame>
  );
}
