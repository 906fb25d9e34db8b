import { makeElement } from '../ui/makeElement.ts';

/**
 * A message for as long as the browser has taken a canvas's WebGL context away: its graphics process has crashed. It
 * restores the context once the process runs again, but after repeated crashes it may not.
 *
 * @param advice how to reload the page
 */
export function contextLossNotice(canvas: HTMLCanvasElement, advice: string): HTMLElement {
  const text = `The 3D graphics have failed. If the picture doesn't come back, ${advice}.`;
  const notice = makeElement(document, 'p', { className: 'context-loss panel', hidden: true }, text);
  notice.role = 'alert';
  canvas.addEventListener('webglcontextlost', () => {
    notice.hidden = false;
  });
  canvas.addEventListener('webglcontextrestored', () => {
    notice.hidden = true;
  });
  return notice;
}
