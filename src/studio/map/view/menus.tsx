import type { Menus } from '#studio/shared/page/menus.tsx';
import type { MapWorkshop } from '../mapWorkshop.ts';

export const mapMenus = (workshop: MapWorkshop): Menus => ({
  File: [
    'workspaces',
    '-',
    'new',
    'open',
    'source-content',
    'import-bsp',
    'import-report',
    'save',
    'save-as',
    '-',
    <button key="bundle" type="button" disabled title="Portable bundles arrive in a later milestone">
      Export playable bundle…
    </button>,
    'lighting',
  ],
  Edit: ['undo', 'redo', '-', 'duplicate', 'group', 'ungroup', 'rotate-left', 'rotate-right', 'remove'],
  View: ['cycle-movement', '-', 'walk', 'fly', 'noclip', 'focus', 'grid', 'panels'],
  Tools: ['tool-menu'],
  Test: [<ModeList key="mode" workshop={workshop} />, 'play', 'stop'],
  Help: ['help'],
});

const ModeList = ({ workshop }: { readonly workshop: MapWorkshop }) => (
  <label class="field">
    <span>Game mode</span>
    <select
      id="test-mode"
      aria-label="Playtest game mode"
      disabled={workshop.testing || workshop.working}
      value={workshop.playtestMode}
      onChange={({ currentTarget: { value } }) =>
        void workshop.report(() => Object.assign(workshop, { playtestMode: value }))
      }
    >
      {workshop.playtestModes.map(({ id, label, missing }) => {
        const isReady = missing.length === 0;
        return (
          <option
            key={id}
            value={id}
            disabled={!isReady}
            title={isReady ? undefined : `Missing: ${missing.join(', ')}`}
          >
            {isReady ? label : `${label} (needs setup)`}
          </option>
        );
      })}
    </select>
  </label>
);
