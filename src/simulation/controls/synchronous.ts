/** Returns a controller callback's result. Throws if it is a promise. */
export function synchronous<Result>(
  result: Result,
  message = 'Controller callbacks must be synchronous',
): Result {
  if (typeof result === 'object' && result !== null && 'then' in result) {
    // Prevent an unhandled rejection from ending the process.
    Promise.resolve(result).catch(() => {});
    throw new Error(message);
  }
  return result;
}
