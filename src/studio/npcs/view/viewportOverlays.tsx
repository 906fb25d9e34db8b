import { optionsOf } from '#client/ui/select.tsx';
import { bind } from '#studio/shared/forms/bind.ts';
import { CheckField, SelectField } from '#studio/shared/forms/fields.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { PREVIEW_ACTIONS } from '../preview/npcPreview.ts';
import type { NpcTestRoom } from '../testRoom/npcTestRoom.ts';
import type { PanelProps } from './controls.ts';

export function ViewportOverlays({ workshop, testRoom }: PanelProps & { readonly testRoom: NpcTestRoom }) {
  const { page, preview, current } = workshop;
  const { running } = testRoom.session;
  const actions = optionsOf(PREVIEW_ACTIONS).map((option) => ({
    ...option,
    disabled: !current.animations[option.value],
  }));
  return (
    <>
      <div class="npc-captions">
        <p id="npc-preview-label" class="viewport-label">
          {running
            ? 'Test room · click to play · Esc releases mouse / returns to editing'
            : 'Drag to orbit · wheel to zoom'}
        </p>
        <p class="viewport-label npc-reference" hidden={running}>
          Player height reference
        </p>
      </div>
      <div id="npc-preview-tools" class="viewport-tools bottom" hidden={running}>
        <SelectField
          id="npc-preview-action"
          label="Preview"
          options={actions}
          value={preview.action}
          onChange={(action) =>
            page.report(() => {
              preview.action = action;
              preview.play(current);
            })
          }
        />
        <ActionButton do="replay" />
        <CheckField
          id="npc-show-body"
          label="Show body and damage areas"
          {...bind(page, preview.bodyAreas)('visible')}
        />
        <ActionButton do="test" class="main">
          Test room
        </ActionButton>
      </div>
      <div id="npc-test-tools" class="viewport-tools bottom" hidden={!running}>
        <ActionButton do="stop">Editing</ActionButton>
        <ActionButton do="reset-test" />
        <ActionButton do="damage-test" />
        <ActionButton do="kill-test" />
        <ActionButton do="respawn-player" class="main" hidden={!testRoom.session.respawnState()} />
        <span id="npc-test-health">{testRoom.readout}</span>
      </div>
    </>
  );
}
