import { makeElement } from '../ui/makeElement.ts';
import type { TouchButton } from './touchLayout.ts';

export function createTouchElements() {
  const box = (className: string, properties: Partial<HTMLDivElement> = {}, ...children: (Node | string)[]) =>
    makeElement(document, 'div', { className, ...properties }, ...children);
  const knob = box('touch-knob');
  const parts = {
    look: box('touch-look', { role: 'group', ariaLabel: 'Drag to look' }),
    stick: box('touch-stick', { role: 'group', ariaLabel: 'Movement joystick' }, knob),
    gameplay: box('touch-buttons'),
    interface: box('touch-buttons'),
    toolbar: box('touch-toolbar'),
    drawer: box('touch-drawer', { hidden: true }),
    notice: box(
      'touch-portrait',
      { role: 'status', hidden: true },
      'Rotate your phone to landscape to play.',
    ),
  };
  const properties = { id: 'touchControls', role: 'group', ariaLabel: 'Touch game controls', hidden: true };
  return { ...parts, knob, root: makeElement(document, 'div', properties, ...Object.values(parts)) };
}

export function place(
  { style, classList }: HTMLElement,
  { position, size }: Pick<TouchButton, 'position' | 'size'>,
): void {
  classList.toggle('touch-placed', position !== undefined);
  if (position) Object.assign(style, { left: `${position.x}%`, top: `${position.y}%` });
  if (size !== undefined) style.setProperty('--size', `${size}px`);
}

export function createButton(button: TouchButton): HTMLButtonElement {
  const element = makeElement(document, 'button', { type: 'button', ariaLabel: button.label }, button.text);
  Object.assign(element.dataset, { profile: button.profile, action: button.action });
  place(element, button);
  return element;
}
