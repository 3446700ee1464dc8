const colors: Record<string, string> = { critical: 'red', high: 'orange', medium: 'yellow', low: 'teal' };

/** Of a risk, or of how urgent an advice is. A model may think up levels of its own. */
export const levelColor = (level: string): string => colors[level] ?? 'gray';
