/*
 * Runs RuntimeEditor against fake worlds to check when it patches, rebuilds, keeps its old state
 * or refuses an operation. `open` returns an initialized editor with its mocked `prepare` callback
 * and first world, so a test can queue a failing or late world for the next operation. The edits
 * change only the light, whose strength tells which document is current, while the identity of
 * `editor.runtime` tells which world is active. A fake world offers no patch by default, so an
 * edit rebuilds unless the test supplies one.
 */
import { describe, expect, it, vi } from 'vitest';
import type { EditorCommand } from '#content/documents/editorCommand.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { RuntimeEditor } from './runtimeEditor.ts';
import type { RuntimeOptions, RuntimePatch, StudioRuntime } from './studioRuntime.ts';

class FakeRuntime implements StudioRuntime {
  readonly activate = vi.fn();
  readonly dispose = vi.fn();
  readonly preparePatch = vi.fn(async (): Promise<RuntimePatch | undefined> => undefined);
  /**
   * Shows what the world was built for: `{}` for a plain edit, otherwise a `playtest` mode or
   * `resetView`.
   */
  readonly options: RuntimeOptions;

  constructor(options: RuntimeOptions) {
    this.options = options;
  }
}

/**
 * Returns a new mock each time, so call counts and queued results don't carry over between tests.
 */
const prepare = () => vi.fn(async (_: unknown, options: RuntimeOptions) => new FakeRuntime(options));

/**
 * Initializing already uses one `prepare` call, so a single rebuilding edit brings the count to 2.
 */
async function open(authorize = () => true) {
  const made = prepare();
  const editor = new RuntimeEditor(newMap(), { authorize, prepare: made });
  await editor.initialize();
  return { editor, prepare: made, first: editor.runtime as FakeRuntime };
}
const light = (strength: number): EditorCommand => ({ action: 'atmosphere', settings: { light: strength } });
const lightOf = ({ document }: RuntimeEditor<FakeRuntime>): unknown => document.data.atmosphere?.light;

describe('an edit', () => {
  it('builds the next world before the last one goes', async () => {
    const { editor, first } = await open();
    first.dispose.mockImplementation(() => expect(editor.runtime).not.toBe(first));
    await editor.execute(light(2));
    expect([first.dispose.mock.calls.length, lightOf(editor), editor.runtime?.options]).toEqual([1, 2, {}]);
    expect(await editor.history('undo')).toBe(true);
    expect([lightOf(editor), editor.canUndo, editor.canRedo]).toEqual([1, false, true]);
  });

  it('is patched into the running world when that can show it', async () => {
    const { editor, first } = await open();
    // During the commit the document must still be the old one, because the candidate is adopted
    // only afterwards. A failed expectation here surfaces, as `execute` rethrows commit errors.
    const patch = { commit: vi.fn(() => expect(lightOf(editor)).toBe(1)), dispose: vi.fn() };
    first.preparePatch.mockResolvedValue(patch);
    await editor.execute(light(2));
    expect([editor.runtime, lightOf(editor)]).toEqual([first, 2]);
    expect(first.preparePatch).toHaveBeenLastCalledWith(editor.document);
    patch.commit.mockImplementation(() => {
      throw new Error('No room');
    });
    await expect(editor.execute(light(3))).rejects.toThrow('No room');
    // The single dispose call belongs to the failed commit; the patch that succeeded earlier
    // wasn't disposed.
    expect([editor.runtime, lightOf(editor), patch.dispose.mock.calls.length]).toEqual([first, 2, 1]);
  });

  it('that fails leaves the world, the document and its history', async () => {
    const { editor, prepare, first } = await open();
    await expect(editor.execute(light(9))).rejects.toThrow('Invalid atmosphere light');
    // The invalid light is refused while the command is applied to the fork, so the only `prepare`
    // call is the one from opening.
    expect(prepare).toHaveBeenCalledTimes(1);
    prepare.mockRejectedValueOnce(new Error('No world'));
    await expect(editor.execute(light(2))).rejects.toThrow('No world');
    const broken = new FakeRuntime({});
    broken.activate.mockImplementation(() => {
      throw new Error('No stage');
    });
    prepare.mockResolvedValueOnce(broken);
    await expect(editor.execute(light(2))).rejects.toThrow('No stage');
    // This world was prepared but never became active, so the editor has to dispose it itself.
    expect(broken.dispose).toHaveBeenCalledOnce();
    expect([editor.runtime, lightOf(editor), editor.canUndo, editor.busy]).toEqual([first, 1, false, false]);
    expect(first.dispose).not.toHaveBeenCalled();
  });

  it('succeeds even if disposing the previous world fails', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const { editor, first } = await open();
    const failure = new Error('Stuck');
    first.dispose.mockImplementation(() => {
      throw failure;
    });
    // The new world and document are already in place when the old world is disposed, so the error
    // is only logged.
    await editor.execute(light(2));
    expect(lightOf(editor)).toBe(2);
    expect(warn).toHaveBeenCalledWith('Previous Studio runtime cleanup failed', failure);
    warn.mockRestore();
  });

  it('is exclusive: concurrent operations are rejected', async () => {
    const { editor, prepare } = await open();
    let finish = (_: FakeRuntime) => {};
    // The promise assigns `finish` at once but stays pending, which keeps the edit busy until the
    // test resolves it.
    prepare.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
    const edit = editor.execute(light(2));
    expect([editor.busy, editor.canUndo]).toEqual([true, false]);
    const edits = 'Stop playtest and wait before editing';
    await expect(editor.execute(light(3))).rejects.toThrow(edits);
    await expect(editor.history('undo')).rejects.toThrow(edits);
    await expect(editor.open(newMap())).rejects.toThrow('Stop playtest and wait before opening a map');
    await expect(editor.play('war')).rejects.toThrow('A Studio operation is already active');
    // `swap` doesn't check for a playtest or an edit itself; it is stopped by the busy check that
    // all operations share, hence the other message.
    await expect(editor.swap(editor.editor)).rejects.toThrow('Wait for the current Studio operation');
    finish(new FakeRuntime({}));
    await edit;
    expect([lightOf(editor), prepare.mock.calls.length]).toEqual([2, 2]);
  });

  it('needs permission, and a valid history direction', async () => {
    const editor = new RuntimeEditor(newMap(), { prepare: prepare() });
    await expect(editor.execute(light(2))).rejects.toThrow('Editing operation is not permitted');
    await expect(editor.history('back' as 'undo')).rejects.toThrow('Unknown history action');
    // The editor was never initialized, so it has no world, and an undo with an empty history
    // returns false instead of throwing.
    expect([await editor.history('undo'), editor.runtime]).toEqual([false, undefined]);
  });

  it('is discarded when the editor closes meanwhile', async () => {
    const { editor, prepare, first } = await open();
    const late = new FakeRuntime({});
    prepare.mockResolvedValueOnce(late);
    const edit = editor.execute(light(2));
    // Closing disposes the first world at once. The edit still goes on to prepare `late`, then
    // finds the editor closed and disposes it before activation.
    editor.dispose();
    await expect(edit).rejects.toThrow('The map was closed meanwhile');
    expect([first, late].map(({ dispose }) => dispose.mock.calls.length)).toEqual([1, 1]);
    expect([editor.runtime, late.activate.mock.calls.length]).toEqual([undefined, 0]);
  });
});

