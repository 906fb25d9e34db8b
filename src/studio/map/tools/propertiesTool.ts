import { Settings2 } from 'lucide';
import { select } from '../editing/selection.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { picked } from '../picking/aim.ts';
import { freeCursor, openToolMenu } from './cursor.ts';
import type { MapTool, Press } from './mapTool.ts';

/** Selects an object and opens its settings, unless the side panels already show them. */
export class PropertiesTool implements MapTool {
  readonly label = 'Properties';
  readonly icon = Settings2;
  readonly help = 'Click an object, then edit its settings in Properties.';
  readonly menuTitle = 'Properties';
  readonly menuPanels = ['library', 'properties'] as const;
  readonly edits = 'selection';
  readonly selects = true;
  readonly #workshop: MapWorkshop;

  constructor(workshop: MapWorkshop) {
    this.#workshop = workshop;
  }

  click({ shiftKey }: Press): void {
    const id = picked(this.#workshop);
    select(this.#workshop, id, shiftKey);
    if (id === undefined) return;
    if (this.#workshop.sidePanels) freeCursor();
    else openToolMenu(this.#workshop);
  }
}
