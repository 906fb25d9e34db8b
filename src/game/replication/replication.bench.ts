// A server's replication load: 200 moving characters, and 32 players who see all of them.
import { OUTFITS } from '#content/stock/outfits.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { packetNumbers } from '#session/replication/stateText.ts';
import { rollOutfit } from '#simulation/inventory/dressing.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { compare, report, summary, type Timing } from '#testing/bench/measure.ts';
import { SmallWorld } from '../world/testing/smallWorld.ts';

const CHARACTERS = 200;
const PLAYERS = 32;
const TICKS = 200;
const WARM_UP = 50;
/** The baseline takes hundreds of times as long. */
const BASELINE_TICKS = 10;
const TICK = 0.05;

const world = new SmallWorld(kitMap(() => {}, { size: 100 }));
const random = mulberry32(7);
const walkers = Array.from({ length: CHARACTERS }, (_, n) => {
  const walker = world.addCharacter({ team: 'neutral', shirt: 0xffffff, name: `Person ${n}` });
  walker.placeOnGround(new V((n % 20) * 9 - 90, 0, Math.floor(n / 20) * 18 - 90));
  for (const item of rollOutfit(OUTFITS.civilian, random)) walker.inv.add(item);
  walker.input.moveY = 1;
  return walker;
});
const players = walkers.slice(0, PLAYERS);
for (const player of players) player.inv.addNew('rifle');
const streams = players.map((character) => world.replication.follow({ character }));

/** Times `work` in each tick. Variants run one after another, so that none pays for another's garbage collection. */
function measure(ticks: number, warmUp: number, work: () => void): Timing {
  const times: number[] = [];
  for (let tick = -warmUp; tick < ticks; tick++) {
    for (const walker of walkers) {
      walker.yaw += (random() - 0.5) * 0.2;
      walker.pitch = (random() - 0.5) * 0.1;
      if (random() < 0.02) walker.input.sprint = !walker.input.sprint;
    }
    world.simulate(TICK);
    const start = performance.now();
    work();
    if (tick >= 0) times.push(performance.now() - start);
  }
  return summary(times);
}

let bytes = 0;
const packets = measure(TICKS, WARM_UP, () => {
  const frame = world.replication.frame();
  bytes = 0;
  for (const stream of streams) {
    for (const part of stream.next({ frame }))
      bytes += typeof part === 'string' ? Buffer.byteLength(part) : part.length;
  }
});

// Baseline: a full snapshot for each player, with numbers rounded as in the packets.
let wholeBytes = 0;
const whole = measure(BASELINE_TICKS, 2, () => {
  const frame = world.replication.frame();
  wholeBytes = 0;
  for (const player of players) {
    wholeBytes += Buffer.byteLength(packetNumbers(world.replication.snapshot(player, { frame })));
  }
});

compare(
  `packets for ${PLAYERS} players who see ${CHARACTERS} characters move, a tick`,
  packets,
  'everything as JSON',
  whole,
  0.04,
);
report('bytes of a packet', bytes / PLAYERS, 'bytes');
report('  beside everything as JSON', wholeBytes / PLAYERS, 'bytes');
report('  ratio', bytes / wholeBytes, '×', 0.25);
if (world.problems.length > 0) throw new Error(world.problems.join('\n'));
