import type { AiAnalysisSelection } from '../../core/data/ai-cases/ai-analysis-records.ts';
import type { DesignConnection } from '../../core/data/designs/design-connection-records.ts';
import type { MappingSnapshot } from '../../core/data/designs/mapping.ts';

/** What of a project can be examined. */
export type AnalysisContext = Pick<MappingSnapshot, 'designs' | 'rules' | 'ruleGroups' | 'testCases'> & {
  connections: readonly DesignConnection[];
};

const idsOf = (records: readonly { id: string }[]) => records.map(({ id }) => id);

export const everything = ({ designs, rules, testCases }: AnalysisContext): AiAnalysisSelection => ({
  designIds: idsOf(designs),
  ruleIds: idsOf(rules),
  testCaseIds: idsOf(testCases),
});

/** Leaves out what was deleted since it was chosen, or the service would refuse the whole request. */
export function withoutDeleted(chosen: AiAnalysisSelection, context: AnalysisContext): AiAnalysisSelection {
  const living = everything(context);
  const keep = (field: keyof AiAnalysisSelection) => {
    const ids = new Set(chosen[field]);
    return living[field].filter((id) => ids.has(id));
  };
  return { designIds: keep('designIds'), ruleIds: keep('ruleIds'), testCaseIds: keep('testCaseIds') };
}
