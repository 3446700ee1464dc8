import type { TestCaseSection } from '../../core/data/test-cases/test-case-records.ts';

export const SECTION_COLOR_PALETTE = [
  '#7950F2',
  '#4C6EF5',
  '#228BE6',
  '#12B886',
  '#40C057',
  '#FAB005',
  '#FD7E14',
  '#FA5252',
] as const;

const defaultColor = SECTION_COLOR_PALETTE[0];
const hexColor = /^#(?:[\da-f]{3}|[\da-f]{6})$/i;

type Described = Pick<TestCaseSection, 'description'>;

/** A section keeps its colour in its description: as the whole text, or in a record beside other things. */
export function readSectionColor(section: Described | null | undefined): string {
  const text = section?.description?.trim() ?? '';
  if (hexColor.test(text)) return text;
  const color = parseRecord(text)?.color;
  const trimmed = typeof color === 'string' ? color.trim() : '';
  return hexColor.test(trimmed) ? trimmed : defaultColor;
}

/** The description with another colour in it; whatever else it said stays. */
export function encodeSectionColor(description: string | null | undefined, color: string): string {
  if (!description) return color;
  const text = description.trim();
  const record = parseRecord(text);
  if (record) return JSON.stringify({ ...record, color });
  return hexColor.test(text) ? color : JSON.stringify({ description, color });
}

function parseRecord(text: string): Record<string, unknown> | undefined {
  if (!text.startsWith('{')) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
