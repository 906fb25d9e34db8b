// The controls of the properties form. Each shows the form's value of its id, and records every key at once.
import { type ComponentChildren, createContext } from 'preact';
import { useContext } from 'preact/hooks';
import { Checkbox } from '#client/ui/checkbox.tsx';
import { takeDecimalComma } from '#client/ui/decimalComma.ts';
import { type Option, Select } from '#client/ui/select.tsx';
import { assert } from '#core/checks.ts';
import { disabledReason } from '../form/disabledFields.ts';
import { AXES, type CheckId, type TextId, type VectorPrefix } from '../form/objectForm.ts';
import type { ObjectWorkshop } from '../objectWorkshop.ts';

export interface PanelProps {
  readonly workshop: ObjectWorkshop;
}

/** A new value at every redraw, so that the controls are rendered again. */
export const FormContext = createContext<PanelProps | undefined>(undefined);

function useWorkshop(): ObjectWorkshop {
  const context = useContext(FormContext);
  assert(context, 'Form controls need a `FormContext`');
  return context.workshop;
}

interface InputProps {
  readonly id: TextId;
  /** They bound the arrow keys only. */
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
  readonly 'aria-label'?: string;
}

interface Labelled {
  readonly label: string;
}

const highlight = ({ highlighted }: ObjectWorkshop, id: string): string =>
  highlighted.includes(id) ? ' highlighted' : '';

function Input({ id, ...attributes }: InputProps & { readonly type: 'text' | 'number' | 'color' }) {
  const workshop = useWorkshop();
  const reason = disabledReason(id, workshop);
  return (
    <input
      {...(attributes as object)}
      id={id}
      value={workshop.form[id]}
      autocomplete="off"
      spellcheck={false}
      disabled={reason !== undefined}
      title={reason}
      onBeforeInput={attributes.type === 'number' ? takeDecimalComma : undefined}
      onInput={({ currentTarget }) => workshop.setFields({ [id]: currentTarget.value })}
    />
  );
}

function Row({
  id,
  label,
  kind,
  children,
}: Labelled & { id: TextId; kind: string; children: ComponentChildren }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is passed as the child.
    <label class={`field ${kind}${highlight(useWorkshop(), id)}`}>
      <span>{label}</span>
      <span class="field-control">{children}</span>
    </label>
  );
}

const inputRow =
  (type: 'text' | 'number' | 'color') =>
  ({ label, ...input }: Labelled & InputProps) => (
    <Row id={input.id} label={label} kind={`${type}-row`}>
      <Input type={type} {...input} />
    </Row>
  );

export const TextRow = inputRow('text');
export const NumberRow = inputRow('number');
export const ColorRow = inputRow('color');

interface SelectRowProps extends Labelled, Pick<InputProps, 'id'> {
  readonly options: readonly Option<string>[];
  /** Puts the label above the list, for options that are long. */
  readonly stacked?: boolean;
}

export function SelectRow({ id, label, options, stacked }: SelectRowProps) {
  const workshop = useWorkshop();
  const reason = disabledReason(id, workshop);
  return (
    <Row id={id} label={label} kind={stacked ? 'stacked' : 'select-row'}>
      <Select
        id={id}
        options={options}
        disabled={reason !== undefined}
        title={reason}
        value={workshop.form[id]}
        onChange={(value) => workshop.setFields({ [id]: value })}
      />
    </Row>
  );
}

export function CheckRow({ id, label }: Labelled & { readonly id: CheckId }) {
  const workshop = useWorkshop();
  const reason = disabledReason(id, workshop);
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: `Checkbox` is the control.
    <label class={`check-field${highlight(workshop, id)}`} title={reason}>
      <Checkbox
        id={id}
        disabled={reason !== undefined}
        value={workshop.form[id]}
        onChange={(value) => workshop.setFields({ [id]: value })}
      />
      {label}
    </label>
  );
}

export function VectorRow({
  prefix,
  label,
  ...stepper
}: Labelled & Omit<InputProps, 'id'> & { readonly prefix: VectorPrefix }) {
  return (
    <fieldset class={`vector-field${highlight(useWorkshop(), `${prefix}x`)}`}>
      <legend>{label}</legend>
      <div>
        {AXES.map((axis) => (
          <Input
            key={axis}
            type="number"
            id={`${prefix}${axis}`}
            aria-label={`${label}: ${axis.toUpperCase()}`}
            {...stepper}
          />
        ))}
      </div>
    </fieldset>
  );
}
