/** Runs in the page: enters the test room, tries the object and leaves, `count` times. Returns what is left after the first and the last. */
export async function repeatTests(count: number) {
  const { actions, stage, spawnIds } = __objectWorkshop;
  const left = [];
  for (let test = 0; test < count; test++) {
    for (const name of ['test', 'impact', 'stop']) {
      await actions[name]?.run();
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    }
    let nodes = 0;
    stage.scene.traverse(() => nodes++);
    const { memory, programs } = stage.renderer.info;
    left.push({ ...memory, programs: programs?.length ?? 0, nodes, rows: spawnIds().length });
  }
  return [left[0], left.at(-1)];
}
