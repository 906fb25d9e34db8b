import { useLayoutEffect, useRef } from 'preact/hooks';
import { ElementHost } from '#client/ui/elementHost.tsx';
import { Select } from '#client/ui/select.tsx';
import { LOGIC_FORMAT_VERSION } from '#content/projects/logic/logicProject.ts';
import { LOGIC } from '#game/logic/blocks/catalogue.ts';
import { FileInput } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { Frame } from '#studio/shared/page/frame.tsx';
import { type LogicFiles, PROJECT_INPUT } from '../editing/projectFiles.ts';
import { HudCanvas } from '../hudCanvas/hudCanvas.tsx';
import type { LogicWorkshop } from '../logicWorkshop.ts';
import { LogicDialogs } from './logicDialogs.tsx';
import { TestPanel } from './testPanel.tsx';

interface PanelProps {
  readonly workshop: LogicWorkshop;
}

const EXAMPLES = ['example-scoring', 'example-signals', 'example-flow', 'example-capture'];
const MENUS = {
  File: ['home', '-', 'new', 'open', 'save', 'settings', 'export', '-', ...EXAMPLES],
  Edit: ['undo', 'redo', '-', 'rename', 'remove'],
};

export function LogicPage({ workshop, files }: PanelProps & { readonly files: LogicFiles }) {
  const { page, project, unsaved, testBench } = workshop;
  const showsHud = workshop.selectedHud !== undefined;
  return (
    <Frame
      title="Logic Workshop"
      name={project.name || 'Untitled'}
      unsaved={unsaved.dirty}
      menus={MENUS}
      menuLabel="Main menu"
      statusId="logic-status"
      footer={`Script format v${LOGIC_FORMAT_VERSION}`}
    >
      <div class="logic-workshop">
        <TabBar workshop={workshop} />
        <ToolRow workshop={workshop} />
        <div class="logic-canvas">
          {/* The editor keeps its layout under a HUD tab, because it measures the blocks that it loads. */}
          <ElementHost id="logic-blocks" class={showsHud ? 'covered' : ''} element={workshop.editorElement} />
          <HudCanvas stage={workshop.stage} hidden={!showsHud} />
          <ElementHost
            id="logic-test-overlay"
            class="zb-authored-hud-layer"
            element={workshop.overlayElement}
          />
        </div>
        {testBench && <TestPanel workshop={workshop} testBench={testBench} />}
      </div>
      <FileInput
        id={PROJECT_INPUT}
        accept=".zblogic,application/json"
        onFile={(file) => page.safely(() => files.openFile(file))}
      />
      <LogicDialogs workshop={workshop} />
    </Frame>
  );
}

function TabBar({ workshop }: PanelProps) {
  const { page, project, layouts, selected, selectedHud } = workshop;
  const tabs = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const current = tabs.current?.querySelector('[aria-selected="true"]');
    current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [selected, selectedHud]);
  const tab = (type: string, id: string, name: string, isSelected: boolean, open: () => void) => (
    <button
      key={`${type} ${id}`}
      type="button"
      role="tab"
      title={name}
      data-tab-type={type}
      aria-selected={isSelected}
      onClick={() => page.report(open)}
    >
      {name}
    </button>
  );
  return (
    <div class="logic-tab-bar">
      <div ref={tabs} id="logic-tabs" class="tabs" role="tablist" aria-label="Scripts">
        {project.scripts.map(({ id, name }) =>
          tab('script', id, name, !selectedHud && id === selected, () => workshop.openScript(id)),
        )}
        {layouts.map((hud) =>
          tab('hud', hud.id, hud.layout.name, hud.id === selectedHud, () => workshop.openHud(hud)),
        )}
      </div>
      <ActionButton do="add-script" id="add-script" title="Add script" />
    </div>
  );
}

function ToolRow({ workshop }: PanelProps) {
  const { page, palette, project, unsaved } = workshop;
  const isBlank =
    !unsaved.dirty && project.scripts.every(({ workspace }) => Object.keys(workspace).length === 0);
  const search = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => {
    if (palette.open) search.current?.focus();
  }, [palette.open]);
  const change = (fields: Partial<typeof palette>) =>
    page.report(() => {
      workshop.sync();
      workshop.setPalette(fields);
    });
  const categories = [...LOGIC.categories.keys()].map((name) => ({ value: name, label: name }));
  return (
    <div class="logic-row">
      <button
        id="block-palette"
        type="button"
        class={palette.open ? 'active' : isBlank ? 'main' : ''}
        aria-expanded={palette.open}
        hidden={workshop.selectedHud !== undefined}
        onClick={() => change({ open: !palette.open })}
      >
        + Blocks
      </button>
      <div id="palette-filters" hidden={!palette.open}>
        <label for="palette-category">Category</label>
        <Select
          id="palette-category"
          options={[{ value: '', label: 'All blocks' }, ...categories]}
          value={palette.category}
          onChange={(category) => change({ category })}
        />
        <input
          ref={search}
          id="palette-search"
          type="search"
          placeholder="Find a block…"
          aria-label="Find a block"
          value={palette.query}
          onInput={({ currentTarget }) => change({ query: currentTarget.value })}
        />
      </div>
      <ActionButton do="test" id="logic-test" class={isBlank ? '' : 'main'} />
    </div>
  );
}
