/** PowerShell alone takes longer than ten seconds to start on some computers. */
export const toolMs = 15_000;

/** A browser's start and its end take several looks at the processes each. */
export const browserMs = 4 * toolMs;
