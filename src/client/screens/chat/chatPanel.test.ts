import { expect, test, vi } from 'vitest';
import { ChannelSelection } from '#session/chat/input/channelSelection.ts';
import { ScreenManager } from '../manager/screenManager.ts';
import { type ChatOptions, ChatPanel, type SendReply } from './chatPanel.ts';

function setUp(send: ChatOptions['send'] = () => ({ ok: true })) {
  const channels = ['public', 'team'].map((id) => ({ id, label: id.toUpperCase() }));
  const state = { time: 0, isPlaying: true, channels };
  const panel = new ChatPanel({
    screens: new ScreenManager(),
    selection: new ChannelSelection(),
    destinations: () => state.channels,
    now: () => state.time,
    canPreview: () => state.isPlaying,
    send,
  });
  return { panel, state };
}

test('both delivery forms are read; empty, malformed and duplicate messages are dropped', () => {
  const { panel } = setUp();
  const envelope = {
    label: 'Team',
    message: { id: 'm1', channel: 'team', text: 'hi', sender: { kind: 'system', name: 'Host' } },
  };
  const older = { name: 'Ada', text: 'x'.repeat(600) };
  for (const delivery of [envelope, envelope, older, older, null, { text: '' }, { text: {} }])
    panel.message(delivery);
  expect(
    panel.history.map(({ channel, label, name, system, text }) => [
      channel,
      label,
      name,
      system,
      text.length,
    ]),
  ).toEqual([
    ['team', 'Team', 'Host', true, 2],
    ['public', '', 'Ada', false, 500],
    ['public', '', 'Ada', false, 500],
  ]);
});

test('the history keeps 80 messages; the preview shows the last five for eight seconds of play', () => {
  const { panel, state } = setUp();
  for (let n = 0; n <= 80; n++) panel.message({ text: `${n}` });
  expect([panel.history.length, panel.history[0]?.text]).toEqual([80, '1']);
  expect(panel.preview.map(({ text }) => text)).toEqual(['76', '77', '78', '79', '80']);
  const redraw = vi.fn();
  panel.subscribe(redraw);
  const previewAt = (time: number, isPlaying = true) => {
    Object.assign(state, { time, isPlaying });
    panel.update();
    return panel.preview.length;
  };
  expect(previewAt(100)).toBe(5);
  expect(redraw).not.toHaveBeenCalled();
  expect([previewAt(200, false), previewAt(7999), previewAt(8000)]).toEqual([0, 5, 0]);
});

test.each<[SendReply | Error, object]>([
  [{ ok: true }, { open: false, draft: '' }],
  [{ ok: false }, { open: true, draft: 'hi', note: 'Message not sent' }],
  [new Error('Disconnected'), { open: true, draft: '/hi', note: 'Disconnected' }],
  [
    { ok: true, help: [] },
    { open: true, draft: '', note: 'No commands here yet.' },
  ],
  [
    {
      ok: true,
      help: [
        { command: '/a', label: 'A' },
        { command: '/b', label: 'B' },
      ],
    },
    { note: '/a — A · /b — B' },
  ],
])('the reply %j leaves %j', async (reply, expected) => {
  const { panel } = setUp(() => (reply instanceof Error ? Promise.reject(reply) : reply));
  panel.show();
  panel.setDraft(reply instanceof Error ? '/hi' : 'hi');
  await panel.submit();
  expect({ open: panel.open, draft: panel.draft, note: panel.note }).toMatchObject(expected);
});

test('a slow send goes out once, and its reply leaves a reopened panel alone', async () => {
  let reply = (_: SendReply) => {};
  const send = vi.fn(
    () =>
      new Promise<SendReply>((resolve) => {
        reply = resolve;
      }),
  );
  const { panel } = setUp(send);
  panel.show();
  panel.setDraft('first');
  const sent = Promise.all([panel.submit(), panel.submit()]);
  expect(panel.open).toBe(false);
  panel.show();
  panel.setDraft('second');
  reply({ ok: true });
  await sent;
  expect([send.mock.calls.length, panel.open, panel.draft]).toEqual([1, true, 'second']);
});

test('what a server refuses is reported without taking the keys, and back in the input', async () => {
  const { panel } = setUp(async () => ({ ok: false, error: 'Wait 1 s' }));
  panel.show();
  panel.setDraft('hi');
  await panel.submit();
  expect([panel.open, panel.preview[0]?.text]).toEqual([false, 'Wait 1 s']);
  panel.show();
  expect(panel.draft).toBe('hi');
});

test('the destination wraps around, and a lost one is explained', () => {
  const { panel, state } = setUp();
  panel.show();
  expect(panel.cycle(-1)).toBe('team');
  state.channels = state.channels.slice(0, 1);
  expect(panel.refreshDestination().id).toBe('public');
  expect(panel.note).toBe('team is no longer available; using PUBLIC');
});
