// What the mouse wheel and the arrow keys turn, among all that listens to them.

export type WheelOwner = 'history' | 'text' | 'radio' | 'equipment';

export interface WheelContext {
  readonly textFocused?: boolean;
  /** The pointer is over the chat's history. */
  readonly overHistory?: boolean;
  /** Radio channels can be chosen now. */
  readonly radio?: boolean;
}

export function wheelOwner({ textFocused, overHistory, radio }: WheelContext): WheelOwner {
  if (overHistory) return 'history';
  if (textFocused) return 'text';
  return radio ? 'radio' : 'equipment';
}

/** Once there is text, the arrow keys move through it. */
export const arrowCyclesText = (text?: string): boolean => !text;
