/** What a failure says about itself. Guests may throw anything, even what can't be written as text. */
export function reasonOf(failure: unknown): string {
  try {
    return String(failure instanceof Error ? failure.message || failure.name : failure);
  } catch {
    return 'unknown failure';
  }
}
