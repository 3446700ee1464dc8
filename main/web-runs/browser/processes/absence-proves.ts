/** Without process groups, recorded processes that no longer run have to do as the proof that all have ended. */
export const absenceProves = process.platform === 'win32';
