import { expect, test, vi } from 'vitest';
import { packageAvailability } from '#content/packages/installedPackages.ts';
import { nearestName } from '#core/nearestName.ts';
import { ServiceRound } from './testing/serviceRound.ts';

vi.mock('#core/nearestName.ts', { spy: true });

test('compares an unknown name with the known ones once, and again with a faction defined later', () => {
  const { game } = new ServiceRound();
  game.factions.define('guards');
  const compared = () =>
    vi
      .mocked(nearestName)
      .mock.calls.splice(0)
      .map(([word]) => word);
  compared();
  const callOften = () => {
    for (let call = 0; call < 3; call++) {
      game.factions.relation('bandist', 'guards');
      game.actors.all({ aliv: true, purpose: 'heal' } as object);
    }
  };
  callOften();
  expect(compared()).toEqual(['bandist', 'aliv', 'purpose']);
  game.factions.define('bandits');
  callOften();
  expect(compared()).toEqual(['bandist']);
  expect(packageAvailability().issues).toEqual([
    expect.stringContaining('actors.all has an unknown field "aliv"; did you mean "alive"?'),
    expect.stringContaining('There is no faction "bandist"; did you mean "bandits"?'),
  ]);
});
