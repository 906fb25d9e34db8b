import { optionsOf } from '#client/ui/select.tsx';
import type { WeaponPreset } from '#content/definitions/weapons/weaponDefinition.ts';
import type { AuthoredGun } from '#content/projects/weapons/weaponProject.ts';
import { textOf } from '#core/plainData.ts';
import { NumberField, SelectField, TextField } from '#studio/shared/forms/fields.tsx';
import { ExportedId, Note, Section } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { SidePanel } from '#studio/shared/page/frame.tsx';
import { numberOf } from '#studio/shared/project/draftValues.ts';
import { ammoChoices, setAmmo } from '../editing/ammo.ts';
import { setFireRate, setPreset } from '../editing/settings.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { AimStep } from './aimStep.tsx';
import { Actions, edits, type PanelProps } from './controls.tsx';
import { FitStep, SizeStep } from './modelSteps.tsx';
import { PointsStep } from './pointsStep.tsx';

const PRESETS: Readonly<Record<WeaponPreset, string>> = {
  pistol: 'Pistol',
  rifle: 'Rifle',
  launcher: 'Launcher',
};

const gunSetter = <Key extends keyof AuthoredGun>(workshop: WeaponWorkshop, key: Key) =>
  edits(workshop, (_, value: AuthoredGun[Key]) =>
    workshop.change(({ definition }) => {
      definition[key] = value;
    }),
  );

function FiringStep({ workshop }: PanelProps) {
  const { definition } = workshop.current;
  const number = (key: 'magazine' | 'reloadTime' | 'range' | 'spread' | 'recoil') => ({
    value: numberOf(definition[key]),
    onChange: gunSetter(workshop, key),
  });
  return (
    <Section title="5. Ammunition and firing">
      <SelectField
        id="ammo"
        label="Ammo"
        options={ammoChoices(workshop.project)}
        value={textOf(definition.ammo)}
        onChange={edits(workshop, setAmmo)}
      />
      <Actions names={['new-ammo', 'edit-ammo']} />
      <NumberField id="magazine" label="Magazine" min={1} max={1000} {...number('magazine')} />
      <NumberField
        id="rpm"
        label="Fire rate (shots/min)"
        min={1}
        max={6000}
        value={Math.round(60 / numberOf(definition.fireInterval))}
        onChange={edits(workshop, setFireRate)}
      />
      <NumberField id="reload-time" label="Reload (seconds)" min={0.1} step={0.1} {...number('reloadTime')} />
      <NumberField id="range" label="Range (meters)" min={1} {...number('range')} />
      <NumberField id="spread" label="Shot inaccuracy" min={0} step={0.001} {...number('spread')} />
      <NumberField id="recoil" label="Kick when firing" min={0} step={0.001} {...number('recoil')} />
    </Section>
  );
}

export function PropertiesPanel({ workshop }: PanelProps) {
  const { id, definition } = workshop.current;
  return (
    <SidePanel side="right" label="Weapon properties">
      <h2>Selected weapon</h2>
      <Note>Name your weapon, choose its ammunition, then set how it shoots.</Note>
      <TextField
        id="weapon-id"
        label="Weapon ID"
        value={id}
        onChange={edits(workshop, (_, typed) =>
          workshop.change((entry) => Object.assign(entry, { id: typed })),
        )}
      />
      <ExportedId pack={workshop.project.id} id={id} />
      <TextField
        id="weapon-name"
        label="Name"
        value={textOf(definition.name)}
        onChange={gunSetter(workshop, 'name')}
      />
      <SelectField
        id="preset"
        label="How the weapon is held"
        options={optionsOf(PRESETS)}
        value={definition.weapon.preset}
        onChange={edits(workshop, setPreset)}
      />
      <SizeStep workshop={workshop} />
      <FitStep workshop={workshop} />
      <PointsStep workshop={workshop} />
      <AimStep workshop={workshop} />
      <FiringStep workshop={workshop} />
      <Section id="weapon-custom-logic" title="6. Custom logic">
        <Note>Space for this weapon’s future code-block editor.</Note>
        <section id="weapon-code-block-panel" aria-label="Future code-block panel">
          Code blocks · Coming later
        </section>
      </Section>
      <ActionButton do="test" class="main">
        Enter test room: play with this weapon
      </ActionButton>
      <Note>Move, aim, fire and reload against a practice dummy. Your edits stay unchanged.</Note>
    </SidePanel>
  );
}
