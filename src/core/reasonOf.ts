/** The message of a thrown value. Package code may throw anything, even values that can't be stringified. */
export function reasonOf(failure: unknown): string {
  try {
    return String(failure instanceof Error ? failure.message || failure.name : failure);
  } catch {
    return 'unknown failure';
  }
}
