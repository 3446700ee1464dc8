/** Windows has no process groups, so a run counts as ended there once none of its recorded processes is left. */
export const absenceProves = process.platform === 'win32';
