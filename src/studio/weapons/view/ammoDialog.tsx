// The form is the browser's own: it holds the typed values and checks their constraints.
import { useRef, useState } from 'preact/hooks';
import { takeDecimalComma } from '#client/ui/decimalComma.ts';
import { Dialog } from '#client/ui/dialog.tsx';
import { Field } from '#client/ui/field.tsx';
import { optionsOf } from '#client/ui/select.tsx';
import { SelectField } from '#studio/shared/forms/fields.tsx';
import { ExportedId, Note } from '#studio/shared/forms/panels.tsx';
import { useFormDraft } from '#studio/shared/page/useDraft.ts';
import { type AmmoNumber, ammoForm, saveAmmo } from '../editing/ammo.ts';
import type { PanelProps } from './controls.tsx';

const BEHAVIORS = { bullet: 'Bullet / instant hit', rocket: 'Physical explosive projectile' };
const NUMBERS: readonly (readonly [name: AmmoNumber, label: string, min: number])[] = [
  ['maxDamage', 'Maximum damage', 0],
  ['minDamage', 'Minimum damage', 0],
  ['fullDamageRange', 'Full damage through (m)', 0],
  ['minDamageRange', 'Minimum damage at (m)', 0],
  ['speed', 'Projectile speed (m/s)', 0.01],
  ['gravity', 'Gravity (m/s²)', 0],
  ['splashDamage', 'Explosion damage', 0],
  ['radius', 'Explosion radius (m)', 0.01],
];

export function AmmoDialog({
  workshop,
  id,
  error,
}: PanelProps & { readonly id?: string; readonly error: string }) {
  const [opened] = useState(() => ammoForm(workshop.project, id));
  const [behavior, setBehavior] = useState(opened.behavior);
  const form = useRef<HTMLFormElement>(null);
  useFormDraft(workshop.page.drafts, form, 'the ammunition type', () => workshop.ammoDialog?.error);

  function close(): void {
    workshop.ammoDialog = undefined;
    workshop.page.redraw();
  }
  function onSubmit(event: Event & { readonly currentTarget: HTMLFormElement }): void {
    event.preventDefault();
    const typed = new FormData(event.currentTarget);
    const numbers = Object.fromEntries(NUMBERS.map(([name]) => [name, Number(typed.get(name))]));
    const texts = { id: id ?? String(typed.get('id')), name: String(typed.get('name')) };
    void workshop.page.report(() => saveAmmo(workshop, { ...opened, ...numbers, ...texts, behavior }));
  }

  /** Shows why the first refused value is refused in the dialog, instead of the browser's own bubble. */
  function onInvalid(event: Event & { readonly currentTarget: HTMLFormElement }): void {
    event.preventDefault();
    const input = event.currentTarget.querySelector<HTMLInputElement>('input:invalid');
    if (!input || event.target !== input) return;
    const reason = input.validity.patternMismatch ? input.title : input.validationMessage;
    workshop.ammoDialog = { id, error: `${input.labels?.[0]?.textContent}: ${reason}` };
    workshop.page.redraw();
    input.focus();
  }

  const actions = (
    <>
      <button type="button" id="cancel-ammo" onClick={close}>
        Cancel
      </button>
      <button type="submit" form="ammo-form" class="main">
        Save ammo type
      </button>
    </>
  );
  return (
    <Dialog title="Pack ammunition" class="ammo-dialog" onClose={close} actions={actions}>
      <form ref={form} id="ammo-form" class="stack" onSubmit={onSubmit} onInvalidCapture={onInvalid}>
        <Field label="ID">
          <input
            type="text"
            name="id"
            required
            pattern="[a-z][a-z0-9\-]{0,47}"
            spellcheck={false}
            disabled={id !== undefined}
            title={
              id
                ? 'A saved type keeps its ID'
                : 'Lowercase letters, numbers and hyphens, starting with a letter'
            }
            defaultValue={opened.id}
          />
        </Field>
        {id !== undefined && <ExportedId pack={workshop.project.id} id={id} />}
        <Field label="Name">
          <input type="text" name="name" required maxLength={100} defaultValue={opened.name} />
        </Field>
        <SelectField
          name="behavior"
          label="Behavior"
          options={optionsOf(BEHAVIORS)}
          value={behavior}
          onChange={setBehavior}
        />
        <div class="ammo-numbers">
          {NUMBERS.map(([name, label, min]) => (
            <Field key={name} label={label}>
              <input
                type="number"
                name={name}
                required
                min={min}
                step="any"
                defaultValue={opened[name]}
                onBeforeInput={takeDecimalComma}
              />
            </Field>
          ))}
        </div>
        <Note>
          Bullets use damage/range. For rockets, maximum damage is direct vehicle impact damage; explosions
          damage nearby targets. Custom guidance needs a scripted behavior extension.
        </Note>
        <p id="ammo-error" class="note error" role="alert">
          {error}
        </p>
      </form>
    </Dialog>
  );
}
