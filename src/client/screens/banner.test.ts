import { expect, onTestFinished, test, vi } from 'vitest';
import { Banner } from './banner.ts';

test('a long announcement stays until it can be read, and a short one as long as it was asked for', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const line = { textContent: '', hidden: true } as HTMLElement;
  const banner = new Banner(line);
  const isShownAfter = (seconds: number) => {
    vi.advanceTimersByTime(1000 * seconds);
    return !line.hidden;
  };
  banner.show('The server restarts at ten. '.repeat(8), 3000);
  expect([isShownAfter(10), isShownAfter(10)]).toEqual([true, false]);
  banner.show('Welcome', 3000);
  expect([isShownAfter(2), isShownAfter(1)]).toEqual([true, false]);
});
