import { optionsOf } from '#client/ui/select.tsx';
import type { TerrainSurface } from '#content/documents/terrainGrid.ts';
import { bind } from '#studio/shared/forms/bind.ts';
import { NumberField, SelectField, SliderField } from '#studio/shared/forms/fields.tsx';
import { Note } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { footprint, wantedSize } from '../editing/terrainActions.ts';
import type { LandFields, PanelProps } from '../mapWorkshop.ts';
import type { Brush } from '../tools/brushStroke.ts';

const BRUSHES: Readonly<Record<Brush, string>> = {
  extend: 'Draw / extend land',
  raise: 'Raise rounded hill',
  lower: 'Lower / depression',
  flatten: 'Flatten to height',
  smooth: 'Smooth',
  ramp: 'Ramp along X',
  paint: 'Paint texture',
  water: 'Place water region',
};
const SURFACES: Readonly<Record<TerrainSurface, string>> = {
  plain: 'Solid color (original)',
  grass: 'Grass',
  sand: 'Sand',
  dirt: 'Dirt',
  rock: 'Rock',
  snow: 'Snow',
};
const EDGES: Readonly<Record<LandFields['edge'], string>> = {
  all: 'All sides',
  west: 'West (-X)',
  east: 'East (+X)',
  north: 'North (-Z)',
  south: 'South (+Z)',
};

export function TerrainSettings({ workshop }: PanelProps) {
  const brush = bind(workshop, workshop.tools.terrain.settings);
  const land = bind(workshop, workshop.land);
  const { width, length } = footprint(workshop);
  const size = (side: 'width' | 'length') => ({
    value: wantedSize(workshop)[side],
    onChange(metres: number): void {
      workshop.land.typedSize = { ...wantedSize(workshop), [side]: metres, document: workshop.document };
      workshop.redraw();
    },
  });
  return (
    <section id="terrain-settings" aria-label="Terrain tools">
      <div class="stack">
        <h2>Terrain tools</h2>
        <SelectField id="terrain-brush" label="Brush" options={optionsOf(BRUSHES)} {...brush('brush')} />
        <NumberField id="terrain-radius" label="Radius (meters)" min={1} max={128} {...brush('radius')} />
        <NumberField id="terrain-step" label="Strength per tick" min={0.01} max={10} {...brush('strength')} />
        <SliderField
          id="terrain-softness"
          label="Soft edge"
          min={0}
          max={1}
          step={0.05}
          {...brush('softness')}
        />
        <NumberField
          id="terrain-height"
          label="Target height / water level"
          step={0.25}
          {...brush('height')}
        />
        <h2>Surface and water</h2>
        <SelectField
          id="terrain-surface"
          label="Surface"
          options={optionsOf(SURFACES)}
          {...brush('surface')}
        />
        <NumberField
          id="terrain-texture-scale"
          label="Texture tile size (meters)"
          min={0.25}
          max={128}
          step={0.25}
          {...land('textureScale')}
        />
        <ActionButton do="terrain-surface" />
        <ActionButton do="water-clear" />
      </div>
      <div class="stack">
        <h2>Increase map size</h2>
        <Note id="terrain-footprint">{`Current walkable footprint: ${width.toFixed(1)} m wide × ${length.toFixed(1)} m long`}</Note>
        <NumberField id="terrain-width" label="Width X (meters)" min={1} step={1} {...size('width')} />
        <NumberField id="terrain-length" label="Length Z (meters)" min={1} step={1} {...size('length')} />
        <ActionButton do="terrain-size" />
        <Note>
          Adds flat land at Target height. Keeps existing terrain and objects fixed; extends east (+X) and
          south (+Z). Dimensions round up to whole terrain cells. To extend another direction, use the edge
          controls below or Extend land with the gun.
        </Note>
        <h2>Add land along an edge</h2>
        <SelectField id="terrain-edge" label="Edge" options={optionsOf(EDGES)} {...land('edge')} />
        <NumberField
          id="terrain-distance"
          label="Extra distance (meters)"
          min={1}
          max={256}
          {...land('distance')}
        />
        <ActionButton do="terrain-expand" />
      </div>
    </section>
  );
}
