import { Alert, Checkbox, Paper, Text } from '@mantine/core';
import type { Rule, RuleGroup } from '../../core/data/designs/rule-records.ts';
import { useTranslation } from '../../core/language/use-translation.ts';
import { analysisPart } from './analysis-part.ts';
import { ContextBlock } from './context-block.tsx';
import type { AnalysisForm } from './use-analysis.ts';
import { useChoice } from './use-choice.ts';

type Props = { form: AnalysisForm; rules: readonly Rule[]; ruleGroups: readonly RuleGroup[] };

export function RulesBlock({ form, rules, ruleGroups }: Props) {
  const { t } = useTranslation();
  const { ids, toggle, block } = useChoice(form, 'ruleIds', rules);
  const groups = new Map(ruleGroups.map(({ id, title }) => [id, title]));
  return (
    <ContextBlock
      {...block}
      label={t('testcases.aiAnalysis.contextSelect.rules')}
      disabled={rules.length === 0}
    >
      {rules.length === 0 ? (
        <Alert color="gray">{t('testcases.aiAnalysis.contextSelect.noRules')}</Alert>
      ) : (
        <div className={analysisPart('rules')}>
          {rules.map((rule) => (
            <Paper
              key={rule.id}
              component="label"
              withBorder
              p="sm"
              radius="sm"
              className={analysisPart('rule')}
            >
              <Checkbox
                size="xs"
                aria-label={rule.description}
                checked={ids.has(rule.id)}
                onChange={() => toggle(rule)}
              />
              <span className={analysisPart('text')}>
                {rule.ruleGroupId && groups.has(rule.ruleGroupId) && (
                  <Text size="xs" c="dimmed" span display="block">
                    {groups.get(rule.ruleGroupId)}
                  </Text>
                )}
                {rule.description}
              </span>
            </Paper>
          ))}
        </div>
      )}
    </ContextBlock>
  );
}
