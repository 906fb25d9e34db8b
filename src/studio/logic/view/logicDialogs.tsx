import type { ComponentChildren } from 'preact';
import { useRef } from 'preact/hooks';
import { Dialog } from '#client/ui/dialog.tsx';
import { Field } from '#client/ui/field.tsx';
import { useFormDraft } from '#studio/shared/page/useDraft.ts';
import type { LogicWorkshop } from '../logicWorkshop.ts';

interface FormDialogProps {
  readonly workshop: LogicWorkshop;
  readonly id: string;
  readonly title: string;
  /** Receives a function that reads a control's trimmed value by its id. */
  onApply(read: (id: string) => string): void;
  readonly children: ComponentChildren;
}

function FormDialog({ workshop, id, title, onApply, children }: FormDialogProps) {
  const form = useRef<HTMLFormElement>(null);
  useFormDraft(workshop.page.drafts, form, `the dialog “${title}”`);
  const close = () => workshop.page.report(() => Object.assign(workshop, { dialog: undefined }));
  const submit = (event: Event): void => {
    event.preventDefault();
    const { elements } = event.currentTarget as HTMLFormElement;
    void workshop.page.report(() => {
      workshop.dialog = undefined;
      onApply((control) => (elements.namedItem(control) as HTMLInputElement).value.trim());
    });
  };
  const actions = (
    <>
      <button type="button" onClick={close}>
        Cancel
      </button>
      <button type="submit" class="main" form={`${id}-form`}>
        Apply
      </button>
    </>
  );
  return (
    <Dialog id={id} titleId={`${id}-title`} title={title} onClose={close} actions={actions}>
      <form ref={form} id={`${id}-form`} class="stack" onSubmit={submit}>
        {children}
      </form>
    </Dialog>
  );
}

const textField = (id: string, label: string, value: string, maxLength: number) => (
  <Field label={label}>
    <input
      type="text"
      autocomplete="off"
      {...{ id, maxLength }}
      defaultValue={value}
      onFocus={({ currentTarget }) => currentTarget.select()}
    />
  </Field>
);

export function LogicDialogs({ workshop }: { readonly workshop: LogicWorkshop }) {
  const { dialog, project } = workshop;
  if (!dialog) return null;
  if (dialog.kind === 'name') {
    const apply = (read: (id: string) => string) =>
      read('script-name-input') && dialog.apply(read('script-name-input'));
    return (
      <FormDialog workshop={workshop} id="script-name" title={dialog.title} onApply={apply}>
        {textField('script-name-input', 'Name', dialog.name, 64)}
      </FormDialog>
    );
  }
  const applySettings = (read: (id: string) => string): void => {
    const kind = read('logic-kind') === 'mode' ? 'mode' : 'addon';
    workshop.project = { ...workshop.project, name: read('logic-name'), id: read('logic-id'), kind };
    workshop.unsaved.mark();
  };
  return (
    <FormDialog workshop={workshop} id="logic-settings" title="Project settings" onApply={applySettings}>
      {textField('logic-name', 'Name', project.name, 100)}
      {textField('logic-id', 'Package ID', project.id, 64)}
      <Field label="Use as">
        <select id="logic-kind">
          <option value="addon">Addon</option>
          <option value="mode" selected={project.kind === 'mode'}>
            Game mode
          </option>
        </select>
      </Field>
    </FormDialog>
  );
}
