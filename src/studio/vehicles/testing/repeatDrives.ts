/** Runs in the page: starts and ends `count` test drives. Returns what is left after the first and after the last. */
export async function repeatDrives(count: number) {
  const { actions, stage, spawnIds } = __vehicleWorkshop;
  const left = [];
  for (let drive = 0; drive < count; drive++) {
    for (const action of ['test', 'enter-test', 'stop']) {
      await actions[action]?.run();
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    }
    let nodes = 0;
    stage.scene.traverse(() => nodes++);
    const { memory, programs } = stage.renderer.info;
    left.push({ ...memory, programs: programs?.length ?? 0, nodes, spawnEntries: spawnIds().length });
  }
  return [left[0], left.at(-1)];
}
