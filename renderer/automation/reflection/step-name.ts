import { htmlToTextLines } from '../../core/data/html-to-text-lines.ts';
import type { TestCaseStepSnapshot } from '../../core/data/mobile-runs/test-case-snapshot.ts';

/** A step without a title is named by the first line of its description. */
export const stepName = ({ id, title, descriptionHTML }: TestCaseStepSnapshot): string =>
  title || htmlToTextLines(descriptionHTML ?? '')[0] || id;
