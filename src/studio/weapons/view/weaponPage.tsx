import { textOf } from '#core/plainData.ts';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { Frame } from '#studio/shared/page/frame.tsx';
import type { Menus } from '#studio/shared/page/menus.tsx';
import { exportLabel, type FileOperations } from '#studio/shared/project/projectActions.ts';
import { type Viewport, ViewportPane } from '#studio/shared/viewport/viewport.tsx';
import type { WeaponTestRoom } from '../testRoom/weaponTestRoom.ts';
import { AmmoDialog } from './ammoDialog.tsx';
import type { PanelProps } from './controls.tsx';
import { LibraryPanel } from './libraryPanel.tsx';
import { PropertiesPanel } from './propertiesPanel.tsx';
import { ViewportOverlays } from './viewportOverlays.tsx';

interface WeaponPageProps extends PanelProps {
  readonly testRoom: WeaponTestRoom;
  readonly files: FileOperations;
  readonly viewport: Viewport;
}

const menus = (): Menus => ({
  File: [
    'new',
    'open',
    'save',
    'package-json',
    <ActionButton key="export" do="export" noIcon>
      {exportLabel('Export addon folder…')}
    </ActionButton>,
    '-',
    'workspaces',
  ],
  Edit: [
    'undo',
    <ActionButton key="redo" do="redo" hint="Ctrl Y / Ctrl Shift Z" />,
    'add-pistol',
    'add-rifle',
    'add-launcher',
    'remove',
  ],
  View: ['fit', 'preview-hip', 'preview-ads', '-', 'test', 'stop'],
});

export const WeaponPage = ({ workshop, testRoom, files, viewport }: WeaponPageProps) => (
  <Frame
    title="Weapon Workshop"
    name={textOf(workshop.project.label)}
    unsaved={workshop.store.dirty}
    menus={menus()}
    statusId="status"
    footer="Weapon authoring API v1"
  >
    <LibraryPanel workshop={workshop} files={files} />
    <ViewportPane viewport={viewport} id="weapon-viewport" label="Weapon preview">
      <ViewportOverlays workshop={workshop} testRoom={testRoom} />
    </ViewportPane>
    <PropertiesPanel workshop={workshop} />
    {workshop.ammoDialog && <AmmoDialog workshop={workshop} {...workshop.ammoDialog} />}
  </Frame>
);
