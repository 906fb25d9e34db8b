// The city plan: districts, streets, obstacles, and the spots for characters and vehicles.
import { MODELS } from '#content/stock/models.ts';
import { createCityMap } from '#simulation/map/city/cityMap.ts';
import { CITY, cityLibrary } from '#testing/browser/cityAssets.ts';
import { drawPlan, fillDots } from '../plan.ts';
import type { View } from '../view.ts';

/**
 * Builds the city map, has drawPlan put it on the canvas, and then marks the spots on top. Each
 * kind of spot has its colour in SPOTS. Later dots cover earlier ones, and the block names come
 * last so that nothing hides them.
 */
const SPOTS = { interest: '#ffd84a', spawn: '#ff5a3c', lamp: '#ffffff', boat: '#d22222', feature: '#b000ff' };
const FEATURES = ['helipad', 'tankPark', 'runway', 'pier'];

const view: View = {
  name: 'city-plan',
  size: [1600, 1400],
  async draw(canvas) {
    const map = await createCityMap(undefined, CITY, MODELS, undefined, { library: await cityLibrary() });
    const context = drawPlan(canvas, map);
    fillDots(context, map.interest, 0.8, SPOTS.interest);
    fillDots(context, map.spawnPoints, 0.8, SPOTS.spawn);
    fillDots(context, map.lamps, 0.5, SPOTS.lamp);
    fillDots(context, map.boatSpots, 1.6, SPOTS.boat);
    // A map without an anchor of this name simply gets no dots for it.
    for (const name of FEATURES) fillDots(context, map.anchors.get(name) ?? [], 1.6, SPOTS.feature);
    context.fillStyle = '#000000';
    context.font = '7px sans-serif';
    context.textAlign = 'center';
    // cx and cz are used as they are, so this relies on drawPlan leaving the context in map
    // coordinates.
    for (const { cx, cz, name } of map.layout.blocks) context.fillText(name, cx, cz);
  },
};
export default view;
