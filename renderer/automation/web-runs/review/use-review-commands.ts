import { useRef, useState } from 'react';
import {
  useWebRunReviewMutation,
  type WebRunReviewCommand,
} from '../../../core/data/web-runs/use-web-run-reviews.ts';
import type { WebRunReviewRequest } from '../../../core/data/web-runs/web-review-requests.ts';
import { statusOf } from '../../../core/transport/request-failure.ts';

type Options = {
  projectId: string;
  runId: string;
  /** Identifies what the user decides on. When it changes, the outcome of earlier commands no longer matters. */
  subject: string;
  /** Reads the review again. */
  refresh: () => Promise<unknown>;
  onReviewed: (decision: WebRunReviewRequest['status']) => void;
};

/** Sends decisions one at a time. One that got no answer can be sent again and still acts only once. */
export function useReviewCommands({ projectId, runId, subject, refresh, onReviewed }: Options) {
  const mutation = useWebRunReviewMutation(projectId, runId);
  const [pending, setPending] = useState<WebRunReviewCommand>();
  const [completions, setCompletions] = useState(0);
  const [isConflict, setIsConflict] = useState(false);
  const isSending = useRef(false);
  const [known, setKnown] = useState(subject);
  if (known !== subject) {
    setKnown(subject);
    setPending(undefined);
    setIsConflict(false);
  }

  async function send(command: WebRunReviewCommand): Promise<void> {
    if (isSending.current) return;
    isSending.current = true;
    setPending(command);
    try {
      await mutation.mutateAsync(command);
      setPending(undefined);
      setCompletions((count) => count + 1);
      if (command.kind === 'review') onReviewed(command.input.status);
    } catch (error) {
      if (isRefusal(error)) {
        setPending(undefined);
        setIsConflict(true);
        await refresh();
      }
    } finally {
      isSending.current = false;
    }
  }

  return {
    send,
    completions,
    isConflict,
    /** The command whose outcome is unknown. */
    uncertain: mutation.isPending ? undefined : pending,
    running: mutation.isPending ? mutation.variables.kind : undefined,
    isBusy: mutation.isPending || pending !== undefined || isConflict,
  };
}

export type ReviewCommands = ReturnType<typeof useReviewCommands>;

function isRefusal(error: unknown): boolean {
  const status = statusOf(error) ?? 0;
  return status >= 400 && status < 500;
}
