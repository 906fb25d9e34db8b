/** The message of a thrown value. Package code may throw anything, even values that can't be stringified. */
export function reasonOf(failure: unknown): string {
  try {
    return String(failure instanceof Error ? failure.message || failure.name : failure);
  } catch {
    return 'unknown failure';
  }
}

/** Runs an operation. Returns the message of its failure, or undefined if it succeeds. */
export function failureOf(operation: () => unknown): string | undefined {
  try {
    operation();
    return undefined;
  } catch (failure) {
    return reasonOf(failure);
  }
}
