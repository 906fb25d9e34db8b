/** Adds a stack frame for the place of a syntax error: the stack of a failed import names neither file nor line. */
export function withParseLocation(error: SyntaxError, file: string | undefined, line: number): SyntaxError {
  if (file) error.stack = `${error}\n    at ${file}:${line}`;
  return error;
}

/** Imports a module in a window. A syntax error gets its file and line, which only an `error` event carries. */
export async function importLocated<Module>(url: string): Promise<Module> {
  try {
    return await import(/* @vite-ignore */ url);
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    const locate = (event: ErrorEvent): void => {
      event.preventDefault();
      event.stopImmediatePropagation();
      withParseLocation(error, event.filename, event.lineno);
    };
    addEventListener('error', locate, { capture: true });
    reportError(error);
    removeEventListener('error', locate, { capture: true });
    throw error;
  }
}
