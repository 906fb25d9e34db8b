import { Check, type IconNode, Map as MapIcon, Play, Swords } from 'lucide';
import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import type { MapDefinition } from '#simulation/map/mapDefinition.ts';
import { Icon } from '../../ui/icon.tsx';
import { AboutPackage } from '../addons/aboutPackage.tsx';
import { PackageList } from '../addons/packageList.tsx';
import type { MenuProps } from '../menuState.ts';
import { canResume } from '../navigation.ts';
import { Heading, Section, Warning } from '../pageParts.tsx';
import { ModeFields } from './modeFields.tsx';
import { choose, compatibility, launch } from './playSetup.ts';

export function PlayPage({ menu }: MenuProps) {
  const { modes, maps } = menu;
  const Mode = modes[menu.mode];
  const map = maps[menu.map];
  return (
    <>
      <Heading
        title="Start a game"
        text="Configure a local session. Your mode settings are saved separately for each mode."
      />
      <div class="launcher-choices">
        <Section title="01 / Game mode">
          <fieldset class="launcher-cards" aria-label="Game mode">
            {Object.entries(modes).map(([mode, one]) => (
              <Choice
                key={mode}
                icon={Swords}
                label={one?.label ?? mode}
                about={one?.about}
                isChosen={mode === menu.mode}
                onChoose={() => choose(menu, { mode })}
              />
            ))}
          </fieldset>
          <AboutPackage key={menu.mode} manifest={Mode?.packageManifest} legacy={Mode} />
        </Section>
        <Section title="02 / Map">
          <fieldset class="launcher-cards" aria-label="Map">
            {Object.entries(maps).map(
              ([id, one]) => one && <MapChoice key={id} menu={menu} id={id} map={one} />,
            )}
          </fieldset>
          <AboutPackage
            key={menu.map}
            manifest={map?.packageManifest as CatalogRecord | undefined}
            legacy={map}
          />
        </Section>
      </div>
      <Section title="03 / Mode settings">
        <ModeFields key={menu.mode} menu={menu} />
      </Section>
      <Section
        title="04 / Addons"
        note="Required packages stay enabled. Optional switches activate installed gameplay systems; installed content remains available."
      >
        <PackageList menu={menu} />
      </Section>
      <LaunchArea menu={menu} summary={`${Mode?.label ?? menu.mode} / ${map?.label ?? menu.map}`} />
    </>
  );
}

interface ChoiceProps {
  readonly icon: IconNode;
  readonly label: string;
  readonly about: string | undefined;
  readonly status?: string;
  readonly disabledReason?: string;
  readonly isChosen: boolean;
  onChoose(): void;
}

const Choice = ({ icon, label, about, status, disabledReason, isChosen, onChoose }: ChoiceProps) => (
  <button
    type="button"
    class="launcher-choice"
    aria-pressed={isChosen}
    disabled={disabledReason !== undefined}
    title={disabledReason}
    onClick={onChoose}
  >
    <i>
      <Icon icon={isChosen ? Check : icon} />
    </i>
    <strong>{label}</strong>
    {about && <span>{about}</span>}
    {status && <small>{status}</small>}
  </button>
);

function MapChoice({ menu, id, map }: MenuProps & { readonly id: string; readonly map: MapDefinition }) {
  const { missing, verified } = compatibility(menu, id);
  const needs = missing.join(', ');
  let status = 'Compatibility checked on load';
  if (needs) status = `Needs: ${needs}`;
  else if (verified) status = 'Compatible · loaded';
  else if (map.menuFeatures) status = 'Compatible definition · checked again on load';
  return (
    <Choice
      icon={MapIcon}
      label={map.label}
      about={map.about}
      status={status}
      disabledReason={needs ? `This mode needs ${needs}` : undefined}
      isChosen={id === menu.map}
      onChoose={() => choose(menu, { map: id })}
    />
  );
}

function LaunchArea({ menu, summary }: MenuProps & { readonly summary: string }) {
  const missing = compatibility(menu).missing.join(', ');
  return (
    <footer class="launcher-launch">
      <div>
        <strong>{summary}</strong>
        <small>Local session · gameplay choices follow the selected mode’s rules.</small>
        {canResume(menu) && <small>The paused session ends when another game starts.</small>}
      </div>
      {missing && <Warning>{`Select another map: missing ${missing}.`}</Warning>}
      <button
        type="button"
        class="main"
        disabled={menu.starting || missing !== ''}
        onClick={() => launch(menu)}
      >
        <Icon icon={Play} />
        {menu.starting ? 'Starting…' : 'Start Game'}
      </button>
    </footer>
  );
}
