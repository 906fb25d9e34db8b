import { CheckField } from '#studio/shared/forms/fields.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import type { VehicleTestRoom } from '../testRoom/vehicleTestRoom.ts';
import { type PanelProps, selects } from './controls.ts';

export function ViewportOverlays({
  workshop,
  testRoom,
}: PanelProps & { readonly testRoom: VehicleTestRoom }) {
  const { session } = testRoom;
  const isDead = session.respawnState() !== undefined;
  return (
    <>
      <p id="vehicle-preview-label" class="viewport-label top">
        {session.running
          ? 'Click to play · F enter / exit · C view · Esc release mouse / return to editing'
          : 'Drag to orbit · wheel to zoom'}
      </p>
      <div id="vehicle-preview-tools" class="viewport-tools bottom" hidden={session.running}>
        <ActionButton do="fit" />
        <CheckField
          id="vehicle-show-rig"
          label="Show configuration points"
          value={workshop.showRig}
          onChange={selects(workshop, (showRig) => Object.assign(workshop, { showRig }))}
        />
        <ActionButton do="test" class="main">
          Test vehicle
        </ActionButton>
      </div>
      <div id="vehicle-test-tools" class="viewport-tools bottom" hidden={!session.running}>
        <ActionButton do="stop">Editing</ActionButton>
        <ActionButton do="reset-test" />
        <ActionButton do="enter-test" class={isDead ? '' : 'main'} />
        <ActionButton do="respawn-player" class="main" hidden={!isDead} />
        <span id="vehicle-test-info">{testRoom.readout}</span>
      </div>
    </>
  );
}
