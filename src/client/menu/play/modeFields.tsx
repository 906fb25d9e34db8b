import { CHARACTER_MODELS } from '#content/characters/characterModels.ts';
import type { PlayerField } from '#content/definitions/session/playerFields.ts';
import type { SessionField } from '#content/definitions/session/sessionField.ts';
import { modeValues, sessionFields } from '#content/definitions/session/sessionSettings.ts';
import { Checkbox } from '../../ui/checkbox.tsx';
import { Field } from '../../ui/field.tsx';
import { Select, ValueSelect } from '../../ui/select.tsx';
import { NumberInput, TextInput } from '../../ui/textInput.tsx';
import type { MenuProps } from '../menuState.ts';
import { guarded, Note } from '../pageParts.tsx';
import {
  choose,
  chosenMode,
  launcherPlayerFields,
  playerChoices,
  sessionValues,
  setPlayerChoices,
  setSessionValues,
} from './playSetup.ts';

const MAX_ID_LENGTH = 64;

/** The chosen mode's player fields and session fields, and the player's model. */
export const ModeFields = ({ menu }: MenuProps) =>
  guarded(() => {
    const Mode = chosenMode(menu);
    const fields = sessionFields(Mode);
    const [choices, values, defaults] = [playerChoices(menu), sessionValues(menu), modeValues(Mode)];
    const models = Object.keys(CHARACTER_MODELS).map((id) => ({ value: id, label: id }));
    return (
      <>
        <div class="launcher-fields">
          {launcherPlayerFields(menu).map((field) => (
            <Field key={field.id} label={field.label ?? field.id}>
              {control(field, choices[field.id], 0, (value) => setPlayerChoices(menu, { [field.id]: value }))}
            </Field>
          ))}
          {fields.map((field) => (
            <Field key={`session ${field.id}`} label={field.label ?? field.id}>
              {control(sessionControl(field), values[field.id], Number(defaults[field.id]), (value) =>
                setSessionValues(menu, { [field.id]: value }),
              )}
            </Field>
          ))}
          <Field label="Your player model">
            <Select
              options={[{ value: '', label: 'Role default' }, ...models]}
              value={menu.playerModel}
              onChange={(playerModel) => choose(menu, { playerModel })}
            />
          </Field>
        </div>
        <Note>Your model choice also travels with server joins. The server can require role models.</Note>
        {fields.length === 0 && (
          <Note>This mode uses its default rules. Spawn and build from the in-game menu.</Note>
        )}
      </>
    );
  });

interface ControlRules extends Pick<SessionField, 'min' | 'max' | 'step'> {
  readonly type: PlayerField['type'];
  readonly options?: readonly { readonly value: unknown; readonly label?: string }[];
}

const sessionControl = (field: SessionField): ControlRules => ({
  ...field,
  type: field.type === 'boolean' || field.type === 'select' ? field.type : 'number',
});

/** @param fallback what an emptied number field counts as */
function control(rules: ControlRules, value: unknown, fallback: number, onChange: (value: unknown) => void) {
  const { type, options = [], min, max, step = 1 } = rules;
  if (type === 'boolean') return <Checkbox value={value === true} onChange={onChange} />;
  if (type === 'id')
    return <TextInput value={String(value ?? '')} maxLength={MAX_ID_LENGTH} onChange={onChange} />;
  if (type === 'number')
    return <NumberInput {...{ min, max, step, fallback, onChange }} value={Number(value)} />;
  const labelled = options.map((option) => ({
    value: option.value,
    label: option.label ?? String(option.value),
  }));
  return <ValueSelect options={labelled} value={value} onChange={onChange} />;
}
