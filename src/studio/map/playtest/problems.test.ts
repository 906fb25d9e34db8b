import { expect, onTestFinished, test, vi } from 'vitest';
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import { exported, projectOf } from '#testing/logicProjects.ts';
import { modePackage } from '#testing/testContent.ts';
import { testWorkshop } from '../testing/testWorkshop.ts';
import { play, stop } from './playtest.ts';
import { problemReporter } from './problems.ts';

const { block: b } = blockBuilders();
const early = b('respawn_player', { PLAYER: b('player') });
const late = b('remove_entity', { ENTITY: b('character') });
const RULES = projectOf([
  [b('player_spawn'), early],
  [b('player_death'), late],
]);
const BROKEN = `
  import { GameMode } from '../../../js/sdk/modes.js';
  export default class extends GameMode {
    onDeath() {
      throw new Error('Out of coffins');
    }
  }`;

test("the status line shows a playtest's first problem, of blocks and of code", async () => {
  for (const method of ['warn', 'error'] as const) {
    const log = vi.spyOn(console, method).mockImplementation(() => {});
    onTestFinished(() => log.mockRestore());
  }
  const files = {
    ...exported({ ...RULES, id: 'my-rules', kind: 'mode' }),
    ...modePackage('broken', BROKEN),
  };
  const workshop = await testWorkshop({ files });
  const report = problemReporter(workshop);
  const statusOf = async (mode: string) => {
    workshop.playtestMode = mode;
    await play(workshop);
    report();
    const atStart = workshop.status;
    workshop.world?.player?.die();
    report();
    const afterDeath = workshop.status;
    await stop(workshop);
    report();
    return [atStart, afterDeath, workshop.status];
  };
  const blocked = 'A block in "Main" could not run: This player cannot respawn yet.';
  const stopped = 'Authoring restored; playtest changes discarded.';
  expect(await statusOf('my-rules')).toEqual([blocked, blocked, stopped]);
  expect(await statusOf('broken')).toEqual([
    expect.stringContaining('Playtest active.'),
    expect.stringContaining('Out of coffins'),
    stopped,
  ]);
});
