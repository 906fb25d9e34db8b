import { packagePlan } from '#content/packages/packagePlan.ts';
import type { PackageManifest } from '#game/packages/packageManifest.ts';
import { Checkbox } from '../../ui/checkbox.tsx';
import type { MenuProps } from '../menuState.ts';
import { guarded, Note } from '../pageParts.tsx';
import { chosenMode, switchSystem } from '../play/playSetup.ts';
import { AboutPackage } from './aboutPackage.tsx';

/** One card for each working addon, with the switches of its optional systems. */
export const PackageList = ({ menu }: MenuProps) =>
  guarded(() => {
    const { packages } = menu.world;
    const { required } = packagePlan(packages, chosenMode(menu));
    const addons = [...packages.packages.values()].filter(({ id }) => !packages.failed.has(id));
    if (addons.length === 0) return <Note>No addons are installed. Copy one into the game and restart.</Note>;
    return (
      <div class="launcher-cards">
        {addons.map((addon) => (
          <AddonCard key={addon.id} menu={menu} addon={addon} isRequired={required.has(addon.id)} />
        ))}
      </div>
    );
  });

interface CardProps extends MenuProps {
  readonly addon: PackageManifest;
  readonly isRequired: boolean;
}

function AddonCard({ menu, addon, isRequired }: CardProps) {
  const { id, label, version, about, requires = [] } = addon;
  const systems = [...menu.world.packages.systemDefs]
    .filter(([, { pkg, def }]) => !isRequired && pkg === id && !def.autoStart)
    .map(([system]) => system);
  return (
    <article class="package-card">
      <header>
        <h3>{String(label ?? id)}</h3>
        <small>{`v${version} · ${isRequired ? 'Required / built in' : 'Installed'}`}</small>
      </header>
      <p>{String(about || 'Installed package')}</p>
      <AboutPackage manifest={addon.packageManifest} legacy={addon} />
      {requires.length > 0 && <small>{`Dependencies: ${requires.join(', ')}`}</small>}
      <footer>
        {systems.length === 0 && (
          <Switch
            label={
              isRequired
                ? 'Enabled — required by this session'
                : 'Content installed — unloading is not available'
            }
            value
          />
        )}
        {systems.map((system) => (
          <Switch
            key={system}
            label={`Enable ${system} gameplay system`}
            value={menu.optional.includes(system)}
            onChange={(isOn) => switchSystem(menu, system, isOn)}
          />
        ))}
      </footer>
    </article>
  );
}

interface SwitchProps {
  readonly label: string;
  readonly value: boolean;
  /** Without it the switch is disabled. */
  readonly onChange?: (isOn: boolean) => void;
}

const Switch = ({ label, value, onChange }: SwitchProps) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: `Checkbox` is the control.
  <label>
    <Checkbox value={value} disabled={!onChange} onChange={(isOn) => onChange?.(isOn)} />
    {label}
  </label>
);
