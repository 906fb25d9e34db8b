import { useLayoutEffect, useRef } from 'preact/hooks';
import { Field } from '../../ui/field.tsx';
import type { JoinForm, JoinValues } from './joinForm.ts';
import { MAX_NAME_LENGTH } from './recentServers.ts';

export function AddressForm({ form }: { readonly form: JoinForm }) {
  const { values, shown, isConnecting } = form;
  const element = useRef<HTMLFormElement>(null);
  useLayoutEffect(() => {
    if (!shown) return;
    element.current?.scrollIntoView({ block: 'nearest' });
    const field = element.current?.querySelector<HTMLInputElement>(`[name="${shown.focus}"]`);
    field?.focus();
    // Typing replaces the last address.
    field?.select();
  }, [shown]);
  // Every key press is stored at once, so a redraw can't wipe it.
  const bind = (name: keyof JoinValues) => ({
    name,
    value: values[name],
    onInput({ currentTarget }: { currentTarget: HTMLInputElement }) {
      values[name] = currentTarget.value;
    },
  });
  return (
    <form
      ref={element}
      class="launcher-section join-form"
      aria-labelledby="joinFormTitle"
      hidden={!shown}
      onSubmit={(event) => {
        event.preventDefault();
        void form.submit();
      }}
    >
      <h2 id="joinFormTitle">Connect by address</h2>
      <div class="control-row">
        <Field label="Server address (manual connection)">
          <input
            type="text"
            {...bind('address')}
            required
            maxLength={255}
            placeholder="host or host:port"
            autocomplete="off"
            spellcheck={false}
          />
        </Field>
        <Field label="Your name">
          <input
            type="text"
            {...bind('name')}
            maxLength={MAX_NAME_LENGTH}
            placeholder="Shown to other players"
            autocomplete="nickname"
          />
        </Field>
        <Field label="Password (if it has one)">
          <input type="password" {...bind('password')} maxLength={128} autocomplete="off" />
        </Field>
      </div>
      <footer>
        <button type="submit" class="main" disabled={isConnecting}>
          {isConnecting ? 'Connecting…' : 'Join'}
        </button>
        <p role="status">{form.status}</p>
      </footer>
    </form>
  );
}
