import { z } from 'zod';

/** How far the service is with the drafts: detailed ones take two exchanges with the model, titles one. */
export const AiDraftProgress = z.object({
  phase: z.enum(['preparing', 'generating', 'generated', 'reviewing', 'reviewed', 'completed']),
  sent: z.int().min(0).max(2),
  received: z.int().min(0).max(2),
  elapsedMs: z.number().min(0),
});
export type AiDraftProgress = z.infer<typeof AiDraftProgress>;

const ProgressLine = z.object({ type: z.literal('progress'), data: AiDraftProgress });

/** The newest progress in the text that has arrived so far, whose last line may still be incomplete. */
export function parseDraftProgress(text: string): AiDraftProgress | undefined {
  const completeLines = text.split('\n').slice(0, -1);
  for (const line of completeLines.reverse()) {
    const { success, data } = ProgressLine.safeParse(parseLine(line));
    if (success) return data.data;
  }
  return undefined;
}

function parseLine(line: string): unknown {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}
