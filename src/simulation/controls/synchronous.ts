/** What a controller's callback answered. Throws when that is still to come: nobody can wait for it. */
export function synchronous<Answer>(answer: Answer): Answer {
  if (typeof answer === 'object' && answer !== null && 'then' in answer) {
    // What comes of it later must not end the process.
    Promise.resolve(answer).catch(() => {});
    throw new Error('Controller callbacks must be synchronous');
  }
  return answer;
}
