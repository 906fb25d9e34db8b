import { buildLayout } from '#simulation/map/city/cityLayout.ts';
import type { CityMapDefinition } from '#simulation/map/mapDefinition.ts';
import city from '../../../bundled/maps/city/city.js';
import type { View } from '../view.ts';

const css = (color: number) => `#${color.toString(16).padStart(6, '0')}`;

const view: View = {
  name: 'city-plan',
  size: [1400, 1200],
  async draw(canvas) {
    const paper = canvas.getContext('2d');
    if (!paper) throw new Error('This page cannot draw a plan');
    const MAP: CityMapDefinition = city;
    const { bounds, blocks, roads, T } = buildLayout(MAP);
    const scale = Math.min(
      canvas.width / (bounds.maxX - bounds.minX),
      canvas.height / (bounds.maxZ - bounds.minZ),
    );
    paper.fillStyle = '#4f8fa8';
    paper.fillRect(0, 0, canvas.width, canvas.height);
    paper.scale(scale, scale);
    paper.translate(-bounds.minX, -bounds.minZ);
    for (const { x0, x1, z0, z1, def, cx, cz, name } of blocks) {
      paper.fillStyle = css(def.ground ?? 0x5b8a3c);
      paper.fillRect(x0, z0, x1 - x0, z1 - z0);
      paper.fillStyle = '#000';
      paper.font = '8px sans-serif';
      paper.textAlign = 'center';
      paper.fillText(name, cx, cz);
    }
    paper.fillStyle = css(MAP.road.ground);
    for (const { x, z } of roads) paper.fillRect(x - T / 2, z - T / 2, T, T);
  },
};
export default view;
