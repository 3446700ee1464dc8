/** Windows has no process groups, so a run counts as ended there once none of its recorded processes is left. */
export const absenceIsProof = process.platform === 'win32';
