// The city from where people see it, at four hours of the day.
import { V } from '#core/vector.ts';
import { drawCity, type Shot } from '../city.ts';
import type { View } from '../view.ts';

/**
 * Crosses the six places with the four hours to make 24 views, and adds the street and the air at
 * noon in two lower presets. A place is a shot without its hour, which is spread in before `view`
 * hands the shot to drawCity.
 */
const places = {
  street: { from: new V(-150, 1.7, 33.5), to: new V(-20, 8, 31), fov: 55 },
  square: { from: new V(-16, 2.2, 86), to: new V(5, 10, 40), fov: 50 },
  harbour: { from: new V(-204, 2, 186), to: new V(-130, 5, 120) },
  rooftop: { from: new V(-78, 2.4, 21.5), to: new V(50, 26, 130), fov: 65, sight: 900 },
  beach: { from: new V(132, 1.8, 188), to: new V(70, 9, 110) },
  air: { from: new V(-190, 60, 270), to: new V(10, 6, 20), fov: 48, sight: 1400 },
} as const satisfies Record<string, Omit<Shot, 'hour'>>;
/**
 * Hours as decimals: 18.6 is 18:36.
 */
const hours = { dawn: 6.6, noon: 12, dusk: 18.6, night: 22.5 } as const;

const view = (name: string, shot: Shot): View => ({
  name: `city-${name}`,
  size: [1280, 720],
  draw: (canvas) => drawCity(canvas, shot),
});

/**
 * The names are put together from the keys, as in `city-harbour-dusk`, so renaming a key renames
 * the saved picture.
 */
export default [
  ...Object.entries(places).flatMap(([place, shot]) =>
    Object.entries(hours).map(([name, hour]) => view(`${place}-${name}`, { ...shot, hour })),
  ),
  ...(['low', 'medium'] as const).flatMap((preset) => [
    view(`street-noon-${preset}`, { ...places.street, hour: hours.noon, preset }),
    view(`air-noon-${preset}`, { ...places.air, hour: hours.noon, preset }),
  ]),
];
