// The city from where people see it, at four hours of the day.
import { V } from '#core/vector.ts';
import { drawCity, type Shot } from '../city.ts';
import type { View } from '../view.ts';

const places = {
  street: { from: new V(-32, 4, 32), to: new V(-32, 8, -100) },
  square: { from: new V(-60, 4.5, 100), to: new V(-20, 6, 40) },
  harbour: { from: new V(-140, 5, 235), to: new V(-190, 5, 130) },
  rooftop: { from: new V(-30, 44, -20), to: new V(60, 10, 130) },
  beach: { from: new V(210, 3.6, 165), to: new V(60, 9, 120) },
  air: { from: new V(170, 190, 330), to: new V(0, 0, 20), sight: 1400 },
} as const satisfies Record<string, Omit<Shot, 'hour'>>;
const hours = { dawn: 6.6, noon: 12, dusk: 18.6, night: 22.5 } as const;

const views: View[] = Object.entries(places).flatMap(([place, shot]) =>
  Object.entries(hours).map(([name, hour]) => ({
    name: `city-${place}-${name}`,
    size: [1280, 720] as const,
    draw: (canvas) => drawCity(canvas, { ...shot, hour }),
  })),
);
export default views;
