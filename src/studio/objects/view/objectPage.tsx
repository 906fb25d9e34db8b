import { input } from '#client/input/deviceInput.ts';
import { textOf } from '#core/plainData.ts';
import { FileInput } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { Frame } from '#studio/shared/page/frame.tsx';
import { ViewportPane } from '#studio/shared/viewport/viewport.tsx';
import { MODEL_INPUT } from '../actions.ts';
import { importModel } from '../editing/model.ts';
import { PROJECT_INPUT } from '../editing/projectFiles.ts';
import type { PageProps } from './controls.ts';
import { LibraryPanel } from './libraryPanel.tsx';
import { PropertiesPanel } from './propertiesPanel.tsx';

const MENUS = {
  File: ['new', 'open', 'save', 'package-json', 'export', '-', 'workspaces'],
  Edit: ['undo', <ActionButton key="redo" do="redo" hint="Ctrl Y / Ctrl Shift Z" />],
};

export function ObjectPage(props: PageProps) {
  const { workshop, files } = props;
  const { page, store } = workshop;
  return (
    <Frame
      title="Object Workshop"
      name={`${store.dirty ? '● ' : ''}${textOf(store.project.label)}`}
      nameId="object-project-name"
      menus={MENUS}
      statusId="object-status"
      footer="World objects · editable presets · public API behavior"
    >
      <LibraryPanel {...props} />
      <ObjectViewport {...props} />
      <PropertiesPanel {...props} />
      <FileInput
        id={PROJECT_INPUT}
        accept=".zbobjects,application/json"
        onFile={(file) => page.safely(() => files.openFile(file))}
      />
      <FileInput
        id={MODEL_INPUT}
        accept=".glb"
        onFile={(file) => page.safely(() => importModel(workshop, file))}
      />
    </Frame>
  );
}

function viewLabel(testing: boolean): string {
  if (!testing) return 'OBJECT PREVIEW · drag to orbit · wheel to zoom';
  return `TEST ROOM · ${input.locked ? 'F to use · N to fly · Esc releases the mouse' : 'click to walk around'}`;
}

function ObjectViewport({ workshop, testRoom, viewport }: PageProps) {
  const { testing, workflow } = workshop;
  const { actions, hints } = workflow.plan;
  return (
    <ViewportPane viewport={viewport} id="object-viewport" label="Object preview">
      <div class="object-captions">
        <p id="object-view-label" class="viewport-label">
          {viewLabel(testing)}
        </p>
        <p id="object-test-hint" class="viewport-label next-step" hidden={!testing || input.locked}>
          {hints.join(' ')}
        </p>
        <p
          id="object-live-state"
          class="viewport-label"
          role="status"
          hidden={!testing || !testRoom.liveState}
        >
          {testRoom.liveState}
        </p>
      </div>
      <div class="object-crosshair" hidden={!testing || !input.locked} />
      <div id="object-preview-tools" class="viewport-tools">
        <ActionButton do="test" class={!testing && workflow.current === 'test' ? 'main' : ''} />
        <ActionButton do="stop" hint class={testing ? 'main' : ''} />
        <ActionButton do="toggle" />
        <ActionButton do="door-toggle" hidden={!testing || !actions.includes('door-toggle')} />
        {['shoot', 'impact', 'activate', 'deactivate', 'damage', 'drop'].map((name) => (
          <ActionButton key={name} do={name} />
        ))}
      </div>
    </ViewportPane>
  );
}