it('a playtest keeps the document from every edit until it is stopped', async () => {
  const { editor, prepare } = await open();
  // Does nothing, as no playtest is running.
  await editor.stop();
  await editor.execute(light(2));
  await editor.play('war');
  expect([editor.testing, editor.canUndo, editor.runtime?.options]).toEqual([
    true,
    false,
    { playtest: 'war' },
  ]);
  await expect(editor.execute(light(3))).rejects.toThrow('Stop playtest');
  await expect(editor.play('war')).rejects.toThrow('already active');
  prepare.mockRejectedValueOnce(new Error('No world'));
  await expect(editor.stop()).rejects.toThrow('No world');
  // `stop` clears the flag only after the rebuild succeeds, so a failure leaves the playtest on
  // and `stop` can be called again.
  expect(editor.testing).toBe(true);
  await editor.stop();
  // Playing and stopping rebuild from the same editor document, so the edit made before the
  // playtest can still be undone.
  expect([editor.testing, editor.canUndo, lightOf(editor)]).toEqual([false, true, 2]);
});

it('a map is unsaved when its text is not the saved one', async () => {
  const { editor } = await open();
  expect(editor.dirty).toBe(false);
  await editor.execute(light(2));
  expect(editor.dirty).toBe(true);
  await editor.execute(light(1));
  // The same settings again, but still different from the new map's.
  expect(editor.dirty).toBe(true);
  const text = editor.editor.serialize();
  editor.markSaved(text);
  expect([editor.dirty, editor.saved]).toEqual([false, text]);
  await editor.history('undo');
  expect(editor.dirty).toBe(true);
  // This text has light 2 while the undo brought back light 1, so marking it as saved doesn't make
  // the current document clean.
  editor.markSaved(text);
  expect(editor.dirty).toBe(true);
  // Redo restores the document that matches the saved text, so the map is clean again without
  // another save.
  await editor.history('redo');
  expect(editor.dirty).toBe(false);
  editor.markSaved('');
  expect([editor.dirty, editor.saved]).toEqual([true, '']);
  const other = newMap({ id: 'other' });
  await editor.open(other);
  // Opening replaces the history and the saved text along with the document.
  expect([editor.dirty, editor.canUndo, editor.document.id]).toEqual([false, false, 'other']);
  expect(editor.runtime?.options).toEqual({ resetView: true });
});
