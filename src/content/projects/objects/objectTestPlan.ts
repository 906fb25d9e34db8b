/*
 * Works out from an object's definition what the test room should offer for it. `objectTestPlan`
 * reads the components, physics and behavior rules once, then filters small tables of conditions
 * into hints and actions. `componentsInput` tells which input a test switch has to drive. Nothing
 * is stored, so a changed definition needs a new plan.
 */
import type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';

export type TestAction = 'toggle' | 'door-toggle' | 'damage' | 'drop';

/** What the test room offers for an object. */
export interface ObjectTestPlan {
  /** A test lamp that the object drives, or a test switch that drives the object. */
  readonly companion: 'lamp' | 'switch' | null;
  readonly actions: readonly TestAction[];
  readonly hints: readonly string[];
}

/**
 * Keeps the values whose condition is truthy, in table order, so the order of the rows is the
 * order shown.
 */
const holding = <Value>(rows: readonly (readonly [condition: unknown, value: Value])[]): Value[] =>
  rows.filter(([condition]) => condition).map(([, value]) => value);

export function objectTestPlan({ components = {}, physics, behavior }: AuthoredObject): ObjectTestPlan {
  const { door, light, timer, trigger, health, switch: toggles } = components;
  const emits = behavior?.rules.some(({ actions }) => actions.some(({ type }) => type === 'emit'));
  // These components take a signal from outside, so they need something that drives them.
  const receives = light || door || timer;
  const moves = physics?.mode === 'dynamic';
  const hints = holding([
    [door, 'Press F on the door, or Preview door open / close.'],
    [receives && !door, 'Use the test switch (F) or Toggle test switch to switch it.'],
    [toggles, 'Press F on it, or Toggle test switch: the test lamp follows it.'],
    [trigger, 'Walk close to it: the test lamp switches on while you are near.'],
    [
      health,
      'Fire test rifle sends a real shot through hit detection; zero-health behavior follows your rules.',
    ],
    [moves, 'Lift and drop it, or walk into it to push it.'],
  ]);
  // Sending comes before receiving: an object with both a switch and a light gets the test lamp.
  // Without a match in the tables, the companion is null and one general hint remains.
  return {
    companion: toggles || trigger || emits ? 'lamp' : receives ? 'switch' : null,
    actions: holding<TestAction>([
      [receives || toggles, 'toggle'],
      [door, 'door-toggle'],
      [health, 'damage'],
      [moves, 'drop'],
    ]),
    hints: hints.length > 0 ? hints : ['Walk around it to check its size and collision.'],
  };
}

/** The input through which a test switch drives the object. */
export const componentsInput = ({ components }: AuthoredObject): 'activate' | 'power' =>
  components?.timer ? 'activate' : 'power';
