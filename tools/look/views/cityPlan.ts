// The plan of the city: its districts and streets, what stands in them, and the spots that people and vehicles use.
import { MODELS } from '#content/stock/models.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import type { SpatialHash } from '#core/spatialHash.ts';
import { createCityMap, regionSettings } from '#simulation/map/city/cityMap.ts';
import { CITY, cityLibrary } from '../city.ts';
import type { View } from '../view.ts';

const SEA = '#4f8fa8';
const DECK = '#8f6a42';
const SPOTS = { interest: '#ffd84a', spawn: '#ff5a3c', lamp: '#ffffff', boat: '#d22222', feature: '#b000ff' };
const FEATURES = ['helipad', 'tankPark', 'runway', 'pier'];

const css = (color: number) => `#${color.toString(16).padStart(6, '0')}`;
const itemsOf = <Item>({ cells }: SpatialHash<Item>) => new Set([...cells.values()].flat());

function fillRect(paper: CanvasRenderingContext2D, rect: OrientedRect, color: string): void {
  paper.save();
  paper.translate(rect.cx, rect.cz);
  paper.rotate(-rect.yaw);
  paper.fillStyle = color;
  paper.fillRect(-rect.halfWid, -rect.halfLen, rect.halfWid * 2, rect.halfLen * 2);
  paper.restore();
}

function fillDots(
  paper: CanvasRenderingContext2D,
  spots: readonly { x: number; z: number }[],
  radius: number,
  color: string,
): void {
  paper.fillStyle = color;
  for (const { x, z } of spots) {
    paper.beginPath();
    paper.arc(x, z, radius, 0, 7);
    paper.fill();
  }
}

const view: View = {
  name: 'city-plan',
  size: [1600, 1400],
  async draw(canvas) {
    const paper = canvas.getContext('2d');
    if (!paper) throw new Error('This page cannot draw a plan');
    const map = await createCityMap(undefined, CITY, MODELS, undefined, { library: await cityLibrary() });
    const { bounds, grid, layout, solidIndex, colliderIndex, platformIndex, anchors } = map;
    paper.fillStyle = SEA;
    paper.fillRect(0, 0, canvas.width, canvas.height);
    const scale = Math.min(
      canvas.width / (bounds.maxX - bounds.minX),
      canvas.height / (bounds.maxZ - bounds.minZ),
    );
    paper.scale(scale, scale);
    paper.translate(-bounds.minX, -bounds.minZ);

    const grounds = regionSettings(CITY);
    const cell = CITY.cell;
    for (let j = 0; grid && j < grid.h; j++) {
      for (let i = 0; i < grid.w; i++) {
        const ground = grounds.get(grid.names[grid.ids[j * grid.w + i] ?? 0] ?? '')?.ground;
        if (ground === undefined) continue;
        paper.fillStyle = css(ground);
        paper.fillRect(grid.centerX(i) - cell / 2, grid.centerZ(j) - cell / 2, cell + 0.1, cell + 0.1);
      }
    }
    for (const { rect, minY, maxY } of itemsOf(solidIndex)) {
      const height = maxY - minY;
      fillRect(paper, rect, height > 18 ? '#2b3a55' : height > 4 ? '#7a4a3a' : '#333333');
    }
    for (const { rect } of itemsOf(platformIndex)) fillRect(paper, rect, DECK);
    for (const post of itemsOf(colliderIndex)) fillDots(paper, [post], post.r, '#b9b2a4');

    fillDots(paper, map.interest, 0.8, SPOTS.interest);
    fillDots(paper, map.spawnPoints, 0.8, SPOTS.spawn);
    fillDots(paper, map.lamps, 0.5, SPOTS.lamp);
    fillDots(paper, map.boatSpots, 1.6, SPOTS.boat);
    for (const name of FEATURES) fillDots(paper, anchors.get(name) ?? [], 1.6, SPOTS.feature);
    paper.fillStyle = '#000000';
    paper.font = '7px sans-serif';
    paper.textAlign = 'center';
    for (const { cx, cz, name } of layout.blocks) paper.fillText(name, cx, cz);
  },
};
export default view;
