/** PowerShell alone takes longer than ten seconds to start on some computers. */
export const toolMs = 15_000;

/** What was asked to end, or was killed, is looked at more than once within this time. */
export const goneWithinMs = toolMs + 5000;

/** A browser's start and its end take several looks at the processes each. */
export const browserMs = 4 * toolMs;
