import type { HudOverlayEntry } from '#content/definitions/ui/hudStatus.ts';
import { addElement } from '#sdk/hud/elements.ts';
import { setHidden, setText } from '#sdk/hud/pageWrites.ts';

export interface HudOverlayView {
  update(state?: Partial<HudOverlayEntry>): void;
  destroy(): void;
}

/** Draws a notice line and a choice menu. */
export function mountHudOverlay(
  root: HTMLElement,
  pick: (token: string, index: number) => void,
): HudOverlayView {
  const overlay = addElement(root, 'div', 'zb-hud-overlay');
  const noticeLine = addElement(overlay, 'div', 'zb-hud-notice', { role: 'status' });
  const menu = addElement(overlay, 'div', 'zb-hud-choice', { role: 'group' });
  let shownToken: string | undefined;
  const view: HudOverlayView = {
    update({ notice, choice } = {}) {
      setText(noticeLine, notice);
      setHidden(noticeLine, !notice);
      setHidden(menu, !choice);
      if (choice?.token === shownToken) return;
      shownToken = choice?.token;
      if (!choice) return;
      const { token, title, labels } = choice;
      menu.ariaLabel = title;
      menu.replaceChildren();
      addElement(menu, 'b', '', { textContent: title });
      labels.forEach((textContent, index) => {
        addElement(menu, 'button', '', { type: 'button', textContent, onclick: () => pick(token, index) });
      });
    },
    destroy: () => overlay.remove(),
  };
  view.update();
  return view;
}
