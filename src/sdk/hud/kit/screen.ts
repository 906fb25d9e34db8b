import type { OpenScreen } from '../hudHost.ts';
import { setClass, setHidden } from '../pageWrites.ts';
import { type KitContext, nextScreenId } from './kitContext.ts';

export type ScreenArgs = Readonly<Record<string, unknown>>;

export interface ScreenOptions {
  /** Namespaced, such as "mymode.shop". The mode opens the screen by this id with `game.screens.open`. */
  readonly id?: string;
  /** Shown only while the screen is open. */
  readonly element?: HTMLElement;
  /** Not called if the screen is already open. Put what changes while it is open into the mode's status. */
  onOpen?(args: ScreenArgs): void;
  onClose?(reason: string): void;
  /** Return true to handle Back and stay open. */
  onBack?(): unknown;
  /** The screen's settings: `preset`, `label`, `capture`, `lifetime` and so on. */
  readonly [setting: string]: unknown;
}

export interface ScreenController {
  readonly id: string;
  readonly isOpen: boolean;
  readonly handle: OpenScreen | null;
  open(args?: ScreenArgs): OpenScreen | null;
  close(reason?: string): boolean;
}

export function createScreen(kit: KitContext, options: ScreenOptions): ScreenController {
  const { screens } = kit;
  if (!screens) throw new Error('Screens are available in the game and Orrindel HUD');
  const { id: wantedId = nextScreenId('screen'), element, onOpen, onClose, onBack, ...settings } = options;
  const { id } = screens.define(wantedId, settings);
  let handle: OpenScreen | null = null;
  setHidden(element, true);
  setClass(element, 'zb-ui-screen', true);

  function handleClose(reason: string): void {
    handle = null;
    setHidden(element, true);
    onClose?.(reason);
  }

  return Object.freeze({
    id,
    get isOpen() {
      return handle !== null;
    },
    get handle() {
      return handle;
    },
    open(args: ScreenArgs = {}) {
      if (handle) return handle;
      const opened = screens.open(id, { owner: kit, args, onBack, onClose: handleClose });
      if (!opened) return null;
      handle = opened;
      setHidden(element, false);
      onOpen?.(args);
      return opened;
    },
    close: (reason = 'closed') => handle?.close(reason) ?? false,
  });
}
