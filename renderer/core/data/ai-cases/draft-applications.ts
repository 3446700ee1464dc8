import { isCancelled, statusOf } from '../../transport/request-failure.ts';
import type { TestCaseHierarchySnapshot } from '../test-cases/test-case-records.ts';
import type { HierarchyVersion } from '../version-tokens.ts';
import type { AiTestCaseDraft } from './ai-draft-records.ts';

type Attempt = {
  drafts: AiTestCaseDraft[];
  /** The test cases that were there before. */
  knownIds: ReadonlySet<string>;
};

type Applied = { createdCount: number; drafts: AiTestCaseDraft[] };

/**
 * Stores drafts once. The service doesn't recognise a repeated request, so after one without an answer the project's
 * test cases show whether it had worked.
 */
export class DraftApplications {
  readonly #readTree: () => Promise<TestCaseHierarchySnapshot>;
  #unanswered: Attempt[] = [];

  constructor(readTree: () => Promise<TestCaseHierarchySnapshot>) {
    this.#readTree = readTree;
  }

  /** Gives the drafts that are stored: those of an earlier attempt when that turns out to have worked. */
  async send(
    attempt: Attempt,
    version: HierarchyVersion,
    store: (version: HierarchyVersion) => Promise<number>,
  ): Promise<Applied> {
    let expectedVersion = version;
    if (this.#unanswered.length > 0) {
      const tree = await this.#readTree();
      const earlier = this.#storedIn(tree);
      if (earlier) return earlier;
      // If the earlier attempt is stored only now, the version changes once more and the service refuses this one.
      expectedVersion = tree.snapshotVersion;
    }
    try {
      const createdCount = await store(expectedVersion);
      this.#unanswered = [];
      return { createdCount, drafts: attempt.drafts };
    } catch (error) {
      if (isCancelled(error) || isAnswered(error)) throw error;
      this.#unanswered.push(attempt);
      const tree = await this.#readTree().catch(() => undefined);
      const stored = tree && this.#storedIn(tree);
      if (stored) return stored;
      throw error;
    }
  }

  #storedIn({ testCases }: TestCaseHierarchySnapshot): Applied | undefined {
    const attempt = this.#unanswered.find(({ drafts, knownIds }) => {
      const titles = testCases.filter(({ id }) => !knownIds.has(id)).map(({ title }) => title);
      return drafts.every(({ title }) => {
        const place = titles.indexOf(title.trim());
        if (place >= 0) titles.splice(place, 1);
        return place >= 0;
      });
    });
    if (!attempt) return undefined;
    this.#unanswered = [];
    return { createdCount: attempt.drafts.length, drafts: attempt.drafts };
  }
}

/**
 * Whether the drafts are certainly not stored: refused, or never sent. A server may store them and break down
 * afterwards.
 */
function isAnswered(error: unknown): boolean {
  const status = statusOf(error);
  return status !== undefined && status < 500 && status !== 408;
}
