/*
 * Offers the rules as a list to tick, each under the title of its group. The choice is kept in the
 * ruleIds field of the form, which useChoice reads and writes for both the rows and the checkbox
 * for all. Without rules a notice replaces the list and that checkbox is disabled.
 */
import { Alert, Text } from '@mantine/core';
import { useMemo } from 'react';
import type { Rule, RuleGroup } from '../../core/data/designs/rule-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { ChoiceRows } from './choice-rows.tsx';
import { ContextBlock } from './context-block.tsx';
import type { AnalysisForm } from './use-analysis.ts';
import { useChoice } from './use-choice.ts';

type Props = { form: AnalysisForm; rules: readonly Rule[]; ruleGroups: readonly RuleGroup[] };

/**
 * A fixed guess for each row, whatever its text. Being outside the component, it is the same
 * function on every render.
 */
const estimateHeight = () => 56;
/**
 * Names the checkbox of a row for screen readers.
 */
const nameOf = ({ description }: Rule) => description;

export function RulesBlock({ form, rules, ruleGroups }: Props) {
  const { t } = useTranslation();
  const { ids, toggle, block } = useChoice(form, 'ruleIds', rules);
  // Titles by group id, so that a row finds its own without searching the list. A rule without a
  // group, or with one that is not in the map, shows its description alone.
  const groups = useMemo(() => new Map(ruleGroups.map(({ id, title }) => [id, title])), [ruleGroups]);
  const label = t('testcases.aiAnalysis.contextSelect.rules');
  return (
    <ContextBlock {...block} label={label} disabled={rules.length === 0}>
      {rules.length === 0 ? (
        <Alert color="gray">{t('testcases.aiAnalysis.contextSelect.noRules')}</Alert>
      ) : (
        <ChoiceRows
          label={label}
          choices={rules}
          nameOf={nameOf}
          ids={ids}
          onToggle={toggle}
          estimateHeight={estimateHeight}
          part="rule"
        >
          {({ ruleGroupId, description }) => (
            <>
              {ruleGroupId && groups.has(ruleGroupId) && (
                <Text size="xs" c="dimmed" span display="block">
                  {groups.get(ruleGroupId)}
                </Text>
              )}
              {description}
            </>
          )}
        </ChoiceRows>
      )}
    </ContextBlock>
  );
}
