import { input } from '#client/input/deviceInput.ts';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import type { ObjectTestRoom } from '../testRoom/objectTestRoom.ts';
import type { PanelProps } from './controls.tsx';

function viewLabel(testing: boolean): string {
  if (!testing) return 'OBJECT PREVIEW · drag to orbit · wheel to zoom';
  return `TEST ROOM · ${input.locked ? 'F to use · N to fly · Esc releases the mouse' : 'click to walk around'}`;
}

export function ViewportOverlays({ workshop, testRoom }: PanelProps & { readonly testRoom: ObjectTestRoom }) {
  const { testing, workflow } = workshop;
  const { actions, hints } = workflow.plan;
  return (
    <>
      <div class="object-captions">
        <p id="object-view-label" class="viewport-label">
          {viewLabel(testing)}
        </p>
        <p id="object-test-hint" class="viewport-label next-step" hidden={!testing || input.locked}>
          {hints.join(' ')}
        </p>
        <p id="object-live-state" class="viewport-label" role="status" hidden={!testing || !testRoom.readout}>
          {testRoom.readout}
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
    </>
  );
}
