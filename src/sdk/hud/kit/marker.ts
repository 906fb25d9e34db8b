import { misspellingCheck } from '#content/packages/reportMistake.ts';
import { recordKeys } from '#core/plainData.ts';
import { addElement } from '../elements.ts';
import type { WorldPoint } from '../modeView.ts';
import { setHidden, setStyle, setText } from '../pageWrites.ts';
import { assertAlive, type KitContext, ownCleanUp } from './kitContext.ts';

export interface MarkerOptions {
  readonly at: WorldPoint;
  readonly label?: string;
  /** Metres above the point; defaults to 0. */
  readonly height?: number;
  readonly hidden?: boolean;
  /** Appends the distance to the label. */
  readonly distance?: boolean;
}

const MARKER_FIELDS = recordKeys<keyof MarkerOptions>({
  at: true,
  label: true,
  height: true,
  hidden: true,
  distance: true,
});

/** A label over a world point. Update it every frame. */
export interface Marker {
  readonly element: HTMLElement;
  update(options: MarkerOptions): void;
  destroy(): void;
}

export function createMarker(kit: KitContext, initial: Partial<MarkerOptions>): Marker {
  const element = addElement(kit.layout.root, 'div', 'zb-ui-marker');
  setHidden(element, true);
  const checkNames = misspellingCheck('ui.marker', MARKER_FIELDS);
  let isDestroyed = false;
  const marker: Marker = Object.freeze({
    element,
    update(options: MarkerOptions) {
      const { at, label = '', height = 0, hidden = false, distance = false } = options;
      checkNames(options);
      assertAlive(kit);
      if (isDestroyed) throw new Error('Marker destroyed');
      const point = kit.owner.view.project(at, { height });
      setText(element, distance && point ? `${label} · ${point.distance} m` : label);
      setHidden(element, hidden || !point?.visible);
      if (hidden || !point?.visible) return;
      setStyle(element, 'left', `${point.x.toFixed(2)}%`);
      setStyle(element, 'top', `${point.y.toFixed(2)}%`);
    },
    destroy: ownCleanUp(kit, () => {
      isDestroyed = true;
      element.remove();
    }),
  });
  checkNames(initial);
  if (initial.at) marker.update({ ...initial, at: initial.at });
  return marker;
}
