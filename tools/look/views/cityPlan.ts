import { MODELS } from '#content/stock/models.ts';
import { buildLayout } from '#simulation/map/city/cityLayout.ts';
import { furnishCity } from '#simulation/map/city/furnishCity.ts';
import { standInLibrary } from '#simulation/map/city/testing/standIns.ts';
import { Kit } from '#simulation/map/kit.ts';
import type { CityMapDefinition } from '#simulation/map/mapDefinition.ts';
import city from '../../../bundled/maps/city/city.js';
import type { View } from '../view.ts';

const css = (color: number) => `#${color.toString(16).padStart(6, '0')}`;

const view: View = {
  name: 'city-plan',
  size: [1700, 1500],
  async draw(canvas) {
    const paper = canvas.getContext('2d');
    if (!paper) throw new Error('This page cannot draw a plan');
    const MAP = city as unknown as CityMapDefinition;
    const layout = buildLayout(MAP);
    const { bounds, blocks, grid } = layout;
    const scale = Math.min(
      canvas.width / (bounds.maxX - bounds.minX + 40),
      canvas.height / (bounds.maxZ - bounds.minZ + 40),
    );
    paper.fillStyle = '#4f8fa8';
    paper.fillRect(0, 0, canvas.width, canvas.height);
    paper.scale(scale, scale);
    paper.translate(-bounds.minX + 20, -bounds.minZ + 20);
    const grounds = new Map(Object.values(MAP.blocks).map(({ name, ground }) => [name, ground ?? 0x5b8a3c]));
    grounds.set('road', MAP.road.ground).set('edge', MAP.edge.ground);
    for (let j = 0; j < grid.h; j++) {
      for (let i = 0; i < grid.w; i++) {
        const ground = grounds.get(grid.names[grid.ids[j * grid.w + i] ?? 0] ?? '');
        if (ground === undefined) continue;
        paper.fillStyle = css(ground);
        paper.fillRect(grid.centerX(i) - 1, grid.centerZ(j) - 1, 2.1, 2.1);
      }
    }
    const kit = new Kit(
      undefined,
      grid,
      { heightAt: (x, z) => (grid.is(x, z, 'sea') ? -2 : 2) },
      standInLibrary(),
    );
    furnishCity(kit, layout, MAP, MODELS);
    for (const solid of new Set([...kit.solidIndex.cells.values()].flat())) {
      const { cx, cz, yaw, halfLen, halfWid } = solid.rect;
      paper.save();
      paper.translate(cx, cz);
      paper.rotate(-yaw);
      paper.fillStyle =
        solid.maxY - solid.minY > 20 ? '#2b3a55' : solid.maxY - solid.minY > 5 ? '#7a4a3a' : '#333';
      paper.fillRect(-halfWid, -halfLen, halfWid * 2, halfLen * 2);
      paper.restore();
    }
    for (const { rect } of kit.platforms) {
      paper.fillStyle = '#8f6a42';
      paper.save();
      paper.translate(rect.cx, rect.cz);
      paper.rotate(-rect.yaw);
      paper.fillRect(-rect.halfWid, -rect.halfLen, rect.halfWid * 2, rect.halfLen * 2);
      paper.restore();
    }
    const dot = (x: number, z: number, r: number, color: string) => {
      paper.fillStyle = color;
      paper.beginPath();
      paper.arc(x, z, r, 0, 7);
      paper.fill();
    };
    for (const { x, z } of kit.interest) dot(x, z, 1, '#ffd84a');
    for (const { x, z } of kit.spawns) dot(x, z, 1, '#ff5a3c');
    for (const { x, z } of kit.lamps) dot(x, z, 0.6, '#fff');
    for (const { x, z } of kit.boatSpots) dot(x, z, 2, '#d22');
    for (const [name, spots] of kit.anchors) {
      if (['helipad', 'tankPark', 'runway', 'pier'].includes(name))
        for (const { x, z } of spots) dot(x, z, 1.6, '#b0f');
    }
    paper.fillStyle = '#000';
    paper.font = '7px sans-serif';
    paper.textAlign = 'center';
    for (const { cx, cz, name } of blocks) paper.fillText(name, cx, cz);
  },
};
export default view;
