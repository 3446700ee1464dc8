import { OutputTail } from '../tools/output-tail.ts';

const question = /\(y\/n\)\s*[:?]?\s*$/i;

/** Finds out when a tool waits for an answer to a licence, and what it wrote before. */
export class LicensePrompt {
  #written = new OutputTail(524_288);

  add(text: string): void {
    this.#written.add(text);
  }

  /** What was written since the last question, when it ends with a new one. */
  take(): string | undefined {
    const text = this.#written.text;
    if (!question.test(text.slice(-100))) return undefined;
    this.#written = new OutputTail(524_288);
    return text.split('\n').map(visiblePart).join('\n').trim();
  }

  /** Whether the tool only asks if it may show the licences. */
  isReview(text: string): boolean {
    return text.includes('Review licenses that have not been accepted');
  }
}

/** Tools show progress by writing over the same line, of which only the last text is left. */
function visiblePart(line: string): string {
  const text = line.endsWith('\r') ? line.slice(0, -1) : line;
  return text.slice(text.lastIndexOf('\r') + 1);
}
