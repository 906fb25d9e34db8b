// Undo history memory and edit times on a map at the triangle limit.
import { report, time } from '#testing/bench/measure.ts';
import { documentText } from './documentText.ts';
import type { EditorCommand, SingleCommand } from './editorCommand.ts';
import { EditorDocument } from './editorDocument.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import { newMap } from './newDocument.ts';

/**
 * Node exposes `gc` only when started with a flag for it. Without it nothing is collected here,
 * and the readings include garbage.
 */
const collect = (globalThis as { gc?: () => void }).gc ?? (() => {});
const heap = (): number => {
  collect();
  return process.memoryUsage().heapUsed / 1024 / 1024;
};

/**
 * 300 meshes of 600 triangles give the 180,000 in the report. Each triangle takes 9 position
 * numbers and 6 for uv, three corners with three and two values.
 */
const meshes = 300;
const triangles = 600;

function build() {
  const map = newMap({ id: 'large', size: 512 });
  map.compatibility = { apis: { world: 1, staticMeshes: 1, texturedMeshes: 1 } };
  for (let n = 0; n < meshes; n++) {
    const coordinate = () => Math.round((Math.random() - 0.5) * 1e5) / 1e5;
    map.data.objects.push({
      id: `mesh-${n}`,
      type: 'mesh',
      position: [n, 0, n],
      size: [10, 10, 10],
      yaw: 0,
      color: 0xffffff,
      geometry: {
        positions: Array.from({ length: triangles * 9 }, coordinate),
        uv: Array.from({ length: triangles * 6 }, coordinate),
      },
    });
  }
  return map;
}

/**
 * The order matters: the map is built between the two readings, so the difference is its size.
 */
const before = heap();
const map = build();
const documentSize = heap() - before;
report('document with 180,000 triangles', documentSize, 'MB');
report('  as text', documentText(map).length / 1024 / 1024, 'MB', 64);
report('  full validation', time(() => validateEnvelope(map), { runs: 5 }).median, 'ms');

const editor = new EditorDocument(map, { authorize: () => true, historyLimit: 100 });
/**
 * Read once the editor exists, so that its setup does not count as growth caused by the edits.
 */
const opened = heap();
const edit = (n: number): SingleCommand => ({
  action: 'manipulate',
  id: `mesh-${n % meshes}`,
  transform: { position: [n, 1, 0] },
});
// As many edits as the history limit, each on a different mesh.
for (let n = 0; n < 100; n++) editor.execute(edit(n));
// A result of 1 means the edits took no extra memory; growth of a tenth of the document's size
// gives 1.1.
report(
  'memory after 100 edits, relative to the document',
  (heap() - opened + documentSize) / documentSize,
  '×',
  3,
);

/**
 * The IDs wrap around after 300, so each mesh is moved six or seven times within the batch, to a
 * new position each time.
 */
const batch: EditorCommand = { action: 'batch', commands: Array.from({ length: 2000 }, (_, n) => edit(n)) };
report('a batch of 2,000 edits', time(() => editor.execute(batch), { runs: 5 }).median, 'ms', 2000);
report('one edit', time(() => editor.execute(edit(1))).median, 'ms');
// Each redo restores what the undo took back, so the pair can be repeated from the same state.
report('undo and redo', time(() => editor.undo() && editor.redo()).median, 'ms');

const grouped = newMap();
const ids = Array.from({ length: 100_000 }, (_, n) => `o${n}`);
grouped.data.objects = ids.map((id) => ({
  id,
  type: 'block',
  position: [0, 0, 0],
  size: [1, 1, 1],
  yaw: 0,
  color: 1,
}));
grouped.data.groups = [{ id: 'all', members: ids }];
const groupEditor = new EditorDocument(grouped, { authorize: () => true });
/**
 * Every 50th of the 100,000 IDs is removed, which makes 2,000 removals spread over the whole
 * group.
 */
const removals: EditorCommand = {
  action: 'batch',
  commands: ids.filter((_, n) => n % 50 === 0).map((id) => ({ action: 'remove', id })),
};
const removal = time(() => groupEditor.apply(removals), { runs: 1, warmUp: 0 });
report('removing 2,000 members from a group of 100,000', removal.median, 'ms', 2000);
