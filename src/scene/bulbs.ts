import { LAMP_DECAY, LAMP_UNITS } from './light.ts';
import { partsOf } from './switchedParts.ts';
import { Box3, type Light, type Object3D, PointLight } from './three.ts';

/** The light of a lamp that is part of a map. */
const MAP_LAMP = { color: 0xffdfaf, intensity: 1.6, range: 10 };

/** Makes a model's bulbs glow while the light is on. Lamps share the material, so each bulb sets it when it is drawn. */
export function lightBulbs(model: Object3D, light: Light): void {
  for (const bulb of partsOf(model, 'bulb')) {
    bulb.onBeforeRender = ({ state }) => {
      bulb.material.emissive.copy(light.color);
      bulb.material.emissiveIntensity = light.visible ? 1 : 0;
      // Three.js uploads a material's values only when the program or the material changes.
      state.useProgram(null as never);
    };
  }
}

/** Adds a light to a model that has a bulb and no switch. */
export function addLampLight(model: Object3D): void {
  const [bulb] = partsOf(model, 'bulb');
  if (!bulb) return;
  const { color, intensity, range } = MAP_LAMP;
  const light = new PointLight(color, intensity * LAMP_UNITS, range, LAMP_DECAY);
  model.worldToLocal(new Box3().setFromObject(bulb).getCenter(light.position));
  model.add(light);
  lightBulbs(model, light);
}
