import { textOf } from '#core/plainData.ts';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { Frame } from '#studio/shared/page/frame.tsx';
import type { FileOperations } from '#studio/shared/project/projectActions.ts';
import { type Viewport, ViewportPane } from '#studio/shared/viewport/viewport.tsx';
import type { ObjectTestRoom } from '../testRoom/objectTestRoom.ts';
import type { PanelProps } from './controls.tsx';
import { LibraryPanel } from './libraryPanel.tsx';
import { PropertiesPanel } from './propertiesPanel.tsx';
import { ViewportOverlays } from './viewportOverlays.tsx';

interface ObjectPageProps extends PanelProps {
  readonly testRoom: ObjectTestRoom;
  readonly files: FileOperations;
  readonly viewport: Viewport;
}

const MENUS = {
  File: ['new', 'open', 'save', 'package-json', 'export', '-', 'workspaces'],
  Edit: ['undo', <ActionButton key="redo" do="redo" hint="Ctrl Y / Ctrl Shift Z" />],
};

export const ObjectPage = ({ workshop, testRoom, files, viewport }: ObjectPageProps) => (
  <Frame
    title="Object Workshop"
    name={`${workshop.store.dirty ? '● ' : ''}${textOf(workshop.project.label)}`}
    nameId="object-project-name"
    menus={MENUS}
    statusId="object-status"
    footer="World objects · editable presets · public API behavior"
  >
    <LibraryPanel workshop={workshop} files={files} />
    <ViewportPane viewport={viewport} id="object-viewport" label="Object preview">
      <ViewportOverlays workshop={workshop} testRoom={testRoom} />
    </ViewportPane>
    <PropertiesPanel workshop={workshop} testRoom={testRoom} />
  </Frame>
);
