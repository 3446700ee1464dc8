import { sendLivingDesigns } from '../designs/send-living-designs.ts';
import type { TestCaseContent } from './test-case-records.ts';

/** Stores a test case whose steps may name designs that somebody has deleted while they were written. */
export const storeLivingDesigns = <Content extends Partial<Pick<TestCaseContent, 'steps'>>, Stored>(
  projectId: string,
  content: Content,
  store: (content: Content) => Promise<Stored>,
): Promise<Stored> => {
  const { steps } = content;
  const named = steps?.flatMap(({ designIds }) => designIds) ?? [];
  return sendLivingDesigns(projectId, named, (isLiving) => {
    const left = steps?.map((step) => ({ ...step, designIds: step.designIds.filter(isLiving) }));
    return store({ ...content, ...(left && { steps: left }) });
  });
};
