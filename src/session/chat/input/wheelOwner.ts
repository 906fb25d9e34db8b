// Decides which UI receives the mouse wheel and the arrow keys.

type WheelOwner = 'history' | 'text' | 'radio' | 'equipment';

interface WheelContext {
  readonly textFocused?: boolean;
  /** The pointer is over the chat history. */
  readonly overHistory?: boolean;
  /** Radio channel selection is available. */
  readonly radio?: boolean;
}

export function wheelOwner({ textFocused, overHistory, radio }: WheelContext): WheelOwner {
  if (overHistory) return 'history';
  if (textFocused) return 'text';
  return radio ? 'radio' : 'equipment';
}

/** The arrow keys cycle channels only while the input is empty; otherwise they move the caret. */
export const arrowCyclesText = (text?: string): boolean => !text;
