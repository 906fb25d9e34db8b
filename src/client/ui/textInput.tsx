import type { TargetedKeyboardEvent } from 'preact';
import { useState } from 'preact/hooks';
import type { ControlProps } from './controlProps.ts';

/**
 * Input attributes that keep typed text as a draft, so that a re-render doesn't wipe it or move the caret. Enter and blur
 * commit the draft; Escape discards it.
 */
function useDraft(value: string, commit: (text: string) => void) {
  const [draft, setDraft] = useState<string>();
  function finish(): void {
    setDraft(undefined);
    if (draft !== undefined && draft !== value) commit(draft);
  }
  return {
    value: draft ?? value,
    onInput: (event: { currentTarget: HTMLInputElement }) => setDraft(event.currentTarget.value),
    onBlur: finish,
    onKeyDown(event: TargetedKeyboardEvent<HTMLInputElement>) {
      if (draft === undefined || event.isComposing) return;
      if (event.key === 'Enter') finish();
      if (event.key === 'Escape') {
        // This Escape only discards the draft; it doesn't also close a dialog or screen.
        event.preventDefault();
        event.stopPropagation();
        setDraft(undefined);
      }
    },
  };
}

export interface TextInputProps extends ControlProps<string> {
  readonly placeholder?: string;
  readonly maxLength?: number;
}

export function TextInput({ value, onChange, ...attributes }: TextInputProps) {
  return (
    <input type="text" spellcheck={false} autocomplete="off" {...attributes} {...useDraft(value, onChange)} />
  );
}

export interface NumberInputProps extends ControlProps<number> {
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
  /** Committed in place of text that is no number. */
  readonly fallback?: number;
  /** `min` and `max` bound only the arrow keys, not what is typed. */
  readonly unclamped?: boolean;
}

/** Commits finite numbers only, clamped to the range; anything else restores the last value. NaN shows as empty. */
export function NumberInput({ value, onChange, step, fallback, unclamped, ...attributes }: NumberInputProps) {
  const { min = -Infinity, max = Infinity } = unclamped ? {} : attributes;
  // Without the rounding noise of stepped values.
  const shown = Number.isNaN(value) ? '' : String(Number(value.toPrecision(15)));
  const draft = useDraft(shown, (text) => {
    const typed = Number.parseFloat(text);
    if (Number.isFinite(typed)) onChange(Math.min(max, Math.max(min, typed)));
    else if (fallback !== undefined) onChange(fallback);
  });
  return <input type="number" step={step ?? 'any'} {...attributes} {...draft} />;
}
