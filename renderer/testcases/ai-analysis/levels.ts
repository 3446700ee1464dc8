const colors: Record<string, string> = { critical: 'red', high: 'orange', medium: 'yellow' };

/** Of a risk, or of how urgent an advice is. */
export const levelColor = (level: string): string => colors[level] ?? 'teal';
