import type { Lifetime, Preset, ScreenDefinition } from './screenDefinition.ts';

/** Strings compare by value, objects by identity. */
export type ScreenOwner = string | object;
type Dismissible = boolean | (() => unknown);
export type FocusTarget = Pick<HTMLElement, 'isConnected' | 'focus'>;

export interface OpenOptions {
  readonly owner?: ScreenOwner;
  /** The screen to return to. Closing it closes this one too. */
  readonly parent?: ScreenHandle;
  readonly args?: unknown;
  /** The session that the caller belongs to. The screen doesn't open once that session has ended. */
  readonly session?: number;
  onClose?(reason: string): void;
  /** Returns true if it handled Back. */
  onBack?(): unknown;
  /** Overrides the definition's value. */
  readonly dismissible?: Dismissible;
  /** Receives the focus on closing. Defaults to the element focused on opening. */
  readonly focus?: FocusTarget;
  /** Set by the manager for an adapter's screen. */
  readonly adopted?: boolean;
}

/** The manager's record of one open screen. */
export interface ScreenEntry extends Omit<OpenOptions, 'parent'> {
  readonly key: number;
  readonly definition: ScreenDefinition;
  readonly parent: ScreenEntry | undefined;
  readonly session: number;
  readonly adopted: boolean;
  closed: boolean;
  readonly handle: ScreenHandle;
}

/** The caller's view of a screen. It stays valid after the screen closes. */
export interface ScreenHandle {
  readonly entry: ScreenEntry;
  readonly id: string;
  readonly key: number;
  readonly open: boolean;
  readonly args: unknown;
  /** Returns whether this call closed it. */
  close(reason?: string): boolean;
  inspect(): ScreenDescription;
}

/** Mirrors a screen that opens and closes by its own implementation. */
export interface ScreenAdapter {
  isOpen(): unknown;
  close(reason: string): void;
  /** Returns true if it handled Back. */
  onBack?(): unknown;
  readonly dismissible?: Dismissible;
  /** What the screen shows, if it can show several things, which Back closes one by one. */
  shown?(): unknown;
  readonly owner?: ScreenOwner;
}

export interface ScreenDescription {
  readonly id: string;
  readonly key: number;
  readonly preset: Preset;
  /** A string owner, or an owner object's class name. */
  readonly owner: string | undefined;
  readonly parent: string | undefined;
  readonly lifetime: Lifetime;
  readonly adopted: boolean;
  readonly open: boolean;
}

export interface BackResult {
  readonly handled: boolean;
  /** The screen that handled Back itself. */
  readonly screen?: string;
  readonly closed?: string;
  /** The screen that may not be dismissed. */
  readonly required?: ScreenHandle;
}

export function describeScreen(entry: ScreenEntry): ScreenDescription {
  const { key, owner, parent, adopted, closed, definition } = entry;
  const { id, preset, lifetime } = definition;
  const ownerName = typeof owner === 'string' ? owner : owner?.constructor?.name;
  return {
    id,
    key,
    preset,
    owner: ownerName,
    parent: parent?.definition.id,
    lifetime,
    adopted,
    open: !closed,
  };
}

/** Runs a screen's callback. A failure is logged and counts as no result. */
export function guarded<Result>(callback: () => Result): Result | undefined {
  try {
    return callback();
  } catch (failure) {
    console.error('Screen callback failed', failure);
    return undefined;
  }
}

export const isDismissible = (override: Dismissible | undefined, definition: ScreenDefinition): boolean =>
  typeof override === 'function' ? Boolean(guarded(override)) : (override ?? definition.dismissible);

export function restoreFocus({ focus, parent }: ScreenEntry): void {
  const target = [focus, parent?.focus].find((it) => it?.isConnected && typeof it.focus === 'function');
  guarded(() => target?.focus({ preventScroll: true }));
}
