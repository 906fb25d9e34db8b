// What lies over the 3D view: captions, the preview's tools, and the test room's.
import { optionsOf } from '#client/ui/select.tsx';
import { bind } from '#studio/shared/forms/bind.ts';
import { CheckField, NumberField, SelectField } from '#studio/shared/forms/fields.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { DUMMY_DISTANCE_RANGE } from '#studio/shared/testRoom/weaponTestMode.ts';
import { setPreviewView, viewCaptions } from '../editing/heldViews.ts';
import { weaponTestControlsText } from '../testRoom/testControls.ts';
import type { WeaponTestRoom } from '../testRoom/weaponTestRoom.ts';
import type { PreviewView } from '../weaponWorkshop.ts';
import { edits, type PanelProps } from './controls.tsx';

type OverlayProps = PanelProps & { readonly testRoom: WeaponTestRoom };

const VIEWS: Readonly<Record<PreviewView, string>> = {
  orbit: 'Editor camera: orbit around gun',
  hip: 'Held preview: normal hold',
  ads: 'Held preview: aiming down sights',
};

function TestTools({ workshop, testRoom }: OverlayProps) {
  const { page } = workshop;
  function setNoSpread(noSpread: boolean): void {
    testRoom.noSpread = noSpread;
    page.note(
      noSpread
        ? 'Alignment preview disables spread and recoil in this test only.'
        : 'Testing configured spread and recoil.',
    );
  }
  function setDummyDistance(metres: number): void {
    testRoom.dummyDistance = metres;
    void page.run('reset-dummy');
  }
  return (
    <div id="weapon-test-tools" class="viewport-tools bottom" hidden={!testRoom.world}>
      <ActionButton do="shoot" />
      <ActionButton do="reset-dummy" />
      <ActionButton do="reload" hint />
      <ActionButton do="refill" title="Add spare ammunition" />
      <ActionButton do="view" />
      <ActionButton do="stop" class="main">
        Editor
      </ActionButton>
      <span id="weapon-test-stats" title={weaponTestControlsText()}>
        {testRoom.world && testRoom.readout}
      </span>
      <CheckField
        id="weapon-aim"
        label="Aim"
        title="Aim without holding the right mouse button, for checking sight alignment"
        {...bind(workshop.page, testRoom)('keepAiming')}
      />
      <CheckField
        id="alignment"
        label="No spread / recoil"
        value={testRoom.noSpread}
        onChange={setNoSpread}
      />
      <NumberField
        id="dummy-distance"
        label="Dummy (m)"
        min={DUMMY_DISTANCE_RANGE[0]}
        max={DUMMY_DISTANCE_RANGE[1]}
        value={testRoom.dummyDistance}
        onChange={setDummyDistance}
      />
    </div>
  );
}

export function ViewportOverlays({ workshop, testRoom }: OverlayProps) {
  const { label, help } = viewCaptions(workshop);
  const isTesting = testRoom.world !== undefined;
  return (
    <>
      <div class="weapon-view-header">
        <p id="weapon-view-label" class="viewport-label">
          {isTesting ? testRoom.label : label}
        </p>
        <div id="weapon-preview-tools" class="viewport-tools" hidden={isTesting}>
          <CheckField id="show-hands" label="Show hands" {...bind(workshop.page, workshop)('showHands')} />
          <SelectField
            id="preview-view"
            label="View"
            options={optionsOf(VIEWS)}
            value={workshop.view}
            onChange={edits(workshop, setPreviewView)}
          />
          <ActionButton do="fit" noIcon />
        </div>
      </div>
      <div id="weapon-crosshair" aria-hidden="true" hidden={!isTesting && workshop.view === 'orbit'}>
        +
      </div>
      <TestTools workshop={workshop} testRoom={testRoom} />
      <p id="weapon-help" class="viewport-label bottom" hidden={isTesting}>
        {help}
      </p>
    </>
  );
}
