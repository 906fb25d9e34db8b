// The plan of the city: its districts and streets, what stands in them, and the spots that people and vehicles use.
import { MODELS } from '#content/stock/models.ts';
import { createCityMap } from '#simulation/map/city/cityMap.ts';
import { CITY, cityLibrary } from '../city.ts';
import { drawPlan, fillDots } from '../plan.ts';
import type { View } from '../view.ts';

const SPOTS = { interest: '#ffd84a', spawn: '#ff5a3c', lamp: '#ffffff', boat: '#d22222', feature: '#b000ff' };
const FEATURES = ['helipad', 'tankPark', 'runway', 'pier'];

const view: View = {
  name: 'city-plan',
  size: [1600, 1400],
  async draw(canvas) {
    const map = await createCityMap(undefined, CITY, MODELS, undefined, { library: await cityLibrary() });
    const paper = drawPlan(canvas, map);
    fillDots(paper, map.interest, 0.8, SPOTS.interest);
    fillDots(paper, map.spawnPoints, 0.8, SPOTS.spawn);
    fillDots(paper, map.lamps, 0.5, SPOTS.lamp);
    fillDots(paper, map.boatSpots, 1.6, SPOTS.boat);
    for (const name of FEATURES) fillDots(paper, map.anchors.get(name) ?? [], 1.6, SPOTS.feature);
    paper.fillStyle = '#000000';
    paper.font = '7px sans-serif';
    paper.textAlign = 'center';
    for (const { cx, cz, name } of map.layout.blocks) paper.fillText(name, cx, cz);
  },
};
export default view;
