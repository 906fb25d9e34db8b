// Three simulated minutes of fighting in a rendered world must leave no more behind than half of that.
import { setTimeout } from 'node:timers/promises';
import { makeProceduralCharacterModel } from '#client/models/characters/humanoidModel.ts';
import { BrowserPresentation } from '#client/presentation/browserPresentation.ts';
import { testStage } from '#client/presentation/testing/testStage.ts';
import { V } from '#core/vector.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import type { Participant } from '#game/world/participant.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { loadEngine } from '#simulation/physics/engine.ts';
import { Physics } from '#simulation/physics/physics.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { report } from './measure.ts';

const FIGHTERS = 16;
const RING_RADIUS = 12;
const STEP_SECONDS = 1 / 20;
/** Long enough for grenades to go off and for their effects to fade. */
const CEASEFIRE_SECONDS = 10;
/** Allows for compiled code, and for bounded caches and pools that are still filling halfway. */
const HEAP_TOLERANCE = 1.03;

class Brawl extends GameMode {
  override join(participant: Participant): void {
    const angle = this.world.random() * Math.PI * 2;
    const spot = new V(Math.sin(angle), 0, Math.cos(angle)).multiplyScalar(RING_RADIUS);
    const fighter = this.spawnParticipant(participant, spot);
    for (const id of ['workShirt', 'cargoPants', 'daypack', 'grenade']) fighter.inv.addNew(id);
    fighter.give('rifle', undefined, 90);
  }
}

/** Everyone looks alike, because the size of a mesh depends on its build and hair. */
class UniformPresentation extends BrowserPresentation {
  override character(shirt: number) {
    return makeProceduralCharacterModel(shirt);
  }
}

const stage = testStage();
const world = new SmallWorld(
  kitMap(() => {}),
  { presentation: new UniformPresentation(stage), seed: 1 },
);
const physics = new Physics(await loadEngine(), world);
world.physics = physics;
world.dedicated = true;
world.modes = { brawl: Brawl };
world.reset();
world.state = 'play';
for (let n = 0; n < FIGHTERS; n++) world.join();
let deaths = 0;
world.events.on('died', () => deaths++);

const target = new V();

function act(participant: Participant, isFighting: boolean): void {
  const { character } = participant;
  const death = world.corpses.inspect(participant);
  if (death && world.corpses.continue(participant, death.id).ok) world.mode?.join?.(participant);
  if (!character?.alive) return;
  character.select(isFighting && world.random() < 0.002 ? 'throwable' : 'primary1');
  const enemy = world.participants[Math.floor(world.random() * FIGHTERS)]?.character;
  if (!isFighting || !enemy?.alive || enemy === character) return;
  enemy.eyeWorld(target).y -= 0.4;
  character.faceToward(target);
  character.attackAt(target);
}

async function playUntil(minutes: number) {
  const end = minutes * 60;
  while (world.time < end) {
    for (const participant of world.participants) act(participant, world.time < end - CEASEFIRE_SECONDS);
    world.update(STEP_SECONDS);
  }
  let nodes = 0;
  stage.scene.traverse(() => nodes++);
  // Array buffers are freed in the background after a collection.
  for (let n = 0; n < 3; n++) {
    globalThis.gc?.();
    await setTimeout(200);
  }
  const { heapUsed, arrayBuffers } = process.memoryUsage();
  report(`deaths after ${minutes} minutes`, deaths, '');
  report(`corpses after ${minutes} minutes`, world.corpses.all().length, '');
  return { nodes, bodies: physics.rw.bodies.len(), megabytes: (heapUsed + arrayBuffers) / 2 ** 20 };
}

const early = await playUntil(1.5);
const late = await playUntil(3);
report('heap and buffers after 1.5 minutes', early.megabytes, 'MB');
report('heap and buffers after 3 minutes, relative', late.megabytes / early.megabytes, '×', HEAP_TOLERANCE);
report('scene nodes after 3 minutes', late.nodes, '', early.nodes);
report('rigid bodies after 3 minutes', late.bodies, '', early.bodies);
if (world.problems.length > 0) throw new Error(world.problems.join('\n'));
