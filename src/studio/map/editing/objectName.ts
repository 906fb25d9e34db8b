import type { PlacedObject } from '../mapWorkshop.ts';

type Objects = readonly PlacedObject[];

const numbersOf = new WeakMap<Objects, ReadonlyMap<PlacedObject, number>>();

const nameOf = ({ id, label, properties }: PlacedObject): string => String(properties?.name || label || id);

/** An object's name; from the second of that name on, with its number. */
export function objectName(objects: Objects, object: PlacedObject): string {
  let numbers = numbersOf.get(objects);
  if (!numbers) {
    const counts = new Map<string, number>();
    numbers = new Map(
      objects.map((each) => {
        const name = nameOf(each);
        const number = (counts.get(name) ?? 0) + 1;
        counts.set(name, number);
        return [each, number];
      }),
    );
    numbersOf.set(objects, numbers);
  }
  const number = numbers.get(object) ?? 1;
  return number > 1 ? `${nameOf(object)} #${number}` : nameOf(object);
}
