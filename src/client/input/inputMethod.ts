/**
 * Keeps the keys with which somebody composes a word, as in Chinese, Japanese or Korean, from the page. Escape then
 * gives up that word and not the whole text, Enter accepts it, and arrows choose another. Call it before anything else
 * listens.
 */
export function leaveKeysToInputMethod(): void {
  const onKeyDown = (event: KeyboardEvent): void => {
    // Shortcuts such as Ctrl+S still apply.
    if (event.isComposing && !event.ctrlKey && !event.metaKey) event.stopImmediatePropagation();
  };
  window.addEventListener('keydown', onKeyDown, { capture: true });
}
