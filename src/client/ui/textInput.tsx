import type { TargetedKeyboardEvent } from 'preact';
import { useState } from 'preact/hooks';
import { clamp } from '#core/math.ts';
import type { ControlProps } from './controlProps.ts';
import { takeDecimalComma } from './decimalComma.ts';

/**
 * Input attributes that keep typed text as a draft, so that a re-render doesn't wipe it or move the caret. Enter and blur
 * commit the draft; Escape discards it. With `step`, the up and down arrows commit at once.
 */
function useDraft(
  value: string,
  commit: (text: string) => void,
  step?: (text: string, direction: 1 | -1) => string,
) {
  const [draft, setDraft] = useState<string>();
  function finish(text = draft): void {
    setDraft(undefined);
    if (text !== undefined && text !== value) commit(text);
  }
  return {
    value: draft ?? value,
    /** What is committed. */
    defaultValue: value,
    onInput({ currentTarget }: { currentTarget: HTMLInputElement }) {
      // The browser's undo also changes a field that was left, where no blur follows.
      if (document.activeElement === currentTarget) setDraft(currentTarget.value);
      else finish(currentTarget.value);
    },
    onBlur: () => finish(),
    onKeyDown(event: TargetedKeyboardEvent<HTMLInputElement>) {
      if (step && (event.key === 'ArrowUp' || event.key === 'ArrowDown')) {
        event.preventDefault();
        finish(step(draft ?? value, event.key === 'ArrowUp' ? 1 : -1));
        return;
      }
      if (draft === undefined) return;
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

interface NumberInputProps extends ControlProps<number> {
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
  /** Committed in place of text that is no number. */
  readonly fallback?: number;
  /** `min` and `max` bound only the arrow keys, not what is typed. */
  readonly unclamped?: boolean;
}

/** Without the rounding noise of stepped values. */
const numberText = (value: number): string =>
  Number.isNaN(value) ? '' : String(Number(value.toPrecision(15)));

/** Commits finite numbers only, clamped to the range; anything else restores the last value. NaN shows as empty. */
export function NumberInput({ value, onChange, step, fallback, unclamped, ...attributes }: NumberInputProps) {
  const { min = -Infinity, max = Infinity } = unclamped ? {} : attributes;
  const commit = (text: string): void => {
    const typed = Number.parseFloat(text);
    if (Number.isFinite(typed)) onChange(clamp(typed, min, max));
    else if (fallback !== undefined) onChange(fallback);
  };
  // The browser would snap to steps counted from `min`: 1400 plus 50 would give 1401.
  const stepped = (text: string, direction: number): string => {
    const next = (Number.parseFloat(text) || 0) + direction * (step ?? 1);
    return numberText(clamp(next, attributes.min ?? -Infinity, attributes.max ?? Infinity));
  };
  const draft = useDraft(numberText(value), commit, stepped);
  return (
    <input type="number" step={step ?? 'any'} onBeforeInput={takeDecimalComma} {...attributes} {...draft} />
  );
}
